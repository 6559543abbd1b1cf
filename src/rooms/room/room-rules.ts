import type { RoomEvent } from '../api/event-records.ts'
import type { RoomWarning } from '../api/records.ts'
import { eventStatusChip } from '../rules/events.ts'

/** What the pinned event offers. One that is over can only be looked at. */
export function bannerAction(
  event: Pick<RoomEvent, 'status' | 'startAt' | 'reminderSet'>,
  isMember: boolean,
  now = Date.now(),
) {
  const state = eventStatusChip(event, now)
  if (state === 'live' && isMember) return 'join'
  if (state !== 'live' && state !== 'upcoming') return 'view'
  return event.reminderSet ? null : 'remind'
}

/** The warning to show; of several with the same time, the first. */
export function newestWarning(warnings: readonly RoomWarning[]): RoomWarning | undefined {
  const timeOf = ({ at }: RoomWarning) => Date.parse(at) || 0
  return [...warnings].sort((one, other) => timeOf(other) - timeOf(one))[0]
}
