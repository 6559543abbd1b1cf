import type { Ground } from '../ground/ground.ts'
import { createEventStore, type RoomEvent } from './events.ts'
import { createStage, FOR_GOOD } from './stage.ts'
import { createRoomStore } from './store.ts'

interface NewSession extends Partial<Pick<RoomEvent, 'startAt' | 'durationMinutes' | 'mediaKind'>> {
  title: string
  hostUid: string
  guestUids: string[]
}

/** Makes a room that no list names, with one scheduled event, for another service's meeting. */
export function createHostedSession(ground: Ground, { hostUid, guestUids, ...given }: NewSession) {
  const rooms = createRoomStore(ground)
  const { roomId } = rooms.create({ title: given.title, visibility: 'event', isHidden: 1 }, hostUid)
  for (const uid of guestUids) rooms.admit(roomId, uid)
  const { eventId } = createEventStore(ground, rooms).create({ roomId, ...given })
  return { roomId, eventId }
}

/** Plays the host of an event, without a browser. Guests are named by their user ids. */
export function hostOfSession(ground: Ground, eventId: string) {
  const rooms = createRoomStore(ground)
  const events = createEventStore(ground, rooms)
  const { roomId } = events.get(eventId)
  const hostUid = rooms.chat
    .membersOf(roomId)
    .find(({ uid }) => rooms.standingOf(roomId, uid).role === 'host')?.uid
  if (!hostUid) throw new Error(`The room of ${eventId} has no host`)
  const host = createStage(ground, rooms, events).actorAt(eventId, hostUid)

  return {
    ...host,
    status: () => events.get(eventId).status,
    /** Lets one more person in. */
    admit: (uid: string) => rooms.admit(roomId, uid),
    /** The event goes live with the host on its stage. */
    start(): void {
      host.start()
      host.attend(FOR_GOOD)
      host.setMuted(false)
    },
    cancel: () => events.change(eventId, { status: 'cancelled' }),
  }
}
