import { useState } from 'react'
import { useAppLockStore } from './app-lock-store.ts'

/**
 * Whether the page has been unlocked since its screen was opened. Until then the address of a live room must
 * not let whoever holds a locked phone listen in. A later lock ends nothing.
 */
export function useWasUnlocked(): boolean {
  const isLocked = useAppLockStore((lock) => lock.locked)
  const [wasUnlocked, setWasUnlocked] = useState(!isLocked)
  if (!isLocked && !wasUnlocked) setWasUnlocked(true)
  return wasUnlocked
}
