import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { focusTrail, keepFocusTrail } from '#ui/overlays/focus-return.ts'
import { sealPageUnder } from '#ui/overlays/inert-background.ts'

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

/** Nobody could stop what plays under the lock, or begins to. A call goes on: it plays a stream. */
function keepSilent(): () => void {
  const silence = (player: HTMLMediaElement) => player.srcObject || player.pause()
  const onPlay = ({ target }: Event) => silence(target as HTMLMediaElement)
  document.querySelectorAll<HTMLMediaElement>('audio, video').forEach(silence)
  document.addEventListener('play', onPlay, true)
  return () => document.removeEventListener('play', onPlay, true)
}

/** Puts the page out of reach before the screen has loaded. */
function Cover({ children }: { children: ReactNode }) {
  const cover = useRef<HTMLDivElement>(null)
  // Noted before the cover or its screen takes the focus: unlocking gives it back.
  useLayoutEffect(() => {
    if (cover.current) keepFocusTrail(cover.current, focusTrail())
  }, [])
  useEffect(() => {
    if (!cover.current) return
    // Old engines go on typing into a field that has become inert.
    if (!cover.current.contains(document.activeElement)) cover.current.focus()
    return sealPageUnder(cover.current)
  }, [])
  useEffect(keepSilent, [])
  return createPortal(
    // A dialog underneath takes presses from all the page, and screen readers from all but live regions.
    <div
      ref={cover}
      tabIndex={-1}
      aria-live="off"
      className="pointer-events-auto fixed inset-0 z-lock bg-page outline-none"
    >
      {children}
    </div>,
    document.body,
  )
}
