import type { Query, QueryClient } from '@tanstack/react-query'
import { answerWithin, systemClock } from '../page/clock.ts'

/** How long a refresh waits for the slowest read. */
const REFRESH_CAP_MS = 10_000
const LONG_AWAY_MS = 60_000

/** Reads everything on screen again. Never fails: each screen shows its own trouble. */
export async function refreshEverything(cache: QueryClient): Promise<void> {
  // A first read that is under way would else be taken for the new one, though it may hang.
  const hasNothing = ({ state }: Query) => state.data === undefined
  for (const read of cache.getQueryCache().findAll({ type: 'active', predicate: hasNothing })) {
    void read.cancel({ silent: true })
  }
  const now = systemClock.now()
  for (const { state, queryKey, meta } of cache.getQueryCache().findAll({ type: 'active' })) {
    // Its screen covers what is so old until the new answer is there.
    const isOld = Math.abs(now - state.dataUpdatedAt) > LONG_AWAY_MS
    if (meta?.isCovered && isOld) cache.setQueryData(queryKey, state.data, { updatedAt: 0 })
  }
  // An open chat reads by itself what it has missed, and all that is loaded of it may be very much.
  const isDue = (read: Query) => !read.meta?.keepsItself || hasNothing(read)
  const reading = cache.invalidateQueries({ predicate: isDue })
  await answerWithin(systemClock, REFRESH_CAP_MS, reading)
}

/** Calls back when the app returns after a long time in the background. */
export function createResumeRefresher(refresh: () => void, { now = systemClock.now } = {}) {
  let pausedAt: number | null = null
  let isChanging = false
  return {
    /** Something is about to change elsewhere, as at the bank: the next return counts, however soon. */
    expectChange() {
      isChanging = true
    },
    pause() {
      // A lock that closes after the page was hidden does not begin the time away anew.
      pausedAt ??= now()
    },
    resume() {
      if (pausedAt === null) return
      const isDue = isChanging || now() - pausedAt > LONG_AWAY_MS
      pausedAt = null
      isChanging = false
      if (isDue) refresh()
    },
  }
}
