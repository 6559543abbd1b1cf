import { createChatStore } from '../chat/store.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { personOf } from '../people/service.ts'

export const DAY_MS = 24 * 60 * 60 * 1000
/** How long a member stays in a paid room after the paid month has ended. */
export const GRACE_MS = 3 * DAY_MS

export const roomsSchema = `
  CREATE TABLE rooms (
    roomId TEXT PRIMARY KEY, title TEXT, description TEXT, category TEXT, visibility TEXT,
    isHidden INTEGER, priceToman INTEGER, rules TEXT, sponsored TEXT, pinnedEventId TEXT,
    slowModeSeconds INTEGER, readOnly INTEGER
  ) STRICT;
  CREATE TABLE roomStandings (
    roomId TEXT, uid TEXT, role TEXT, invited INTEGER, notifyLevel TEXT, eventNotify INTEGER,
    paidUntil INTEGER, paidToman INTEGER, pausedUntil INTEGER, pauseReason TEXT, bannedAt INTEGER, bannedBy TEXT,
    banReason TEXT, PRIMARY KEY (roomId, uid)
  ) STRICT;
  CREATE TABLE roomAudit (
    roomId TEXT, at INTEGER, action TEXT, byUid TEXT, byRole TEXT, targetUid TEXT, reasonId TEXT,
    note TEXT
  ) STRICT;
`

export type Role = 'host' | 'cohost' | 'moderator' | 'company'

export interface Room {
  /** Also the id of its conversation, whose members are the room's. */
  roomId: string
  title: string
  description: string
  category: string
  visibility: 'public' | 'private' | 'center' | 'event'
  /** Only its members can find out that it exists, and no list names it. */
  isHidden: number
  /** For a month. */
  priceToman: number | null
  /** A list of texts, as JSON. */
  rules: string
  /** A text and its address, as JSON. */
  sponsored: string | null
  pinnedEventId: string | null
  slowModeSeconds: number
  readOnly: number
}

/** What holds of one person in one room; it outlasts their leaving. */
export interface Standing {
  roomId: string
  uid: string
  role: Role | null
  invited: number
  notifyLevel: 'all' | 'mentions' | 'muted'
  eventNotify: number
  paidUntil: number | null
  /** What a month costs a member who has paid, whatever newcomers pay by now. */
  paidToman: number | null
  pausedUntil: number | null
  pauseReason: string | null
  bannedAt: number | null
  bannedBy: string | null
  banReason: string | null
}

export interface AuditEntry {
  at: number
  action: string
  byUid: string
  byRole: Role | null
  targetUid: string | null
  reasonId: string | null
  note: string | null
}

export type NewRoom = Pick<Room, 'title'> & Partial<Room>

const STRANGER = {
  role: null,
  invited: 0,
  notifyLevel: 'all',
  eventNotify: 1,
  paidUntil: null,
  paidToman: null,
  pausedUntil: null,
  pauseReason: null,
  bannedAt: null,
  bannedBy: null,
  banReason: null,
} as const

export const refuse = (status: number, code: string, message: string, more: object = {}) =>
  new Refusal(status, message, { code, ...more })

export const needsHigherRank = () =>
  refuse(403, 'REQUIRES_HIGHER_REVIEW', 'This is above your authority in the room')

/** Whether somebody may decide about the room itself, and not only look after its people. */
export const leads = (role: Role | null) => role !== null && role !== 'moderator'

const RANK = { moderator: 1, cohost: 2, host: 3, company: 3 }

/** Nobody acts on their equals, so nobody on the host, the service's own staff or themselves. */
export const outranks = (actor: Role | null, target: Role | null) =>
  (actor ? RANK[actor] : 0) > (target ? RANK[target] : 0)

export const mediaRoomOf = (eventId: string) => `evt:${eventId}`

