import { expect, it, vi } from 'vitest'

async function openTab() {
  vi.resetModules()
  return import('./call-of-device.ts')
}

it('still knows of a call that has moved to another tab, whichever tab is the first to note that', async () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  })
  const [one, other] = [await openTab(), await openTab()]
  one.noteCallOfTab(true)
  other.noteCallOfTab(true)
  one.noteCallOfTab(false)
  expect(kept.size).toBe(1)
  other.noteCallOfTab(false)
  expect(kept.size).toBe(0)
})
