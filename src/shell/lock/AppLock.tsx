import { type ComponentType, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'

export function useIsAppLocked(): boolean {
  return useAppLockStore(({ locked, config }) => locked && config !== null)
}

/** Lies over everything while the app is locked, and locks it after a while out of sight. */
export function AppLock({ Screen }: { Screen: ComponentType }) {
  const isLocked = useIsAppLocked()

  useEffect(() => {
    const note = () => {
      const { noteHidden, noteVisible } = useAppLockStore.getState()
      if (document.visibilityState === 'hidden') noteHidden()
      else noteVisible()
    }
    document.addEventListener('visibilitychange', note)
    return () => document.removeEventListener('visibilitychange', note)
  }, [])

  if (!isLocked) return null
  // The cover is here before the screen has loaded. At the end of the page, where no open dialog
  // hides it from screen readers.
  return createPortal(
    <div className="fixed inset-0 z-lock bg-page">
      <Screen />
    </div>,
    document.body,
  )
}
