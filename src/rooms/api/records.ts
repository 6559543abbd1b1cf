import {
  normalisePriceToman,
  normaliseRoomSubscription,
  normaliseRoomVisibility,
  type RoomSubscription,
  type RoomVisibility,
} from '#core/records/room.ts'
import {
  fieldsOf,
  flagOf,
  isRecord,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  numberOrNull,
  oneOf,
  requiredRecord,
  textOf,
  textsOf,
} from '#lib/readers.ts'
import { type RoomEvent, roomEventOf } from './event-records.ts'

const NOTIFY_LEVELS = ['all', 'mentions', 'muted'] as const
export type RoomNotifyLevel = (typeof NOTIFY_LEVELS)[number]

export interface RoomSummary {
  roomId: string
  title: string
  description: string
  category: string
  memberCount: number
  isMember: boolean
  liveNow: boolean
  visibility: RoomVisibility
  /** For one month; null in a free room. */
  priceToman: number | null
}

export interface RoomSponsor {
  text: string
  /** The address as it was sent, not yet known to be one of the web. */
  url: string
}

export interface RoomPreview extends Omit<RoomSummary, 'roomId' | 'liveNow'> {
  language: string
  invited: boolean
  /** Null for a plain member. */
  myRole: string | null
  /** Follows `muted` where the service names no level. */
  notifyLevel: RoomNotifyLevel
  muted: boolean
  eventNotify: boolean
  rules: string[]
  subscription: RoomSubscription | null
  pinnedEvent: RoomEvent | null
  sponsored: RoomSponsor | null
  pinLimit: number
}

export interface BanAppeal {
  /** "new" while under review, "rejected" when refused. */
  state: string
  createdAt: string
  decidedAt: string | null
  decisionNote: string | null
}

export interface RoomWarning {
  at: string
  reasonId: string
  note: string
}

/** Posting is paused for as long as `until` lies ahead. */
export interface Restriction {
  until: string
}

export interface RoomMe {
  banned: boolean
  appeal: BanAppeal | null
  warnings: RoomWarning[]
  readOnly: boolean
  restriction: Restriction | null
  /** Wins over the preview's. */
  notifyLevel: RoomNotifyLevel | null
}

export interface RoomMember {
  userId: string
  displayName: string
  /** Null for a plain member; the others are the room's team. */
  role: string | null
}

export interface RoomPin {
  messageId: string
  kind: string
  preview: string
  byName: string
  byUid: string
  at: string
}

export interface RoomShareCard {
  title: string
  description: string
}

export const DEFAULT_PIN_LIMIT = 10

/** A body without the list that was asked for is a failed read, and not an empty list. */
export function listIn<Entry>(
  body: unknown,
  name: string,
  read: (entry: unknown) => Entry | null,
): Entry[] {
  const list = fieldsOf(body)[name]
  if (!Array.isArray(list)) throw new Error(`The answer holds no list of ${name}`)
  return listOf(list, read)
}

function roomFactsOf(value: unknown) {
  const room = fieldsOf(value)
  return {
    title: textOf(room.title),
    description: textOf(room.description),
    category: textOf(room.category),
    memberCount: numberOf(room.memberCount),
    isMember: flagOf(room.isMember),
    visibility: normaliseRoomVisibility(room.visibility),
    priceToman: normalisePriceToman(room.priceToman),
  }
}

export function roomSummaryOf(value: unknown): RoomSummary | null {
  const room = fieldsOf(value)
  const roomId = textOf(room.roomId)
  return roomId ? { roomId, ...roomFactsOf(room), liveNow: flagOf(room.liveNow) } : null
}

export function roomPreviewOf(value: unknown): RoomPreview {
  if (!isRecord(value) || typeof value.title !== 'string') {
    throw new Error('The answer holds no room')
  }
  const { sponsored } = value
  const { subscription } = normaliseRoomSubscription(value)
  const muted = flagOf(value.muted)
  return {
    ...roomFactsOf(value),
    language: textOf(value.language),
    invited: flagOf(value.invited),
    myRole: nonEmptyTextOrNull(value.myRole),
    notifyLevel: oneOf(NOTIFY_LEVELS, value.notifyLevel) ?? (muted ? 'muted' : 'all'),
    muted,
    eventNotify: value.eventNotify !== false,
    rules: textsOf(value.rules),
    subscription: subscription ? (subscription as RoomSubscription) : null,
    pinnedEvent: roomEventOf(value.pinnedEvent),
    sponsored: isRecord(sponsored)
      ? { text: textOf(sponsored.text), url: textOf(sponsored.url) }
      : null,
    pinLimit: numberOrNull(value.pinLimit) ?? DEFAULT_PIN_LIMIT,
  }
}

export function restrictionOf(value: unknown): Restriction | null {
  return isRecord(value) ? { until: textOf(value.until) } : null
}

export function roomMeOf(value: unknown): RoomMe {
  const me = requiredRecord(value)
  const { appeal } = me
  return {
    banned: flagOf(me.banned),
    appeal: isRecord(appeal)
      ? {
          state: textOf(appeal.state),
          createdAt: textOf(appeal.createdAt),
          decidedAt: nonEmptyTextOrNull(appeal.decidedAt),
          decisionNote: nonEmptyTextOrNull(appeal.decisionNote),
        }
      : null,
    warnings: listOf(me.warnings, (entry) =>
      isRecord(entry)
        ? { at: textOf(entry.at), reasonId: textOf(entry.reasonId), note: textOf(entry.note) }
        : null,
    ),
    readOnly: flagOf(me.readOnly),
    restriction: restrictionOf(me.restriction),
    notifyLevel: oneOf(NOTIFY_LEVELS, me.notifyLevel),
  }
}

export function roomMemberOf(value: unknown): RoomMember | null {
  const member = fieldsOf(value)
  const userId = textOf(member.userId)
  if (!userId) return null
  return { userId, displayName: textOf(member.displayName), role: nonEmptyTextOrNull(member.role) }
}

export function roomPinOf(value: unknown): RoomPin | null {
  const pin = fieldsOf(value)
  const messageId = textOf(pin.messageId)
  if (!messageId) return null
  return {
    messageId,
    kind: textOf(pin.kind),
    preview: textOf(pin.preview),
    byName: textOf(pin.byName),
    byUid: textOf(pin.byUid),
    at: textOf(pin.at),
  }
}
