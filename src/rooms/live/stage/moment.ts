import type { EventRoster } from '../../api/event-records.ts'

let last = 0

/** A moment is later than all before it: so one can tell whether a read began before a write was answered. */
export const moment = () => ++last

/** A roster knows nothing of what happened after it was asked for. */
export interface DatedRoster extends EventRoster {
  askedAt: number
}
