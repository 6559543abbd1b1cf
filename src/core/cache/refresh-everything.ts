import type { QueryClient } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { systemClock, wait } from '../page/clock.ts'

/** How long screens may report the loads that a refresh should wait for. */
const REFRESH_COLLECT_MS = 50
const REFRESH_CAP_MS = 10_000

let generation = 0
const listeners = new Set<() => void>()
let collecting: Promise<unknown>[] | null = null
let running: Promise<void> | null = null

/** Reads everything on screen again. Never fails: each screen shows its own trouble. */
export function refreshEverything(cache: QueryClient): Promise<void> {
  running ??= refresh(cache).finally(() => {
    running = null
  })
  return running
}

async function refresh(cache: QueryClient): Promise<void> {
  const work: Promise<unknown>[] = []
  collecting = work
  generation++
  for (const listener of listeners) listener()
  work.push(cache.invalidateQueries())
  await wait(systemClock, REFRESH_COLLECT_MS)
  collecting = null
  await Promise.race([Promise.allSettled(work), wait(systemClock, REFRESH_CAP_MS)])
}

/** Lets a running refresh wait for this load, too. */
export function joinRefresh<Work extends Promise<unknown>>(work: Work): Work {
  collecting?.push(work)
  return work
}

/** For screens that load outside the cache: load again whenever this number changes. */
export function useRefreshGeneration(): number {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    () => generation,
  )
}

/** Calls back when the app returns after a long time in the background. */
export function createResumeRefresher(
  refresh: () => void,
  { minAwayMs = 60_000, now = systemClock.now } = {},
) {
  let pausedAt: number | null = null
  return {
    pause() {
      // A lock that closes after the page was hidden does not begin the time away anew.
      pausedAt ??= now()
    },
    resume() {
      const away = pausedAt === null ? 0 : now() - pausedAt
      pausedAt = null
      if (away > minAwayMs) refresh()
    },
  }
}
