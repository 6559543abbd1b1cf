import { afterEach, expect, it, vi } from 'vitest'
import { onVisibleSecond } from './ticker.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('survives a failing callback, rests while hidden, and goes with its last user', () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const page = { visibilityState: 'visible' }
  vi.stubGlobal('document', page)
  const look = vi.fn()
  const stops = [() => JSON.parse('{'), look].map(onVisibleSecond)
  vi.advanceTimersByTime(2000)
  page.visibilityState = 'hidden'
  vi.advanceTimersByTime(2000)
  expect(look).toHaveBeenCalledTimes(2)
  for (const stop of stops) stop()
  expect(vi.getTimerCount()).toBe(0)
})
