import type { ComponentType, ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'

/** Lies over every address while the app is locked: notices show messages on all of them. */
export function AppLock({ Screen }: { Screen: ComponentType }) {
  const isSignedIn = useAuthStore((state) => state.isAuthenticated)
  const isLocked = useAppLockStore((state) => state.locked)
  if (!isSignedIn || !isLocked) return null
  return (
    <Cover>
      <Screen />
    </Cover>
  )
}

/** Puts the page out of reach before the screen has loaded. Neither Escape nor a step back lifts it. */
function Cover({ children }: { children: ReactNode }) {
  const cover = useFocusTrap({ aboveAll: true })
  return createPortal(
    // A dialog that opens underneath hides everything from screen readers but live regions.
    <div ref={cover} aria-live="off" className="fixed inset-0 z-lock bg-page outline-none">
      {children}
    </div>,
    document.body,
  )
}
