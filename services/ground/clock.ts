/** Time, so that a test can turn the hands itself. */
export interface Clock {
  now(): number
  setTimeout(run: () => void, delayMs: number): unknown
  clearTimeout(timer: unknown): void
}

export const systemClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => setTimeout(run, delayMs),
  clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout | undefined),
}

/** Lets so many milliseconds pass, or waits until the promise is kept. */
export async function wait(clock: Clock, delay?: number | Promise<unknown>): Promise<void> {
  if (typeof delay !== 'number') await delay
  else await new Promise<void>((resolve) => clock.setTimeout(resolve, delay))
}
