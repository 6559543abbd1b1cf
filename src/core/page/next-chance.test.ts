import { afterEach, expect, test, vi } from 'vitest'
import { createNextChance } from './next-chance.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('however often the network has come and gone, the next chance comes neither at once nor never', async () => {
  vi.useFakeTimers()
  const page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page))
  const nextChance = createNextChance()
  for (let times = 0; times < 2000; times++) {
    const chance = nextChance()
    page.dispatchEvent(new Event('online'))
    await chance
  }
  const goOn = vi.fn()
  void nextChance().then(goOn)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(goOn).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(goOn).toHaveBeenCalled()
})
