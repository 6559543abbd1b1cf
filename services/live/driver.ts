import type { Connection } from '../ground/connections.ts'
import type { DriverTools } from '../ground/service.ts'
import { announcementOf, type Forwarding, type MediaKind } from './forwarding.ts'
import type { Rooms } from './rooms.ts'

interface Parts {
  rooms: Rooms
  forwarding: Forwarding
  failingResumes: Map<string, number>
  moveRooms(): void
  refuseNoDevice(): void
}

/** What happens in live rooms, and to them, while a test looks on. */
export function createLiveDriver(
  { rooms, forwarding, failingResumes, moveRooms, refuseNoDevice }: Parts,
  { sockets, person }: DriverTools,
) {
  return {
    /**
     * All rooms move to the other of two nodes. Whoever is in one is sent there, and so is whoever
     * joins at the wrong one: the lookup goes on naming the first.
     */
    moveRooms,

    /** From now on no device hears from a room that its owner has joined it with another one. */
    refuseNoDevice,

    /** No sound or picture gets from or to this person, over new transports either. Sockets stay. */
    cutMedia: (phone: string): void => void forwarding.cutOff.add(person(phone).uid),
    restoreMedia: (phone: string): void => void forwarding.cutOff.delete(person(phone).uid),

    failResume: (phone: string, times = 1): void =>
      void failingResumes.set(person(phone).uid, times),

    /** Only this person's conversation sockets break; calls still ring. */
    dropRoomSocket: (phone: string) => sockets.cut(person(phone).uid, 'broken', '/'),

    /** Who is in a room, in the order they came, and what they send and get. */
    peopleInRoom: (roomId: string) =>
      [...(rooms.find(roomId)?.members.values() ?? [])].map((member) => ({
        userId: member.uid,
        isAway: member.connection === null,
        isOnSecondNode: member.connection?.reached?.isSecondNode ?? false,
        transports: forwarding.transportsOf(member).map(({ direction }) => direction),
        produces: forwarding.producersOf(member).map(announcementOf),
        consumes: forwarding
          .consumersOf(member)
          .map(({ producer, isResumed }) => ({ ...announcementOf(producer), isResumed })),
      })),

    /** Another person joins without a browser: what they produce is announced, and stays silent. */
    enterRoom(phone: string, roomId: string) {
      let refusal: string | undefined
      const connection: Connection = {
        namespace: '/',
        caller: { uid: person(phone).uid, apc: 'family' },
        topics: new Map(),
        send(event, payload) {
          if (event === 'room:error') refusal = Object(payload).message
        },
      }

      /** Does what a client does by sending this event, and fails when the service says no. */
      function act(event: string, fields: object = {}): void {
        refusal = undefined
        sockets.actOver(connection, event, { conversationId: roomId, ...fields })
        if (refusal) throw new Error(`${event}: ${refusal}`)
      }

      function present() {
        const member = rooms.memberAt(roomId, connection)
        if (!member) throw new Error(`${phone} is not in the room`)
        return member
      }

      act('room:join')
      return {
        act,
        /** Gives the producer's id. */
        produce(kind: MediaKind, appData: object = {}): string {
          const member = present()
          const transport =
            forwarding.transportsOf(member).find(({ direction }) => direction === 'send') ??
            forwarding.addTransport(member, 'send')
          return forwarding.produce({ transport, kind, appData, ssrc: 0 }).id
        },
        closeProducer: (producerId: string) => act('room:close-producer', { producerId }),
        leave: () => act('room:leave'),
        /** Their socket breaks, and does not return. */
        vanish: () => rooms.awaitReturn(present()),
      }
    },
  }
}