/** Community rooms, and who is what in them. It keeps nothing but tables: make as many as you like. */
export function createRoomStore(ground: Ground) {
  const { db, clock, random, connections } = ground
  const chat = createChatStore(ground)

  const find = (roomId: string) => db.get<Room>('SELECT * FROM rooms WHERE roomId = ?', roomId)

  const standingOf = (roomId: string, uid: string): Standing =>
    db.get<Standing>('SELECT * FROM roomStandings WHERE roomId = ? AND uid = ?', roomId, uid) ?? {
      roomId,
      uid,
      ...STRANGER,
    }

  function changeStanding(roomId: string, uid: string, changes: Partial<Standing>): void {
    db.put('roomStandings', { ...standingOf(roomId, uid), ...changes })
  }

  const isMember = (roomId: string, uid: string) => chat.memberOf(roomId, uid)?.leftAt === null

  function admit(roomId: string, uid: string, role?: Role): void {
    if (!isMember(roomId, uid)) chat.join(roomId, uid)
    changeStanding(roomId, uid, { invited: 0, ...(role && { role }) })
  }

  /** Whoever is out hears nothing more of the room's talk or of its events. */
  function expel(roomId: string, uid: string): void {
    changeStanding(roomId, uid, { role: null })
    for (const { topics } of connections.of('/chat-v2', uid)) topics.delete(roomId)
    const member = chat.memberOf(roomId, uid)
    if (member) chat.removeMember(member)
  }

  /** What somebody finds who may know of the room. */
  function visit(roomId: string, uid: string) {
    const room = find(roomId)
    const standing = standingOf(roomId, uid)
    const { role, paidUntil, invited, bannedAt } = standing
    const hasLapsed = !role && paidUntil !== null && paidUntil + GRACE_MS <= clock.now()
    if (hasLapsed && isMember(roomId, uid)) expel(roomId, uid)
    const isIn = isMember(roomId, uid)
    const isBanned = bannedAt !== null
    const isClosed = room?.isHidden || room?.visibility === 'center'
    if (!room || (isClosed && !isIn && !invited && !isBanned)) {
      throw refuse(404, 'ROOM_NOT_FOUND', 'There is no such room')
    }
    return { room, standing, role, isMember: isIn, isBanned }
  }

  /** As `visit`, for members only. */
  function enter(roomId: string, uid: string) {
    const found = visit(roomId, uid)
    if (found.isBanned) throw refuse(403, 'ROOM_BLOCKED', 'You are banned from this room')
    if (!found.isMember) throw refuse(403, 'NOT_ROOM_MEMBER', 'You are no member of this room')
    return found
  }

  function create(given: NewRoom, hostUid: string): Room {
    const room: Room = {
      roomId: random.id(),
      description: '',
      category: '',
      visibility: 'public',
      isHidden: 0,
      priceToman: null,
      rules: '[]',
      sponsored: null,
      pinnedEventId: null,
      slowModeSeconds: 0,
      readOnly: 0,
      ...given,
    }
    db.put('rooms', { ...room })
    chat.create({ id: room.roomId, type: 'room', title: room.title }, [])
    admit(room.roomId, hostUid, 'host')
    return room
  }

  return {
    chat,
    find,
    standingOf,
    changeStanding,
    isMember,
    admit,
    expel,
    visit,
    enter,
    create,

    change(roomId: string, changes: Partial<Room>): void {
      const room = find(roomId)
      if (room) db.put('rooms', { ...room, ...changes })
    },

    nameOf: (uid: string | null) => (uid && personOf(ground, uid)?.displayName) ?? undefined,

    /** When the pause that holds at this moment ends. */
    pauseOf: ({ pausedUntil }: Standing) =>
      pausedUntil !== null && pausedUntil > clock.now() ? pausedUntil : null,

    /** Writes a line of the room's moderation history. */
    audit(roomId: string, byUid: string, action: string, more: Partial<AuditEntry> = {}): void {
      const byRole = standingOf(roomId, byUid).role
      db.put('roomAudit', { roomId, at: clock.now(), action, byUid, byRole, ...more })
    },
  }
}

export type RoomStore = ReturnType<typeof createRoomStore>
