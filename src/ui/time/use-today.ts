import { useSyncExternalStore } from 'react'
import { onSightChange } from '#core/lock/in-sight.ts'
import { dayIn } from './day-in.ts'

/** A device that wakes tells nobody, where its page was in sight all along. */
const CHECK_MS = 5000

function followClock(check: () => void): () => void {
  const timer = setInterval(check, CHECK_MS)
  const stop = onSightChange(check)
  return () => {
    clearInterval(timer)
    stop()
  }
}

/**
 * The present day, such as "2026-03-21", on the clocks of a zone or else of the device. Draws its owner
 * again as soon as there is another, also one that began while the page slept. What is read for a day has
 * it in its key.
 */
export function useToday(timeZone?: string): string {
  return useSyncExternalStore(followClock, () => dayIn(Date.now(), timeZone))
}
