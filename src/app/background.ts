import type { Part } from '#ui/screen/part.ts'

interface BackgroundPage {
  /** The most urgent first. Asked anew before each part: the person may have moved on, or left. */
  wanted(): readonly Part<unknown>[]
  whenIdle(): Promise<unknown>
  nextChance(): Promise<void>
}

/**
 * Fetches parts one after the other, so that hardly a navigation has to wait for one. What fails
 * holds up nothing, and is tried again at the next chance. Call the result when more may be wanted.
 */
export function createBackground({ wanted, whenIdle, nextChance }: BackgroundPage): () => void {
  const failed = new Set<Part<unknown>>()
  let isWorking = false

  const next = () => wanted().find((part) => part.peek() === undefined && !failed.has(part))

  async function tryAgainLater() {
    await nextChance()
    failed.clear()
    await work()
  }

  async function work() {
    if (isWorking) return
    isWorking = true
    while (next()) {
      await whenIdle()
      const part = next()
      await part?.load().catch(() => {
        if (failed.size === 0) void tryAgainLater()
        failed.add(part)
      })
    }
    isWorking = false
  }

  return () => void work()
}
