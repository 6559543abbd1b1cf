import type { Clock } from '#core/page/clock.ts'

const FIRST_RETRY_MS = 1000
const LONGEST_RETRY_MS = 60_000

interface ReadingParts {
  clock: Clock
  /** Whoever says no calls `start` when that changes. */
  mayRead(): boolean
  read(): Promise<void>
  /** Whether anything is left to read. */
  isOwed(): boolean
}

/** Reads once at a time, and again after a while for as long as anything is owed. */
export function createRepeatedReading({ clock, mayRead, read, isOwed }: ReadingParts) {
  let isRunning = false
  let isStopped = false
  let failures = 0
  /** Null while nobody waits to read again. */
  let retryTimer: unknown = null

  async function start(): Promise<void> {
    if (isRunning || isStopped || !mayRead()) return
    clock.clearTimeout(retryTimer)
    retryTimer = null
    isRunning = true
    try {
      await read()
      failures = 0
    } catch {
      failures++
    }
    isRunning = false
    if (!isStopped && isOwed()) startLater()
  }

  function startLater(): void {
    const delay = Math.min(FIRST_RETRY_MS * 2 ** failures, LONGEST_RETRY_MS)
    retryTimer = clock.setTimeout(() => {
      retryTimer = null
      void start()
    }, delay)
  }

  return {
    start,
    isWaiting: () => retryTimer !== null,
    isStopped: () => isStopped,
    stop(): void {
      isStopped = true
      clock.clearTimeout(retryTimer)
    },
  }
}
