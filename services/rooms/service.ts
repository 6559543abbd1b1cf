import { appointWardens } from '../chat/warden.ts'
import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { commentsSchema, createComments } from './comments.ts'
import { createEventRoutes } from './event-routes.ts'
import { createEventStore, eventsSchema } from './events.ts'
import { createReports, reportsSchema } from './reports.ts'
import { createStage } from './stage.ts'
import { createRoomStore, roomsSchema } from './store.ts'
import { wardenOfRoom } from './warden.ts'

/** Community rooms and their live events. */
export function createCommunityRooms(ground: Ground) {
  const rooms = createRoomStore(ground)
  const events = createEventStore(ground, rooms)
  const reports = createReports(ground, rooms)
  const stage = createStage(ground, rooms, events)
  const comments = createComments(ground, rooms, events, reports)
  ground.roomKeepers.add(stage.keeper)
  appointWardens(ground, (roomId) => wardenOfRoom(ground, rooms, roomId))

  return {
    base: BASES.apiBaseUrl,
    schema: roomsSchema + eventsSchema + reportsSchema + commentsSchema,
    ...createEventRoutes(rooms, events, stage, comments),
    unfinished: ['/chat-v2/rooms'],
  } satisfies Service
}
