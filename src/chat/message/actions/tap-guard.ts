/** The service tells of a rating within this time, or it was lost. */
const ANSWER_MS = 3000

/**
 * Keeps a second tap from taking the first back, which shows only once the service has answered. Accepts
 * a tap by giving the function that forgets it again.
 */
export function createTapGuard() {
  let last: { at: number; shown: unknown } | null = null
  return (at: number, shown: unknown): (() => void) | null => {
    if (last && last.shown === shown && at - last.at < ANSWER_MS) return null
    const tap = { at, shown }
    last = tap
    return () => {
      if (last === tap) last = null
    }
  }
}
