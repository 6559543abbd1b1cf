import type { Clock } from '#core/page/clock.ts'

/** What was waited for is no longer wanted. Nothing to tell anybody about. */
export class Interrupted extends Error {
  override name = 'AbortError'
}

/**
 * How long some work is wanted. Its end stops every wait, timer and listener that hangs on it.
 * An `AbortSignal` would do, but the oldest engines give it neither a reason nor a parent.
 */
export class Lifetime {
  private reason: Error | null = null
  private readonly endings = new Set<(reason: Error) => void>()

  /** Ends with the first of its parents, if not before. */
  constructor(...parents: Lifetime[]) {
    for (const parent of parents) this.onEnd(parent.onEnd((reason) => this.end(reason)))
  }

  get isOver(): boolean {
    return this.reason !== null
  }

  /** What began last is undone first. */
  end(reason: Error = new Interrupted()): void {
    if (this.reason) return
    this.reason = reason
    for (const ending of [...this.endings].reverse()) {
      try {
        ending(reason)
      } catch (error) {
        // A microphone must close, whatever else could not.
        console.error('[room-call] Clean-up failed', error)
      }
    }
    this.endings.clear()
  }

  /** Runs `ending` at the end, or at once when that has passed. Returns how to take it back. */
  onEnd(ending: (reason: Error) => void): () => void {
    if (this.reason) ending(this.reason)
    else this.endings.add(ending)
    return () => void this.endings.delete(ending)
  }

  throwIfOver(): void {
    if (this.reason) throw this.reason
  }

  /** Fails as soon as the lifetime is over; what the work still brings then goes to `discard`. */
  wait<Value>(work: Promise<Value>, discard?: (value: Value) => void): Promise<Value> {
    return new Promise((resolve, reject) => {
      const forget = this.onEnd(reject)
      work
        .then((value) => (this.isOver ? discard?.(value) : resolve(value)), reject)
        .finally(forget)
    })
  }

  /** Returns how to cancel it. */
  after(clock: Clock, delayMs: number, run: () => void): () => void {
    const timed = new Lifetime(this)
    const timer = clock.setTimeout(() => {
      timed.end()
      run()
    }, delayMs)
    timed.onEnd(() => clock.clearTimeout(timer))
    return () => timed.end()
  }

  sleep(clock: Clock, delayMs: number): Promise<void> {
    return this.wait(new Promise((resolve) => this.after(clock, delayMs, resolve)))
  }

  /** Does some work while holding a lock, and gives the lock back however it ends. */
  async inTurn<Value>(
    lock: { acquire(): Promise<() => void> },
    work: () => Promise<Value>,
  ): Promise<Value> {
    const release = await this.wait(lock.acquire(), (late) => late())
    try {
      this.throwIfOver()
      return await work()
    } finally {
      release()
    }
  }
}
