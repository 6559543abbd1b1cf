/*
 * Builds the parts of the rooms service over one ground and hands them out together. All of them
 * share the room store made first, and those that deal with events share one event store. The
 * order follows what each part takes: reports, pins and appeals must exist before comments,
 * membership and the team receive them.
 */
import type { Ground } from '../ground/ground.ts'
import { createAppeals } from './appeals.ts'
import { createComments } from './comments.ts'
import { createEventStore } from './events.ts'
import { createMembership } from './membership.ts'
import { createPins } from './pins.ts'
import { createPublicEvents } from './public-events.ts'
import { createReports } from './reports.ts'
import { createStage } from './stage.ts'
import { createRoomStore } from './store.ts'
import { createTeam } from './team.ts'

/** What the routes, the seed and the driver all work with. */
export function createParts(ground: Ground) {
  const rooms = createRoomStore(ground)
  const events = createEventStore(ground, rooms)
  const reports = createReports(ground, rooms)
  const pins = createPins(ground, rooms)
  const appeals = createAppeals(ground, rooms)
  return {
    rooms,
    events,
    reports,
    pins,
    appeals,
    stage: createStage(ground, rooms, events),
    comments: createComments(ground, rooms, events, reports),
    membership: createMembership(ground, rooms, events, pins, appeals),
    staffOf: createTeam(ground, rooms, events, reports, pins, appeals),
    publicEvents: createPublicEvents(ground, rooms, events),
  }
}

/**
 * Derived from the function, so a part added there appears here without a second list.
 */
export type Parts = ReturnType<typeof createParts>
