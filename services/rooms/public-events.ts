/*
 * Lets people find public events, take or give up a seat, pay for it, and fetch a recording. A
 * paid seat takes two calls to `register`: the first holds a seat and is refused with the bank's
 * address, the till's report then sets the registration, and the second call turns "paid" into
 * "registered" and admits to the room. Seats are counted from the guest rows each time, so every
 * step that changes a row changes the count. Recordings are reached through tickets that are kept
 * in memory and run out.
 */
import { createTill, screenUrl } from '../bank/orders.ts'
import { hummedTune, VOICE_MS } from '../chat/seed/voice.ts'
import { instant } from '../chat/wire.ts'
import { numeral, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { type EventStore, IN_THE_AUDIENCE, noSuchEvent, type RoomEvent } from './events.ts'
import { askToPay, type Origins } from './membership.ts'
import { type RoomStore, refuse } from './store.ts'

const PAGE = 20
/**
 * Fifteen minutes, counted afresh each time somebody is sent to the bank.
 */
const HOLD_MS = 15 * 60_000
const LINK_MS = 60 * 60_000

const EVENTS = '/chat-v2/events'
const params = { eventId: text() }

const isOver = ({ status }: RoomEvent) => status === 'ended' || status === 'cancelled'

/** Events for everybody: finding them, seats and their price, and recordings. */
export function createPublicEvents(ground: Ground, rooms: RoomStore, events: EventStore) {
  const { db, clock, random } = ground
  /** Until when each signed address of a recording holds. */
  const tickets = new Map<string, number>()

  // A hold that has run out stops counting as the clock passes it, so nothing has to clear it
  // away. Payments that came too late have `heldUntil` at 0 and take no seat.
  const seatsOf = (eventId: string) =>
    events
      .guestsOf(eventId)
      .filter(
        ({ registration, heldUntil }) =>
          registration === 'registered' || registration === 'paid' || heldUntil > clock.now(),
      )

  // The person's own seat is left out, or their own hold could shut them out. With a capacity of
  // 2, one registered guest and one on hold, the holder counts 1 and may go on, while a stranger
  // counts 2 and finds it full.
  const isFullFor = ({ eventId, capacity }: RoomEvent, uid: string) =>
    capacity !== null && seatsOf(eventId).filter((seat) => seat.uid !== uid).length >= capacity

  const till = createTill(ground, 'events', {
    // The hold may have run out during payment, so room is tested again here. The payment is a
    // fact by now, so nothing is refused: the outcome is recorded, and `register` tells the payer
    // of it. That the event is over outweighs its being full.
    onPaid({ subject: eventId, uid }) {
      const event = events.get(eventId)
      const seat = isFullFor(event, uid) ? 'paid_but_full' : 'paid'
      const registration = isOver(event) ? 'paid_but_closed' : seat
      events.changeGuest(eventId, uid, { registration, heldUntil: 0 })
    },
    // Frees the seat at once instead of letting the hold run out.
    onFailed: ({ subject, uid }) => events.changeGuest(subject, uid, { heldUntil: 0 }),
  })

  /** A room that was made for one event only repeats its title. */
  function hostOf(roomId: string): string | undefined {
    const room = rooms.find(roomId)
    return room?.visibility === 'event' ? undefined : room?.title
  }

  function cardOf({ title, description, startAt, priceToman }: RoomEvent) {
    const access = priceToman ? 'paid' : 'free'
    return { title, description, startAt: instant(startAt), access, priceToman }
  }

  /** It says nothing of the person's place in the room or on the stage: clients lay it over that. */
  function describe(event: RoomEvent, uid: string) {
    const { eventId, roomId, status, mediaKind, scope, capacity, recording } = event
    const { registration, heldUntil } = events.guestOf(eventId, uid)
    const seats = seatsOf(eventId)
    // Whoever has paid for the last seat must still be offered to complete it.
    const holdEnds = registration === 'paid' ? clock.now() + HOLD_MS : heldUntil
    // With three registered, one paid and one on hold, `registrationCount` is 3 and `seatsTaken`
    // is 5.
    return {
      ...cardOf(event),
      eventId,
      roomId,
      roomTitle: hostOf(roomId),
      status,
      mediaKind,
      scope,
      capacity,
      registered: registration === 'registered',
      registrationCount: seats.filter((seat) => seat.registration === 'registered').length,
      seatsTaken: seats.length,
      holdExpiresAt: holdEnds > clock.now() ? instant(holdEnds) : null,
      recording: { status: recording, durationMs: recording === 'ready' ? VOICE_MS : undefined },
    }
  }

  // Tests neither price, capacity nor ban; whoever calls it must have done so.
  function seat(eventId: string, uid: string): void {
    events.changeGuest(eventId, uid, { registration: 'registered', heldUntil: 0 })
    rooms.admit(events.get(eventId).roomId, uid)
  }

  function register(eventId: string, uid: string, call: Origins): void {
    const { event, guest, role, isBanned } = events.visit(eventId, uid)
    const { registration } = guest
    // An event for members only is answered as if it did not exist.
    if (event.scope !== 'public') throw noSuchEvent()
    if (isBanned) throw refuse(403, 'ROOM_BLOCKED', 'You are banned from this room')
    if (registration === 'registered') {
      throw refuse(409, 'already_registered', 'You have a seat already')
    }
    if (registration === 'paid_but_full' || registration === 'paid_but_closed') {
      throw refuse(409, registration, 'Your payment will be refunded')
    }
    // Somebody who has "paid" skips this whole block: their seat already counts, so neither price,
    // capacity nor the event's end is looked at again.
    if (registration === null) {
      const last = till.latest(uid, eventId)
      // Comes before the tests for a closed or full event, so that a person who may have paid
      // hears that the payment is pending.
      if (last?.state === 'unconfirmed') throw askToPay(last, call.origin, 'payment_required')
      if (isOver(event)) throw refuse(409, 'registration_closed', 'This event is over')
      if (isFullFor(event, uid)) throw refuse(409, 'capacity_full', 'No seat is left')
      const { title, roomId, priceToman: amountToman } = event
      if (amountToman && !role) {
        // The seat is held before the person leaves for the bank, so that others find it taken
        // meanwhile.
        events.changeGuest(eventId, uid, { heldUntil: clock.now() + HOLD_MS })
        const returnUrl = screenUrl(call, `/rooms/${roomId}/events/${eventId}`)
        const order = till.open({ uid, subject: eventId, title, amountToman, returnUrl })
        throw askToPay(order, call.origin, 'payment_required')
      }
    }
    seat(eventId, uid)
  }

  function unregister(eventId: string, uid: string): void {
    const { room, guest, role } = events.visit(eventId, uid)
    if (guest.registration !== 'registered') throw refuse(409, 'not_registered', 'You have no seat')
    // Clears the seat and the place on the stage in one write.
    events.changeGuest(eventId, uid, { ...IN_THE_AUDIENCE, registration: null, presentUntil: 0 })
    // Membership of a room made for one event goes with the seat, unless the person has a role; in
    // other rooms it stays.
    if (room.visibility === 'event' && !role) rooms.expel(room.roomId, uid)
    ground.roomKeepers.review(uid)
    events.tellOfStage(eventId)
  }

  const routes = [
    route(
      'GET',
      EVENTS,
      { bearer: true, query: { scope: oneOf('public'), cursor: optional(numeral(0)) } },
      ({ caller, query: { cursor = 0 } }) => {
        // The condition in the ORDER BY is 0 or 1, which puts events that are over last, and
        // `eventId` settles equal start times so that pages do not shift. One row more than a page
        // is asked for: if 21 come from cursor 0, 20 are shown and the next cursor is "20"; if 20
        // come, there is none.
        const found = db.all<RoomEvent>(
          `SELECT * FROM roomEvents WHERE scope = 'public'
           ORDER BY status IN ('ended', 'cancelled'), startAt, eventId LIMIT ? OFFSET ?`,
          PAGE + 1,
          cursor,
        )
        return {
          events: found.slice(0, PAGE).map((event) => describe(event, caller.uid)),
          nextCursor: found.length > PAGE ? String(cursor + PAGE) : null,
        }
      },
    ),

    route('GET', `${EVENTS}/:eventId`, { bearer: true, params }, ({ caller: { uid }, params }) => ({
      event: describe(events.visit(params.eventId, uid).event, uid),
    })),

    route('GET', `${EVENTS}/:eventId/share-card`, { params }, ({ params }) => {
      const event = events.get(params.eventId)
      if (event.scope !== 'public') throw noSuchEvent()
      return cardOf(event)
    }),

    route('POST', `${EVENTS}/:eventId/register`, { bearer: true, params, body: {} }, (call) => {
      register(call.params.eventId, call.caller.uid, call)
      return { registered: true, registration: { status: 'registered' } }
    }),

    route('POST', `${EVENTS}/:eventId/unregister`, { bearer: true, params, body: {} }, (call) => {
      unregister(call.params.eventId, call.caller.uid)
      return { registered: false }
    }),

    route('GET', `${EVENTS}/:eventId/recording-url`, { bearer: true, params }, (call) => {
      const { eventId, scope, priceToman, recording } = events.get(call.params.eventId)
      // For a free public event any signed-in caller will do; otherwise `enter` must let them in.
      // It runs before the next test, so those it refuses do not learn whether a recording exists.
      if (scope !== 'public' || priceToman) events.enter(eventId, call.caller.uid)
      if (recording !== 'ready') throw refuse(404, 'recording_not_ready', 'There is no recording')
      const [ticket, until] = [random.id(), clock.now() + LINK_MS]
      tickets.set(ticket, until)
      return { url: `${call.origin}/chat-v2/recordings/${ticket}`, expiresAt: instant(until) }
    }),

    route('GET', '/chat-v2/recordings/:ticket', { params: { ticket: text() } }, ({ params }) => {
      // No bearer is asked for here, so the ticket alone opens the way. An unknown one counts as 0
      // and is refused like an expired one, which also holds for tickets from before a restart.
      if ((tickets.get(params.ticket) ?? 0) <= clock.now()) {
        throw refuse(403, 'link_expired', 'This address holds no more')
      }
      const sound = new Uint8Array(hummedTune())
      const headers = { 'Content-Type': 'audio/wav', 'Content-Length': String(sound.length) }
      return new Response(sound, { headers })
    }),
  ]

  return { routes, seat, seatsOf }
}
