/** Time as the client uses it, so that a test can turn the hands itself. */
export interface Clock {
  now(): number
  setTimeout(run: () => void, delayMs: number): unknown
  clearTimeout(timer: unknown): void
}

/** Browsers keep a delay in 32 bits: anything longer would fire at once. */
const LONGEST_DELAY_MS = 2 ** 31 - 1

export const systemClock: Clock = {
  now: () => Date.now(),
  setTimeout: (run, delayMs) => globalThis.setTimeout(run, Math.min(delayMs, LONGEST_DELAY_MS)),
  clearTimeout: (timer) => globalThis.clearTimeout(timer as number | undefined),
}

export function wait(clock: Clock, delayMs: number): Promise<void> {
  return new Promise((resolve) => {
    clock.setTimeout(resolve, delayMs)
  })
}

/** An answer, or nothing where it takes longer. */
export function answerWithin<Answer>(
  clock: Clock,
  delayMs: number,
  answer: Promise<Answer>,
): Promise<Answer | undefined> {
  return new Promise((resolve, reject) => {
    const timer = clock.setTimeout(() => resolve(undefined), delayMs)
    answer.then(resolve, reject).finally(() => clock.clearTimeout(timer))
  })
}
