/*
 * Keeps the events of rooms and what holds of each person at an event, and sends word of changes
 * to listeners by topic. State lives in two tables: a change is merged into the current record and
 * the whole record is put back. A person without a stored row is read as a guest with default
 * values, so callers need no case for a newcomer. `change` announces itself, but `changeGuest` is
 * silent, so its callers follow it with `tellOfStage` where the stage is concerned. Access is
 * built in layers: `enterLive` adds one test to `enter`, which adds its own to those of the room
 * store.
 */
import { instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import { sendPush } from '../notifications/push.ts'
import { mediaRoomOf, type RoomStore, refuse } from './store.ts'

/**
 * Flags are INTEGER columns holding 0 or 1, so code that shows them to clients compares with 1.
 * The double key of `eventGuests` allows one row for a person at an event.
 */
export const eventsSchema = `
  CREATE TABLE roomEvents (
    eventId TEXT PRIMARY KEY, roomId TEXT, title TEXT, description TEXT, status TEXT,
    startAt INTEGER, durationMinutes INTEGER, mediaKind TEXT, scope TEXT, priceToman INTEGER,
    capacity INTEGER, recording TEXT, recorded INTEGER, raiseHandEnabled INTEGER,
    commentsEnabled INTEGER
  ) STRICT;
  CREATE TABLE eventGuests (
    eventId TEXT, uid TEXT, reminderSet INTEGER, registration TEXT, heldUntil INTEGER,
    presentUntil INTEGER, handPlace INTEGER, stageInvited INTEGER, isSpeaker INTEGER,
    microphone TEXT, mayShare INTEGER, sharing INTEGER, isRemoved INTEGER,
    PRIMARY KEY (eventId, uid)
  ) STRICT;
`

export interface RoomEvent {
  eventId: string
  roomId: string
  title: string
  description: string
  status: 'scheduled' | 'live' | 'ended' | 'cancelled'
  startAt: number
  durationMinutes: number
  mediaKind: 'video' | 'voice'
  /** Anybody may register for a public one; the others are for the room's members. */
  scope: 'room' | 'public'
  /**
   * Null and 0 both mean free, because `register` only asks whether there is an amount.
   */
  priceToman: number | null
  /**
   * Null sets no limit, whereas 0 would count as full for everybody.
   */
  capacity: number | null
  recording: 'none' | 'recording' | 'processing' | 'ready' | 'failed'
  recorded: number
  raiseHandEnabled: number
  commentsEnabled: number
}

/** What holds of one person at one event. */
export interface Guest {
  eventId: string
  uid: string
  reminderSet: number
  /** "paid" has a seat, and becomes "registered" when the payer asks again. */
  registration: 'registered' | 'paid' | 'paid_but_full' | 'paid_but_closed' | null
  /** A seat waits for somebody who is at the bank. */
  heldUntil: number
  presentUntil: number
  /** Grows with each raised hand. */
  handPlace: number | null
  stageInvited: number
  isSpeaker: number
  /** "silenced" is off because staff said so. */
  microphone: 'on' | 'off' | 'silenced'
  mayShare: number
  sharing: number
  isRemoved: number
}

export type NewEvent = Pick<RoomEvent, 'roomId' | 'title'> & Partial<RoomEvent>

/**
 * Serves twice: as defaults for a guest without a row, and as the change that takes somebody off a
 * stage. It holds stage fields only, so spreading it leaves registration, reminder and removal as
 * they were.
 */
export const IN_THE_AUDIENCE = {
  handPlace: null,
  stageInvited: 0,
  isSpeaker: 0,
  microphone: 'off',
  mayShare: 0,
  sharing: 0,
} as const

/**
 * With `IN_THE_AUDIENCE` and the two ids this makes a complete `Guest`, so a new column needs its
 * default in one of the two.
 */
const ABSENT = { reminderSet: 0, registration: null, heldUntil: 0, presentUntil: 0, isRemoved: 0 }

export const roomTopic = (roomId: string) => `room ${roomId}`
export const eventTopic = (eventId: string) => `event ${eventId}`

export const noSuchEvent = () => refuse(404, 'EVENT_NOT_FOUND', 'There is no such event')

/** The events of rooms, their guests, and word of both to whoever listens. */
export function createEventStore(ground: Ground, rooms: RoomStore) {
  const { db, clock, random, connections } = ground

  // Throws a 404 for an unknown id, so callers can use the result without a test.
  function get(eventId: string): RoomEvent {
    const event = db.get<RoomEvent>('SELECT * FROM roomEvents WHERE eventId = ?', eventId)
    if (!event) throw noSuchEvent()
    return event
  }

  const guestOf = (eventId: string, uid: string): Guest =>
    db.get<Guest>('SELECT * FROM eventGuests WHERE eventId = ? AND uid = ?', eventId, uid) ?? {
      eventId,
      uid,
      ...ABSENT,
      ...IN_THE_AUDIENCE,
    }

  // Yields stored rows only: somebody for whom nothing was ever changed is not among them.
  const guestsOf = (eventId: string) =>
    db.all<Guest>('SELECT * FROM eventGuests WHERE eventId = ? ORDER BY uid', eventId)

  const ofRoom = (roomId: string) =>
    db.all<RoomEvent>('SELECT * FROM roomEvents WHERE roomId = ? ORDER BY startAt', roomId)

  // Starting from `guestOf` makes the first change write a full row: setting `reminderSet` to 1
  // for a newcomer also stores a null registration and a microphone that is "off".
  function changeGuest(eventId: string, uid: string, changes: Partial<Guest>): void {
    db.put('eventGuests', { ...guestOf(eventId, uid), ...changes })
  }

  function tell(topic: string, notice: string, payload: object): void {
    for (const each of connections.hearing('/notifications', topic)) each.send(notice, payload)
  }

  const tellOfStage = (eventId: string) =>
    tell(eventTopic(eventId), 'room-event:stage', { eventId })

  // The record is stored before anybody is told, so a client that asks again on the notice finds
  // the new state. The room's topic gets the status even if another field changed.
  function change(eventId: string, changes: Partial<RoomEvent>): void {
    const event = { ...get(eventId), ...changes }
    db.put('roomEvents', event)
    const { roomId, status } = event
    tell(roomTopic(roomId), 'room-event:status', { roomId, eventId, status })
    tell(eventTopic(eventId), 'event:changed', { eventId })
    // Runs on each change to an event that is not live, not only at the moment it stops.
    if (status !== 'live') ground.roomKeepers.dismiss(mediaRoomOf(eventId))
  }

  /** What somebody finds who may know of the event. */
  function visit(eventId: string, uid: string) {
    const event = get(eventId)
    return { ...rooms.visit(event.roomId, uid), event, guest: guestOf(eventId, uid) }
  }

  /** As `visit`, for those who may take part. */
  function enter(eventId: string, uid: string) {
    // The refusals come in order: unknown event, whatever the room refuses, removal by a host,
    // missing registration. A role in the room replaces registration but does not lift a removal.
    // Somebody whose registration is still "paid" is turned away here until they have asked for
    // the seat again.
    const event = get(eventId)
    const { role, standing } = rooms.enter(event.roomId, uid)
    const guest = guestOf(eventId, uid)
    if (guest.isRemoved) throw refuse(403, 'REMOVED_FROM_EVENT', 'A host removed you')
    if (event.scope === 'public' && !role && guest.registration !== 'registered') {
      throw refuse(403, 'NOT_REGISTERED', 'Register for this event first')
    }
    return { event, guest, role, standing }
  }

  return {
    get,
    guestOf,
    guestsOf,
    ofRoom,
    change,
    changeGuest,
    tellOfStage,
    visit,
    enter,

    /** As `enter`, while the event runs. */
    enterLive(eventId: string, uid: string) {
      const entered = enter(eventId, uid)
      if (entered.event.status !== 'live') throw refuse(409, 'EVENT_NOT_LIVE', 'It is not live')
      return entered
    },

    // The given fields are spread last and win over the defaults, so leave a key out rather than
    // pass it as undefined. Nobody is told of the new event.
    create(given: NewEvent): RoomEvent {
      const event: RoomEvent = {
        eventId: random.id(),
        description: '',
        status: 'scheduled',
        startAt: clock.now(),
        durationMinutes: 60,
        mediaKind: 'voice',
        scope: 'room',
        priceToman: null,
        capacity: null,
        recording: 'none',
        recorded: 0,
        raiseHandEnabled: 1,
        commentsEnabled: 1,
        ...given,
      }
      db.put('roomEvents', { ...event })
      return event
    },

    /** A place on a stage comes with a role, and goes with it or with the membership. */
    reseat(roomId: string, uid: string, changes: Partial<Guest>): void {
      // Several events of a room can be live at once, and the change goes to each. Events that are
      // not live keep their guest rows untouched.
      for (const { eventId, status } of ofRoom(roomId)) {
        if (status !== 'live') continue
        changeGuest(eventId, uid, changes)
        tellOfStage(eventId)
      }
    },

    pushStart({ eventId, roomId, title }: RoomEvent): void {
      for (const { uid, reminderSet, registration } of guestsOf(eventId)) {
        // The room's setting overrules the event's: with `eventNotify` off, neither a reminder nor
        // a seat brings a push, and a ban stops it in any case.
        const { eventNotify, bannedAt } = rooms.standingOf(roomId, uid)
        const wantsIt = eventNotify && (reminderSet || registration === 'registered')
        if (!wantsIt || bannedAt !== null) continue
        // A stranger may ask for a reminder too, and would find the stage shut.
        const url = `/rooms/${roomId}/${rooms.isMember(roomId, uid) ? 'live' : 'events'}/${eventId}`
        const data = { type: 'room.event.started', url, apc: 'family' } as const
        sendPush(ground, uid, { title, body: 'رویداد شروع شد.', data })
      }
    },

    /** An event as its room shows it to one person. */
    describe(event: RoomEvent, uid: string) {
      const { eventId, roomId, title, description, status, durationMinutes, mediaKind } = event
      const guest = guestOf(eventId, uid)
      // Anybody with a role in the room is shown as a speaker, even if their guest row has
      // `isSpeaker` at 0.
      return {
        eventId,
        roomId,
        title,
        description,
        status,
        startAt: instant(event.startAt),
        durationMinutes,
        mediaKind,
        recorded: event.recorded === 1,
        raiseHandEnabled: event.raiseHandEnabled === 1,
        commentsEnabled: event.commentsEnabled === 1,
        isSpeaker: guest.isSpeaker === 1 || rooms.standingOf(roomId, uid).role !== null,
        handRaised: guest.handPlace !== null,
        stageInvited: guest.stageInvited === 1,
        reminderSet: guest.reminderSet === 1,
      }
    },
  }
}

export type EventStore = ReturnType<typeof createEventStore>
