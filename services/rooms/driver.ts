import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { REACTIONS } from './event-routes.ts'
import type { NewEvent } from './events.ts'
import { MONTH_MS } from './membership.ts'
import type { Parts } from './parts.ts'
import type { Reason } from './reports.ts'
import { CROWD_COMMENTS, crowdName } from './seed/crowd.ts'
import { FOR_GOOD } from './stage.ts'
import type { Role } from './store.ts'

/** What other people do in rooms and at events while a test looks on. A refusal is thrown. */
export function createRoomsDriver(ground: Ground, parts: Parts, { person }: DriverTools) {
  const { rooms, events, stage, comments, appeals, publicEvents } = parts
  const { clock, accounts } = ground
  const uidOf = (phone: string) => person(phone).uid
  let crowdSize = 0

  /** Lets the action name its target by phone number. */
  const onPhone =
    <Rest extends unknown[]>(action: (uid: string, ...rest: Rest) => void) =>
    (phone: string, ...rest: Rest) =>
      action(uidOf(phone), ...rest)

  /** New members, who cannot sign in and whom no search for people finds. */
  const crowd = (roomId: string, count: number) =>
    Array.from({ length: count }, () => {
      const { uid } = accounts.create({ phone: '', personas: [], ...crowdName(crowdSize++) })
      rooms.admit(roomId, uid)
      return uid
    })

  function guests(eventId: string, count: number): string[] {
    const { roomId, scope } = events.get(eventId)
    const uids = crowd(roomId, count)
    if (scope === 'public') for (const uid of uids) publicEvents.seat(eventId, uid)
    return uids
  }

  return {
    createEvent: (given: NewEvent) => events.create(given).eventId,
    change: rooms.change,
    changeEvent: events.change,
    event: events.get,
    crowd,

    /** Makes somebody a member without asking or paying. */
    add(phone: string, roomId: string, role?: Role): void {
      rooms.admit(roomId, uidOf(phone), role)
      if (role || !rooms.find(roomId)?.priceToman) return
      rooms.changeStanding(roomId, uidOf(phone), { paidUntil: clock.now() + MONTH_MS })
    },

    register: (phone: string, eventId: string) => publicEvents.seat(eventId, uidOf(phone)),

    invite: (phone: string, roomId: string) =>
      rooms.changeStanding(roomId, uidOf(phone), { invited: 1 }),

    /** A member's paid month has just ended, and the days of grace begin. */
    endPaidMonth: (phone: string, roomId: string) =>
      rooms.changeStanding(roomId, uidOf(phone), { paidUntil: clock.now() }),

    /** What is true of somebody in a room. */
    standing: (phone: string, roomId: string) => ({
      ...rooms.standingOf(roomId, uidOf(phone)),
      isMember: rooms.isMember(roomId, uidOf(phone)),
    }),

    /** What is true of somebody at an event. */
    guest: (phone: string, eventId: string) => events.guestOf(eventId, uidOf(phone)),

    report: (by: string, about: string, roomId: string, reasonId: Reason, note?: string) =>
      parts.reports.file({
        roomId,
        reporterUid: uidOf(by),
        reportedUid: uidOf(about),
        reasonId,
        note,
      }),

    decideAppeal(phone: string, outcome: 'uphold' | 'reject', note?: string): void {
      const appeal = appeals.waiting().find(({ uid }) => uid === uidOf(phone))
      if (!appeal) throw new Error(`${phone} has no appeal that waits`)
      appeals.decide(appeal, outcome, note)
    },

    /** One of a room's team at their console. */
    staff(phone: string, roomId: string) {
      const staff = parts.staffOf(roomId, uidOf(phone))
      return {
        ...staff,
        controls: () => parts.staffOf(roomId, uidOf(phone)).controls(),
        warn: onPhone(staff.warn),
        pause: onPhone(staff.pause),
        liftPause: onPhone(staff.liftPause),
        remove: onPhone(staff.remove),
        ban: onPhone(staff.ban),
        unban: onPhone(staff.unban),
        appoint: onPhone(staff.appoint),
        takeRole: onPhone(staff.takeRole),
      }
    },

    /** A member at an event, without a browser. Once they attend, they stay until they leave. */
    at(phone: string, eventId: string) {
      const me = stage.actorAt(eventId, uidOf(phone))
      return {
        ...me,
        ...comments.actorAt(eventId, uidOf(phone)),
        attend: () => me.attend(FOR_GOOD),
        start(): void {
          me.start()
          me.attend(FOR_GOOD)
        },
        invite: onPhone(me.invite),
        dismissHand: onPhone(me.dismissHand),
        mute: onPhone(me.mute),
        toAudience: onPhone(me.toAudience),
        remove: onPhone(me.remove),
        grantShare: onPhone(me.grantShare),
        revokeShare: onPhone(me.revokeShare),
      }
    },

    /** Others take every seat, also those that are held for somebody at the bank. */
    fillSeats(eventId: string): void {
      const taken = publicEvents.seatsOf(eventId).filter(({ registration }) => registration)
      guests(eventId, (events.get(eventId).capacity ?? 0) - taken.length)
    },

    /** So many more people listen, the first of them with a raised hand. */
    fillAudience(eventId: string, count: number, { hands = 0 } = {}): void {
      for (const [index, uid] of guests(eventId, count).entries()) {
        const handPlace = index < hands ? crowdSize + index : null
        events.changeGuest(eventId, uid, { presentUntil: FOR_GOOD, handPlace })
      }
      events.tellOfStage(eventId)
    },

    /** Comments of the room's members, a second apart and the last one now. */
    fillComments(eventId: string, count: number): void {
      const writers = rooms.chat.membersOf(events.get(eventId).roomId)
      for (let index = 0; index < count; index++) {
        comments.add({
          eventId,
          userId: writers[index % writers.length]?.uid ?? '',
          text: `${CROWD_COMMENTS[index % CROWD_COMMENTS.length]} (${index + 1})`,
          createdAt: clock.now() - (count - 1 - index) * 1000,
        })
      }
    },

    /** The audience reacts until the returned function is called. */
    streamReactions(eventId: string, perSecond: number): () => void {
      let isOver = false
      const send = (count: number) => {
        if (isOver) return
        comments.spread(eventId, REACTIONS[count % REACTIONS.length] ?? '')
        ground.after(1000 / perSecond, () => send(count + 1))
      }
      send(0)
      return () => {
        isOver = true
      }
    },
  }
}
