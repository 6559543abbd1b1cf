/*
 * Assembles the live service from its parts and connects it to the ground. Forwarding is made
 * first, because the rooms need its release to drop the media of whoever leaves, and the door and
 * exchanges need both. Events then reach the handlers, while keepers can have people reviewed or
 * dismissed from outside.
 */
import { BASES } from '../ground/config.ts'
import { oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { createDoor } from './door.ts'
import { createLiveDriver } from './driver.ts'
import { createExchanges } from './exchanges.ts'
import { createForwarding } from './forwarding.ts'
import { createModeration, moderationSchema } from './moderation.ts'
import { createRooms } from './rooms.ts'

const OF_ROOM = { bearer: true, params: { id: text() } } as const

/** The rooms in which people hear and see each other. Who may be in one, its keeper says. */
export function createLive(ground: Ground) {
  const forwarding = createForwarding(ground)
  const rooms = createRooms(ground, forwarding.release)
  const door = createDoor(ground, rooms, forwarding)
  const { handlers: exchanges, failingResumes } = createExchanges(rooms, forwarding)

  ground.roomKeepers.onReview(door.review)
  ground.roomKeepers.onDismiss((roomId, uid) => {
    const room = rooms.find(roomId)
    // With a uid only that person goes, and nothing happens if they are not in the room. Without
    // one the whole room is emptied.
    const member = uid && room?.members.get(uid)
    if (member) rooms.remove(member)
    else if (room && !uid) rooms.empty(room)
  })

  return {
    base: BASES.apiBaseUrl,
    schema: moderationSchema,
    routes: [
      route('GET', '/rooms/:id/info', OF_ROOM, ({ caller, params }) => ({
        conversationId: params.id,
        ...rooms.describe(params.id, caller.uid),
      })),

      // Without an address, a client takes the one it knows: the first node.
      route(
        'GET',
        '/rooms/:id/mediasoup-endpoint',
        {
          ...OF_ROOM,
          query: { chatType: optional(oneOf('direct', 'group', 'room', 'room_event')) },
        },
        ({ caller, params }) => {
          // The result is dropped: the call is there for what the keeper may do when asked, such
          // as throw.
          rooms.describe(params.id, caller.uid)
          return {}
        },
      ),
    ],
    handlers: [...door.handlers, ...exchanges, ...createModeration(ground, rooms)],
    watch(connection, isOpen) {
      if (isOpen) return
      for (const member of rooms.everybody()) {
        // Somebody who has since joined from another socket holds a different connection, so the
        // old one closing does not mark them away.
        if (member.connection === connection) rooms.awaitReturn(member)
      }
    },
    driver: (tools) => createLiveDriver({ ...door, rooms, forwarding, failingResumes }, tools),
    close: forwarding.close,
  } satisfies Service
}
