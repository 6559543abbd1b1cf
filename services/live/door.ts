import { type Connection, SECOND_NODE } from '../ground/connections.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { personOf } from '../people/service.ts'
import { announcementOf, type Forwarding } from './forwarding.ts'
import { isBlockedFrom } from './moderation.ts'
import { errorEventOf, roomSignal } from './room-signal.ts'
import { type Member, type Rooms, roleOf, tell } from './rooms.ts'

/** Coming and going, and the node on which it happens. */
export function createDoor(ground: Ground, rooms: Rooms, forwarding: Forwarding) {
  let isOnSecondNode = false
  let refusesFirstDevice = true

  function redirectOf({ reached }: Connection) {
    if (!reached || reached.isSecondNode === isOnSecondNode) return undefined
    return {
      code: 'ROOM_ON_OTHER_NODE',
      message: 'This room is on another node',
      endpointUrl: reached.origin + (isOnSecondNode ? SECOND_NODE : ''),
    }
  }

  /** Only these codes end a client's join; with any other it would go on waiting. */
  function admit(roomId: string, uid: string): void {
    try {
      ground.roomKeepers.of(roomId).admit(roomId, uid)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      if (error.status === 404) {
        throw new Refusal(404, 'There is no such room', { code: 'ROOM_NOT_FOUND' })
      }
      throw new Refusal(403, 'You may not join this room', { code: 'ROOM_PRIVATE' })
    }
    if (isBlockedFrom(ground, roomId, uid)) {
      throw new Refusal(403, 'You are blocked from this room', { code: 'UNAUTHORIZED' })
    }
  }

  /** The others hear nothing of somebody who joins again, with the same socket or a new one. */
  function seat(roomId: string, connection: Connection): Member {
    const member = rooms.find(roomId)?.members.get(connection.caller.uid)
    if (!member) return rooms.enter(roomId, connection)
    if (refusesFirstDevice && member.connection !== connection) {
      tell(member, 'room:error', { code: 'JOIN_FAILED', message: 'You joined on another device' })
    }
    member.connection = connection
    return member
  }

  function participantsFor({ room, uid }: Member) {
    const leaders = rooms.describe(room.id, uid)
    return [...room.members.keys()].map((userId) => {
      const person = personOf(ground, userId)
      return {
        userId,
        role: roleOf(userId, leaders),
        name: person?.displayName,
        avatarUrl: person?.avatarUrl,
        isMuted: room.muted.has(userId),
      }
    })
  }

  const handlers = [
    roomSignal('room:join', {}, ({ roomId, connection, reply }) => {
      admit(roomId, connection.caller.uid)
      const redirect = redirectOf(connection)
      if (redirect) return reply('room:error', redirect)
      const member = seat(roomId, connection)
      member.room.keeper.onJoined?.(roomId, member.uid)
      reply('room:participants', { participants: participantsFor(member) })
      reply('room:raised-hands-list', { userIds: [...member.room.raisedHands] })
      reply('room:joined')
      // A client has no way to ask for these.
      for (const producer of forwarding.producersIn(member.room)) {
        if (producer.transport.member !== member)
          reply('room:new-producer', announcementOf(producer))
      }
    }),

    roomSignal('room:leave', {}, ({ roomId, connection, reply }) => {
      const { uid } = connection.caller
      const member = rooms.find(roomId)?.members.get(uid)
      // A device that another has taken over from leaves only for itself.
      if (member && (member.connection ?? connection) === connection) rooms.remove(member)
      reply('room:left', { userId: uid })
    }),
  ]

  /** A right that counted only at the door would let somebody listen on for as long as they like. */
  function review(uid: string): void {
    for (const member of rooms.everybody().filter((each) => each.uid === uid)) {
      try {
        admit(member.room.id, uid)
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        tell(member, 'room:error', errorEventOf(error))
        rooms.remove(member)
      }
    }
  }

  /** Transports do not move with a room: its people must follow, and make new ones. */
  function moveRooms(): void {
    isOnSecondNode = !isOnSecondNode
    const sentOn = rooms.everybody().flatMap((member) => {
      const redirect = member.connection && redirectOf(member.connection)
      if (!redirect) return []
      tell(member, 'room:error', redirect)
      rooms.awaitReturn(member)
      return member
    })
    for (const member of sentOn) forwarding.release(member)
  }

  return {
    handlers,
    review,
    moveRooms,
    refuseNoDevice(): void {
      refusesFirstDevice = false
    },
  }
}
