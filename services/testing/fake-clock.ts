import type { Clock } from '../ground/clock.ts'

/** Taken before a test can replace the global one. */
const { setImmediate } = globalThis

/** An exchange in one process passes through a handful of turns; idle ones cost microseconds. */
const TURNS = 20

interface Timer {
  due: number
  run: () => void
}

export interface FakeClock extends Clock {
  /** Lets everything happen that needs no time: promises, and calls answered in this process. */
  settle(): Promise<void>
  /** Moves the hands, runs what falls due in its order, and settles after each step. */
  advance(ms: number): Promise<void>
}

export function createFakeClock(start = Date.UTC(2026, 2, 21, 8)): FakeClock {
  let now = start
  /** In the order they were set, which decides between timers of the same moment. */
  const timers = new Set<Timer>()

  const nextDue = (end: number) => {
    let next: Timer | undefined
    for (const timer of timers) {
      if (timer.due <= end && (!next || timer.due < next.due)) next = timer
    }
    return next
  }

  async function settle() {
    for (let turn = 0; turn < TURNS; turn++) {
      await new Promise<void>((resolve) => setImmediate(resolve))
    }
  }

  return {
    now: () => now,
    setTimeout(run, delayMs) {
      const timer = { due: now + Math.max(0, delayMs), run }
      timers.add(timer)
      return timer
    },
    clearTimeout(timer) {
      timers.delete(timer as Timer)
    },
    settle,
    async advance(ms) {
      const end = now + ms
      await settle()
      for (let timer = nextDue(end); timer; timer = nextDue(end)) {
        timers.delete(timer)
        now = Math.max(now, timer.due)
        timer.run()
        await settle()
      }
      now = end
    },
  }
}
