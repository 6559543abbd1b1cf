import { afterEach, expect, test, vi } from 'vitest'
import { startRingtone, stopRingtone } from './ringtone.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('there is one ring however often it starts, none once it is stopped, and one again after a refusal', async () => {
  vi.useFakeTimers()
  const start = vi.fn()
  const ramps = { setValueAtTime() {}, linearRampToValueAtTime() {} }
  const browser = { state: 'running' }
  vi.stubGlobal(
    'AudioContext',
    class {
      get state() {
        return browser.state
      }
      /** A browser that refuses never answers. */
      resume = () =>
        browser.state === 'running' ? Promise.resolve() : new Promise<never>(() => {})
      suspend = async () => {}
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

  stopRingtone()
  browser.state = 'suspended'
  startRingtone()
  await vi.advanceTimersByTimeAsync(500)
  stopRingtone()
  browser.state = 'running'
  await vi.advanceTimersByTimeAsync(10_000)
  expect(start).toHaveBeenCalledTimes(4)
  expect(vi.getTimerCount()).toBe(0)

  browser.state = 'suspended'
  startRingtone()
  await vi.advanceTimersByTimeAsync(5000)
  expect(start).toHaveBeenCalledTimes(4)
  browser.state = 'running'
  await vi.advanceTimersByTimeAsync(3500)
  expect(start).toHaveBeenCalledTimes(6)
  stopRingtone()
})
