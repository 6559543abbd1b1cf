import type { HttpOptions } from '#core/http/http-client.ts'
import { ROOMS_BASE, withoutEventRooms } from '#core/records/room.ts'
import { fieldsOf, flagOf, nonEmptyTextOrNull, textOf } from '#lib/readers.ts'
import {
  type EventCommentPage,
  eventCommentOf,
  eventRosterOf,
  roomEventOf,
} from './event-records.ts'
import {
  listIn,
  type RoomNotifyLevel,
  type RoomShareCard,
  roomMemberOf,
  roomMeOf,
  roomPinOf,
  roomPreviewOf,
  roomSummaryOf,
} from './records.ts'
import { requestsBelow } from './requests.ts'

export type EventControl = 'invite' | 'dismiss-hand' | 'mute' | 'to-audience' | 'remove'

const { get, post, put, remove, shareCard } = requestsBelow(ROOMS_BASE)

const roomsIn = (body: unknown) => listIn(body, 'rooms', roomSummaryOf)

const ofEvent = (roomId: string, eventId: string, ...rest: string[]) => [
  roomId,
  'events',
  eventId,
  ...rest,
]

/** A write to an event that needs no more words than its path. */
const eventAction =
  (...path: string[]) =>
  (roomId: string, eventId: string) =>
    post(ofEvent(roomId, eventId, ...path))

/** The rooms service. Its failures pass as they are; `roomsErrorOf` reads them. */
export const roomsApi = {
  list: async (params?: HttpOptions['params']) =>
    withoutEventRooms(roomsIn(await get([], { params }))),
  mine: async () => roomsIn(await get(['mine'])),
  invitations: async () => roomsIn(await get(['invitations'])),
  preview: async (roomId: string) => roomPreviewOf(await get([roomId, 'preview'])),
  /** Joining a paid room is refused with the address of the bank: see `PaymentRequired`. */
  join: async (roomId: string) => ({
    alreadyMember: flagOf((await post([roomId, 'join'])).alreadyMember),
  }),
  leave: (roomId: string) => post([roomId, 'leave']),
  setMuted: (roomId: string, muted: boolean) => put([roomId, 'mute'], { muted }),
  async members(roomId: string, { search }: { search?: string } = {}, signal?: AbortSignal) {
    const body = await get([roomId, 'members'], { params: { search: search || null }, signal })
    return { members: listIn(body, 'members', roomMemberOf) }
  },
  setNotifications: (roomId: string, change: { level: RoomNotifyLevel } | { events: boolean }) =>
    put([roomId, 'notifications'], change),
  me: async (roomId: string) => roomMeOf(await get([roomId, 'me'])),
  pins: async (roomId: string) => listIn(await get([roomId, 'pins']), 'pins', roomPinOf),
  banAppeal: (roomId: string, note: string) => post([roomId, 'appeal'], { note: note.trim() }),
  async shareCard(roomId: string): Promise<RoomShareCard | null> {
    const card = await shareCard(roomId)
    return card && { title: textOf(card.title), description: textOf(card.description) }
  },

  events: async (roomId: string) => listIn(await get([roomId, 'events']), 'events', roomEventOf),
  async event(roomId: string, eventId: string) {
    const event = roomEventOf(fieldsOf(await get(ofEvent(roomId, eventId))).event)
    if (!event) throw new Error('The answer holds no event')
    return event
  },
  async setReminder(roomId: string, eventId: string, enabled: boolean) {
    const { reminderSet } = await put(ofEvent(roomId, eventId, 'reminder'), { enabled })
    return { reminderSet: flagOf(reminderSet) }
  },

  eventRoster: async (roomId: string, eventId: string) =>
    eventRosterOf(await get(ofEvent(roomId, eventId, 'roster'))),
  eventAttend: eventAction('attend'),
  eventLeave: eventAction('leave'),
  raiseHand: eventAction('hand', 'raise'),
  lowerHand: eventAction('hand', 'lower'),
  acceptStageInvite: eventAction('stage', 'accept'),
  declineStageInvite: eventAction('stage', 'decline'),
  eventStageSelf: (roomId: string, eventId: string, muted: boolean) =>
    post(ofEvent(roomId, eventId, 'stage', 'self'), { muted }),
  eventControl: (roomId: string, eventId: string, action: EventControl, uid: string) =>
    post(ofEvent(roomId, eventId, 'controls', action), { uid }),
  eventLifecycle: (roomId: string, eventId: string, action: 'start' | 'end') =>
    post(ofEvent(roomId, eventId, 'controls', action)),
  eventShareGrant: (roomId: string, eventId: string, uid: string, grant: boolean) =>
    post(ofEvent(roomId, eventId, 'controls', 'share', grant ? 'grant' : 'revoke'), { uid }),
  eventShareStart: eventAction('controls', 'share', 'start'),
  /** Ends one's own sharing of the screen, or that of `uid`. */
  eventShareStop: (roomId: string, eventId: string, uid?: string) =>
    post(ofEvent(roomId, eventId, 'controls', 'share', 'stop'), { uid }),

  async eventComments(roomId: string, eventId: string, cursor?: string): Promise<EventCommentPage> {
    const body = await get(ofEvent(roomId, eventId, 'comments'), { params: { cursor } })
    return {
      comments: listIn(body, 'comments', eventCommentOf),
      nextCursor: nonEmptyTextOrNull(fieldsOf(body).nextCursor),
    }
  },
  postEventComment: (roomId: string, eventId: string, text: string, replyToId?: string) =>
    post(ofEvent(roomId, eventId, 'comments'), { text, replyToId }),
  deleteEventComment: (roomId: string, eventId: string, commentId: string) =>
    remove(ofEvent(roomId, eventId, 'comments', commentId)),
  reportEventComment: (roomId: string, eventId: string, commentId: string, reasonId: string) =>
    post(ofEvent(roomId, eventId, 'comments', commentId, 'report'), { reasonId }),
}
