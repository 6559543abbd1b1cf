import { afterEach, expect, test, vi } from 'vitest'
import { startRingtone, stopRingtone } from './ringtone.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('there is one ring however often it starts, and none once it is stopped', async () => {
  vi.useFakeTimers()
  const start = vi.fn()
  const ramps = { setValueAtTime() {}, linearRampToValueAtTime() {} }
  vi.stubGlobal(
    'AudioContext',
    class {
      state = 'running'
      resume = async () => {}
      createGain = () => ({ gain: ramps, connect() {} })
      createOscillator = () => ({
        frequency: {},
        connect: (next: unknown) => next,
        start,
        stop() {},
      })
    },
  )
  startRingtone()
  startRingtone()
  await vi.advanceTimersByTimeAsync(2500)
  expect(start).toHaveBeenCalledTimes(4)

  // Stopped while the browser has not yet allowed it.
  startRingtone()
  stopRingtone()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(start).toHaveBeenCalledTimes(4)
  expect(vi.getTimerCount()).toBe(0)
})
