import type { EventRoster } from '../../api/event-records.ts'

let last = 0

/** Each is later than all before it: tells whether a read began before a write had been answered. */
export const moment = () => ++last

/** A roster knows nothing of what happened after it was asked for. */
export interface DatedRoster extends EventRoster {
  askedAt: number
}
