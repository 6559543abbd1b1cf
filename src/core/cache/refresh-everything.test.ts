import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import { createResumeRefresher, refreshEverything } from './refresh-everything.ts'

it.each([
  [2000, false],
  [61_000, true],
])('of what was read %s ms ago, a refresh has its screen cover it: %s', (age, isCovered) => {
  const cache = new QueryClient()
  const queryKey = ['doses']
  cache.setQueryData(queryKey, 'half a tablet', { updatedAt: Date.now() - age })
  const queryFn = () => new Promise<string>(() => {})
  const read = { queryKey, queryFn, meta: { isCovered: true }, staleTime: Number.POSITIVE_INFINITY }
  const stop = new QueryObserver(cache, read).subscribe(() => {})
  void refreshEverything(cache)
  expect(cache.getQueryState(queryKey)?.dataUpdatedAt === 0).toBe(isCovered)
  stop()
})

it.each([
  [[0], 60_000, 0],
  [[0], 60_001, 1],
  [[0, 60_000], 60_001, 1],
])('after pauses at %j and a return at %s refreshes %s times', (pauses, back, times) => {
  let time = 0
  const refresh = vi.fn()
  const { pause, resume } = createResumeRefresher(refresh, { now: () => time })
  for (time of pauses) pause()
  time = back
  resume()
  resume()
  expect(refresh).toHaveBeenCalledTimes(times)
})

it('refreshes at once after a way out that changes something', () => {
  const refresh = vi.fn()
  const { expectChange, pause, resume } = createResumeRefresher(refresh, { now: () => 0 })
  expectChange()
  resume()
  expect(refresh).not.toHaveBeenCalled()
  expectChange()
  pause()
  resume()
  pause()
  resume()
  expect(refresh).toHaveBeenCalledOnce()
})
