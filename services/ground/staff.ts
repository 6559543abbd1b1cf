import type { Ground } from './ground.ts'

const LOOK_EVERY_MS = 1000

/** One kind of work that people behind the real service would do, such as reviewing a licence. */
export interface StaffStep {
  /** The ids of what waits for it, read from the tables so that it outlives a restart. */
  waiting(): string[]
  /** Does it with the usual outcome, after which the id waits no more. */
  finish(id: string): void
  /** It only gives a visitor something to see: no test is disturbed by it. */
  isForShow?: boolean
}

/** Finishes all that waits at this moment. */
export function letStaffWork(steps: readonly StaffStep[]): void {
  for (const step of steps) {
    if (!step.isForShow) for (const id of step.waiting()) step.finish(id)
  }
}

/** Finishes each thing when it has waited so long, until the lab is closed. */
export function keepStaffWorking(
  { clock, after }: Ground,
  steps: readonly StaffStep[],
  delayMs: number,
  complain: (complaint: string) => void,
): void {
  function look(step: StaffStep, dueBefore: ReadonlyMap<string, number>): void {
    const stillDue = new Map<string, number>()
    try {
      for (const id of step.waiting()) {
        const due = dueBefore.get(id) ?? clock.now() + delayMs
        if (due <= clock.now()) step.finish(id)
        else stillDue.set(id, due)
      }
    } catch (error) {
      complain(`a step of the staff failed: ${error instanceof Error ? error.stack : error}`)
    }
    after(LOOK_EVERY_MS, () => look(step, stillDue))
  }

  for (const step of steps) look(step, new Map())
}
