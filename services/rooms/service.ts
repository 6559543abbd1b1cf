/*
 * Puts the community rooms together as one service of the ground. The parts are built once, and
 * the routes, handlers, staff queues, seed and driver all work on that one set, so they share the
 * same stores and the same stage. Making the service also registers the stage's keeper for media
 * rooms and gives the chat its way to find a room's warden.
 */
import { appointWardens } from '../chat/warden.ts'
import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { appealsSchema } from './appeals.ts'
import { commentsSchema } from './comments.ts'
import { createRoomsDriver } from './driver.ts'
import { createEventRoutes } from './event-routes.ts'
import { eventsSchema, type RoomEvent } from './events.ts'
import { createParts } from './parts.ts'
import { pinsSchema } from './pins.ts'
import { reportsSchema } from './reports.ts'
import { seedRooms } from './seed/rooms.ts'
import { roomsSchema } from './store.ts'
import { createTeamRoutes } from './team-routes.ts'
import { wardenOfRoom } from './warden.ts'

/** Community rooms and their live events. */
export function createCommunityRooms(ground: Ground) {
  const parts = createParts(ground)
  const { rooms, events, stage, comments, appeals } = parts
  const live = createEventRoutes(rooms, events, stage, comments)
  ground.roomKeepers.add(stage.keeper)
  appointWardens(ground, (roomId) => wardenOfRoom(ground, rooms, roomId))

  return {
    base: BASES.apiBaseUrl,
    schema:
      roomsSchema + eventsSchema + reportsSchema + commentsSchema + pinsSchema + appealsSchema,
    seed: () => seedRooms(ground, parts),
    routes: [
      ...parts.membership.routes,
      ...live.routes,
      ...createTeamRoutes(parts.staffOf),
      ...parts.publicEvents.routes,
    ],
    handlers: live.handlers,
    staff: [
      {
        waiting: () => appeals.waiting().map(({ id }) => id),
        finish(id) {
          // Looked up again among those waiting, so an id whose appeal has been decided meanwhile
          // does nothing.
          const appeal = appeals.waiting().find((each) => each.id === id)
          if (appeal)
            appeals.decide(appeal, 'reject', 'پیام‌ها را خواندیم؛ با قوانین اتاق نمی‌خواند.')
        },
      },
      {
        waiting: () =>
          ground.db
            .all<RoomEvent>("SELECT * FROM roomEvents WHERE recording = 'processing'")
            .map(({ eventId }) => eventId),
        // A recorded event gets 'processing' from the stage's `end`; 'ready' takes it out of the
        // query above, so it is not listed again.
        finish: (eventId) => events.change(eventId, { recording: 'ready' }),
      },
    ],
    driver: (tools) => ({ rooms: createRoomsDriver(ground, parts, tools) }),
  } satisfies Service
}
