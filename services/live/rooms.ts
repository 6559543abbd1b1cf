import type { Connection } from '../ground/connections.ts'
import type { Ground } from '../ground/ground.ts'
import type { Departure, RoomKeeper } from '../ground/room-keepers.ts'

/** How long somebody whose socket broke keeps their place, and their sound and pictures. */
const GRACE_MS = 10_000

export type Role = 'host' | 'cohost' | 'listener'

export interface Room {
  id: string
  keeper: RoomKeeper
  members: Map<string, Member>
  raisedHands: Set<string>
  /** Whom the hosts have muted. Coming in again does not lift it. */
  muted: Set<string>
  /** What the hosts have decided for as long as somebody is in the room; it holds over the keeper. */
  decided: { host?: string[]; coHost?: string[]; allowRaisedHands?: boolean }
}

export interface Member {
  room: Room
  uid: string
  /** A person is in a room with one device. Null while it is away. */
  connection: Connection | null
  /** Which of their absences the running grace belongs to. */
  absences: number
}

export function tell({ room, connection }: Member, event: string, fields: object = {}): void {
  connection?.send(event, { conversationId: room.id, ...fields })
}

export function tellAll(room: Room, event: string, fields?: object, except?: Member): void {
  for (const member of room.members.values()) if (member !== except) tell(member, event, fields)
}

export const tellHands = (room: Room) =>
  tellAll(room, 'room:raised-hands-list', { userIds: [...room.raisedHands] })

/** Who is in which room at this moment. A room exists while somebody is in it. */
export function createRooms(ground: Ground, releaseMediaOf: (member: Member) => void) {
  const rooms = new Map<string, Room>()

  const everybody = () => [...rooms.values()].flatMap(({ members }) => [...members.values()])

  /** As the person with this id may know it. */
  function describe(roomId: string, uid: string) {
    const facts = ground.roomKeepers.of(roomId).describe(roomId, uid)
    const { host = facts.host, coHost = facts.coHost } = rooms.get(roomId)?.decided ?? {}
    return { ...facts, host, coHost }
  }

  function enter(roomId: string, connection: Connection): Member {
    const { uid } = connection.caller
    const room: Room = rooms.get(roomId) ?? {
      id: roomId,
      keeper: ground.roomKeepers.of(roomId),
      members: new Map(),
      raisedHands: new Set(),
      muted: new Set(),
      decided: {},
    }
    rooms.set(roomId, room)
    const member = { room, uid, connection, absences: 0 }
    room.members.set(uid, member)
    tellAll(room, 'room:participant-joined', { userId: uid }, member)
    room.keeper.onEntered?.(roomId, uid)
    return member
  }

  function remove(member: Member, how: Departure = 'left', event = 'room:participant-left'): void {
    const { room, uid } = member
    if (room.members.get(uid) !== member) return
    room.members.delete(uid)
    releaseMediaOf(member)
    tellAll(room, event, { userId: uid })
    if (room.raisedHands.delete(uid)) tellHands(room)
    if (room.members.size === 0) rooms.delete(room.id)
    room.keeper.onLeft?.(room.id, uid, how)
  }

  /** Everybody goes at once, so nobody hears of the others' going. */
  function empty(room: Room): void {
    const members = [...room.members.values()]
    for (const member of members) member.connection = null
    for (const member of members) remove(member)
  }

  function awaitReturn(member: Member): void {
    member.connection = null
    const absence = ++member.absences
    ground.after(GRACE_MS, () => {
      if (!member.connection && member.absences === absence) remove(member, 'vanished')
    })
  }

  return {
    find: (roomId: string) => rooms.get(roomId),
    everybody,
    describe,
    enter,
    remove,
    empty,
    awaitReturn,

    /** A socket is in a room only once it has joined itself, whatever its person's others did. */
    memberAt(roomId: string, connection: Connection): Member | undefined {
      const member = rooms.get(roomId)?.members.get(connection.caller.uid)
      return member?.connection === connection ? member : undefined
    },
  }
}

export type Rooms = ReturnType<typeof createRooms>

export function roleOf(uid: string, { host, coHost }: { host: string[]; coHost: string[] }): Role {
  if (host.includes(uid)) return 'host'
  return coHost.includes(uid) ? 'cohost' : 'listener'
}
