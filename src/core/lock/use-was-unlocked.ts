import { useState } from 'react'
import { useAppLockStore } from './app-lock-store.ts'

/** An address must not let whoever holds a locked phone listen in. A later lock ends nothing. */
export function useWasUnlocked(): boolean {
  const isLocked = useAppLockStore((lock) => lock.locked)
  const [wasUnlocked, setWasUnlocked] = useState(!isLocked)
  if (!isLocked && !wasUnlocked) setWasUnlocked(true)
  return wasUnlocked
}
