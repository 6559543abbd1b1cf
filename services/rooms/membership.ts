/*
 * Answers people who look for rooms, join or leave them, pay for them and read or set what
 * concerns them there. The routes check the input and pass on the caller; `rooms.visit` reports
 * how somebody stands with a room, while `rooms.enter` is called where taking part is required.
 * Payment takes two calls to `join`: the first opens an order and is refused with the bank's
 * address, the till then reports the payment to `onPaid`, and the next `join` finds the time paid
 * and admits. Listing and preview share `summaryOf`, so a room looks the same in both.
 */
import { createTill, type Order, paymentUrl, screenUrl } from '../bank/orders.ts'
import { instant } from '../chat/wire.ts'
import { flag, Malformed, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { searchable } from '../ground/search-text.ts'
import type { Appeals } from './appeals.ts'
import { type EventStore, IN_THE_AUDIENCE } from './events.ts'
import { PIN_LIMIT, type Pins } from './pins.ts'
import {
  type AuditEntry,
  DAY_MS,
  GRACE_MS,
  outranks,
  type Room,
  type RoomStore,
  refuse,
} from './store.ts'

/**
 * A fixed 30 days, whatever the length of the calendar month.
 */
export const MONTH_MS = 30 * DAY_MS

const ROOMS = '/chat-v2/rooms'
const ofRoom = { bearer: true, params: { roomId: text() } } as const

/**
 * The `s` flag lets the dot match line breaks and the star accepts no characters at all, so the
 * pattern itself turns no string away.
 */
export const anyText = text(/^.*$/s)

/** The call that is being answered, as far as the way to the bank and back needs it. */
export interface Origins {
  headers: Headers
  origin: string
}

/** What sends a client to the bank, unless it has been there and the bank's word is still to come. */
export function askToPay({ orderId, amountToman, state }: Order, origin: string, code: string) {
  // The person may have paid already, so this answer carries no payment address that would invite
  // them to pay again.
  if (state === 'unconfirmed') {
    return refuse(409, 'PAYMENT_PENDING', 'The bank has not confirmed your payment yet')
  }
  const order = { paymentUrl: paymentUrl(origin, orderId), orderId, priceToman: amountToman }
  // The refusal is returned, not thrown; the caller has to throw it.
  return refuse(402, code, 'This has a price', order)
}

/** The team first, by rank; then the others as they came. */
export function membersOf(rooms: RoomStore, roomId: string, search = '') {
  // The search and the names go through the same conversion, so they are compared in one form.
  const wanted = searchable(search)
  // In the sort, if `a` outranks `b` the result is 0 - 1 = -1 and `a` comes first. Equal ranks
  // give 0, and since sorting is stable they keep the order in which the chat listed them.
  return rooms.chat
    .membersOf(roomId)
    .map(({ uid, joinedAt }) => ({
      ...rooms.standingOf(roomId, uid),
      joinedAt,
      displayName: rooms.nameOf(uid) ?? '',
    }))
    .filter(({ displayName }) => searchable(displayName).includes(wanted))
    .sort((a, b) => Number(outranks(b.role, a.role)) - Number(outranks(a.role, b.role)))
}

/** Finding rooms, joining and paying for them, and what a member reads of one. */
export function createMembership(
  ground: Ground,
  rooms: RoomStore,
  events: EventStore,
  pins: Pins,
  appeals: Appeals,
) {
  const { db, clock } = ground

  const till = createTill(ground, 'rooms', {
    // Only the paid time is recorded here; the payer becomes a member with their next `join`.
    onPaid({ subject: roomId, uid, amountToman: paidToman }) {
      // Counting from the later of now and the old end means that paying early loses nothing: with
      // 10 days left the new end is 40 days away. If the time ran out 5 days ago, it is 30 days
      // from now.
      const from = Math.max(clock.now(), rooms.standingOf(roomId, uid).paidUntil ?? 0)
      rooms.changeStanding(roomId, uid, { paidUntil: from + MONTH_MS, paidToman })
    },
  })

  function summaryOf(room: Room, uid: string) {
    const { roomId, title, description, category, visibility, priceToman } = room
    const { isMember, isBanned, standing } = rooms.visit(roomId, uid)
    return {
      roomId,
      title,
      description,
      category,
      visibility,
      priceToman,
      memberCount: rooms.chat.membersOf(roomId).length,
      // Only a member's client asks for the state that tells of the ban.
      isMember: isMember || isBanned,
      invited: standing.invited === 1,
      liveNow: events.ofRoom(roomId).some(({ status }) => status === 'live'),
    }
  }

  // Hidden rooms are left out even for their own members, which is how the room of a hosted
  // session stays off the lists.
  const listFor = (uid: string) =>
    db
      .all<Room>('SELECT * FROM rooms WHERE NOT isHidden ORDER BY title')
      .filter(({ roomId, visibility }) => {
        // A private room is listed for everybody too; a room of another visibility shows only to
        // members and the invited.
        const isForAll = visibility === 'public' || visibility === 'private'
        return isForAll || rooms.isMember(roomId, uid) || rooms.standingOf(roomId, uid).invited
      })
      .map((room) => summaryOf(room, uid))

  function previewOf(roomId: string, uid: string) {
    const { room, standing, isMember } = rooms.visit(roomId, uid)
    const { role, notifyLevel, eventNotify, paidUntil } = standing
    // The exact moment of `paidUntil` counts as overdue, in step with `join`, which asks for
    // payment from that moment on.
    const isOverdue = paidUntil !== null && paidUntil <= clock.now()
    // An overdue member is shown in grace: paid until day 30, they are "active" on day 29 with no
    // `graceUntil`, and in "grace" on day 31 with an end `GRACE_MS` after day 30. A
    // `pinnedEventId` must name an existing event, because `events.get` throws otherwise and the
    // whole preview fails.
    return {
      ...summaryOf(room, uid),
      language: 'fa',
      myRole: role ?? undefined,
      notifyLevel,
      muted: notifyLevel === 'muted',
      eventNotify: eventNotify === 1,
      rules: JSON.parse(room.rules),
      sponsored: room.sponsored ? JSON.parse(room.sponsored) : undefined,
      pinLimit: PIN_LIMIT,
      pinnedEvent: room.pinnedEventId
        ? events.describe(events.get(room.pinnedEventId), uid)
        : undefined,
      subscription:
        isMember && paidUntil !== null
          ? {
              status: isOverdue ? 'grace' : 'active',
              paidUntil: instant(paidUntil),
              graceUntil: isOverdue ? instant(paidUntil + GRACE_MS) : null,
              priceToman: standing.paidToman ?? room.priceToman,
            }
          : undefined,
    }
  }

  // Serves newcomers and members alike, as a member whose paid time has run out renews through
  // here. The ban is tested first, so a banned person is not sent to the bank.
  function join(roomId: string, uid: string, call: Origins) {
    const { room, standing, role, isMember, isBanned } = rooms.visit(roomId, uid)
    if (isBanned) throw refuse(403, 'ROOM_BLOCKED', 'You are banned from this room')
    // The way into such a room is a seat at its event, where `seat` admits the person without
    // passing through here.
    if (room.visibility === 'event' && !isMember) {
      throw refuse(403, 'NOT_REGISTERED', 'Register for the event to join its room')
    }
    // Those with a role do not pay. A missing `paidUntil` counts as 0, so somebody who has never
    // paid is asked to.
    if (room.priceToman && !role && (standing.paidUntil ?? 0) <= clock.now()) {
      const returnUrl = screenUrl(call, `/rooms/${roomId}`)
      // A member renews at the price they last paid, even if the room's price has changed since;
      // anybody else pays the present one.
      const amountToman = (isMember && standing.paidToman) || room.priceToman
      const order = till.open({ uid, subject: roomId, title: room.title, amountToman, returnUrl })
      // The throw ends the call before `admit`, so nobody becomes a member on an open order.
      throw askToPay(order, call.origin, 'ROOM_PAYMENT_REQUIRED')
    }
    rooms.admit(roomId, uid)
    // `isMember` was read before `admit`, so a first join reports false.
    return { alreadyMember: isMember }
  }

  function leave(roomId: string, uid: string): void {
    // `enter` refuses those who may not take part and gives the role in the same step.
    if (rooms.enter(roomId, uid).role === 'host') {
      throw refuse(409, 'HOST_STAYS', 'A room needs its host')
    }
    rooms.expel(roomId, uid)
    // Places on a stage are kept in the guest rows of events, so they are cleared there as well.
    events.reseat(roomId, uid, IN_THE_AUDIENCE)
  }

  // Uses `visit`, which reports a ban as a value, so that a banned person can still read of the
  // ban and the appeal.
  function stateOf(roomId: string, uid: string) {
    const { room, standing, isBanned } = rooms.visit(roomId, uid)
    const until = instant(rooms.pauseOf(standing))
    return {
      banned: isBanned,
      appeal: appeals.latestOf(roomId, uid),
      warnings: warningsOf(ground, roomId, uid).map(({ at, reasonId, note }) => ({
        at: instant(at),
        reasonId,
        note,
      })),
      readOnly: room.readOnly === 1,
      restriction: until ? { until } : undefined,
      notifyLevel: standing.notifyLevel,
    }
  }

  const routes = [
    route('GET', ROOMS, { bearer: true }, ({ caller }) => ({ rooms: listFor(caller.uid) })),
    route('GET', `${ROOMS}/mine`, { bearer: true }, ({ caller }) => ({
      rooms: listFor(caller.uid).filter(({ isMember }) => isMember),
    })),
    route('GET', `${ROOMS}/invitations`, { bearer: true }, ({ caller }) => ({
      rooms: listFor(caller.uid).filter(({ invited }) => invited),
    })),
    route('GET', `${ROOMS}/:roomId/preview`, ofRoom, ({ caller, params }) =>
      previewOf(params.roomId, caller.uid),
    ),
    route('GET', `${ROOMS}/:roomId/share-card`, { params: ofRoom.params }, ({ params }) => {
      // This route asks for no bearer, so there is no caller to judge by, and only the two picked
      // fields go out.
      const { title, description } = rooms.visit(params.roomId, '').room
      return { title, description }
    }),
    route('POST', `${ROOMS}/:roomId/join`, { ...ofRoom, body: {} }, (call) =>
      join(call.params.roomId, call.caller.uid, call),
    ),
    route('POST', `${ROOMS}/:roomId/leave`, { ...ofRoom, body: {} }, ({ caller, params }) => {
      leave(params.roomId, caller.uid)
      return { left: true }
    }),
    route('PUT', `${ROOMS}/:roomId/mute`, { ...ofRoom, body: { muted: flag } }, (call) => {
      const { roomId, uid } = rooms.enter(call.params.roomId, call.caller.uid).standing
      // Unmuting writes "all", so an earlier choice of "mentions" does not come back.
      rooms.changeStanding(roomId, uid, { notifyLevel: call.body.muted ? 'muted' : 'all' })
      return call.body
    }),
    route(
      'PUT',
      `${ROOMS}/:roomId/notifications`,
      {
        ...ofRoom,
        body: { level: optional(oneOf('all', 'mentions', 'muted')), events: optional(flag) },
      },
      ({ caller: { uid }, params: { roomId }, body }) => {
        // The two sides are equal when both fields are missing or both are given, and either is
        // refused. `events: false` alone passes, since false is not undefined, and is stored as 0.
        if ((body.level === undefined) === (body.events === undefined)) {
          throw new Malformed('body', 'must have either level or events')
        }
        // Called for its refusal alone; it has to come before the write.
        rooms.enter(roomId, uid)
        const changes = body.level
          ? { notifyLevel: body.level }
          : { eventNotify: Number(body.events) }
        rooms.changeStanding(roomId, uid, changes)
        return body
      },
    ),
    route(
      'GET',
      `${ROOMS}/:roomId/members`,
      { ...ofRoom, query: { search: optional(anyText) } },
      ({ caller, params: { roomId }, query }) => {
        rooms.enter(roomId, caller.uid)
        return {
          members: membersOf(rooms, roomId, query.search).map(({ uid, displayName, role }) => ({
            userId: uid,
            displayName,
            role: role ?? undefined,
          })),
        }
      },
    ),
    route('GET', `${ROOMS}/:roomId/me`, ofRoom, ({ caller, params }) =>
      stateOf(params.roomId, caller.uid),
    ),
    route('GET', `${ROOMS}/:roomId/pins`, ofRoom, ({ caller, params }) => {
      rooms.enter(params.roomId, caller.uid)
      return { pins: pins.of(params.roomId) }
    }),
    route('POST', `${ROOMS}/:roomId/appeal`, { ...ofRoom, body: { note: anyText } }, (call) => ({
      appeal: appeals.file(call.params.roomId, call.caller.uid, call.body.note),
    })),
  ]

  return { routes }
}

/**
 * Warnings are read out of the room's audit entries, so one counts only if it was written with
 * exactly this action and the person as `targetUid`.
 */
export const warningsOf = ({ db }: Ground, roomId: string, uid: string) =>
  db.all<AuditEntry>(
    "SELECT * FROM roomAudit WHERE roomId = ? AND targetUid = ? AND action = 'room.member.warn'",
    roomId,
    uid,
  )
