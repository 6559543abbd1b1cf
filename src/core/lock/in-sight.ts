import { useAppLockStore } from './app-lock-store.ts'

/** Whether somebody can be reading the page: it is neither hidden nor under the lock. */
export function isInSight(): boolean {
  return document.visibilityState === 'visible' && !useAppLockStore.getState().locked
}

export function onSightChange(listener: () => void): () => void {
  document.addEventListener('visibilitychange', listener)
  const unsubscribe = useAppLockStore.subscribe((now, before) => {
    if (now.locked !== before.locked) listener()
  })
  return () => {
    document.removeEventListener('visibilitychange', listener)
    unsubscribe()
  }
}

/** Runs it as soon as somebody can see the page: at once, if they can. Returns how to take it back. */
export function whenInSight(run: () => void): () => void {
  const stop = onSightChange(runIfSeen)
  function runIfSeen() {
    if (!isInSight()) return
    stop()
    run()
  }
  runIfSeen()
  return stop
}

/** Waits until somebody can see the page: no camera or microphone may open behind their back. */
export const untilInSight = () => new Promise<void>((resolve) => void whenInSight(resolve))

/**
 * Locks the app after a while out of sight. To be started before anybody else listens: they must
 * find the page locked already when they hear that it is back.
 */
export function watchTimeAway(): void {
  document.addEventListener('visibilitychange', () => {
    const { noteHidden, noteVisible } = useAppLockStore.getState()
    if (document.visibilityState === 'hidden') noteHidden()
    else noteVisible()
  })
}
