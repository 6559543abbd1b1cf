/*
 * Runs the stage of a live event: who is present, who speaks, whose hand is up, who shares and
 * whose microphone is open. This state lies in the guest rows of the event store, while a role in
 * the room's team counts as a place on the stage by itself. `actorAt` gives one person's actions,
 * which read the state afresh, check the right and write the change. `keeper` answers for the
 * event's media room from the same rows, so a mute by staff also bars the audio there.
 */
import type { Ground } from '../ground/ground.ts'
import type { RoomKeeper } from '../ground/room-keepers.ts'
import { type EventStore, type Guest, IN_THE_AUDIENCE } from './events.ts'
import { leads, mediaRoomOf, needsHigherRank, outranks, type RoomStore, refuse } from './store.ts'

/** Three missed heartbeats. */
const PRESENT_MS = 90_000

/** Who has no browser sends no heartbeat, and stays until they leave. */
export const FOR_GOOD = Number.MAX_SAFE_INTEGER

const notOnStage = () => refuse(409, 'NOT_ON_STAGE', 'This is only for people on the stage')

/** Who is where in a live event, and what guests and staff do about it. */
export function createStage({ clock, roomKeepers }: Ground, rooms: RoomStore, events: EventStore) {
  // The moment itself no longer counts, and a `presentUntil` of 0 means away.
  const isPresent = (guest: Guest) => guest.presentUntil > clock.now()

  // For changes that the roster shows. The row is written first, so whoever reads the roster on
  // being told finds the new state. What the roster does not show, such as a reminder, goes to
  // `changeGuest` alone.
  function move(eventId: string, uid: string, changes: Partial<Guest>): void {
    events.changeGuest(eventId, uid, changes)
    events.tellOfStage(eventId)
  }

  function rosterFor(eventId: string, uid: string) {
    const { event, guest: me, role: myRole } = events.enter(eventId, uid)
    const { roomId } = event
    // Outside of the live time the stage and the hands are empty, but `myState` below is still
    // filled in.
    const guests = event.status === 'live' ? events.guestsOf(eventId) : []
    const present = guests
      .filter((guest) => isPresent(guest) && rooms.isMember(roomId, guest.uid))
      .map((guest) => ({ ...guest, role: rooms.standingOf(roomId, guest.uid).role }))
    const named = (guest: Guest) => ({ userId: guest.uid, displayName: rooms.nameOf(guest.uid) })
    // Higher ranks come first and speakers without a role last. With a moderator as `a` and a host
    // as `b` the sum is 1 - 0, which puts the host in front; equals give 0 and keep their order,
    // as the sort is stable.
    const stage = present
      .filter(({ role, isSpeaker }) => role || isSpeaker)
      .sort((a, b) => Number(outranks(b.role, a.role)) - Number(outranks(a.role, b.role)))
      .map((guest) => ({
        ...named(guest),
        role: guest.role ?? 'speaker',
        muted: guest.microphone !== 'on',
        sharing: guest.sharing === 1,
      }))
    // A hand may be raised from the room's page, by somebody who does not attend yet.
    const raisedHands = guests
      .filter((guest) => guest.handPlace !== null && rooms.isMember(roomId, guest.uid))
      .sort((a, b) => Number(a.handPlace) - Number(b.handPlace))
      .map((guest, index) => ({ ...named(guest), position: index + 1 }))
    // With 12 present and 3 of them on the stage, the audience is 9. Only the team gets the hands,
    // whose positions close the gaps in `handPlace`: places 2, 5 and 9 are shown as 1, 2 and 3.
    return {
      stage,
      audienceCount: present.length - stage.length,
      myState: {
        onStage: myRole !== null || me.isSpeaker === 1,
        handRaised: me.handPlace !== null,
        stageInvited: me.stageInvited === 1,
        canShare: leads(myRole) || me.mayShare === 1,
        sharing: me.sharing === 1,
        muted: me.microphone !== 'on',
      },
      ...(myRole && { raisedHands, raisedHandCount: raisedHands.length }),
    }
  }

  /** What one person can do at one event; each action checks their right when it is done. */
  function actorAt(eventId: string, uid: string) {
    const live = () => events.enterLive(eventId, uid)

    // Uses `enter` and not `enterLive`, because `start` needs a leader at an event that is not
    // live yet. Moderators are refused, since `leads` leaves them out.
    function asLeader() {
      const { event, role } = events.enter(eventId, uid)
      if (!leads(role)) throw needsHigherRank()
      return event
    }

    function asSpeaker() {
      const entered = live()
      if (!entered.role && !entered.guest.isSpeaker) throw notOnStage()
      return entered
    }

    /** Staff act on guests only: the team's place on the stage comes with its roles. */
    function direct(target: string, action: string, change: (guest: Guest) => Partial<Guest>) {
      // The order matters: first the caller's place in the team, then the target's, then whether
      // the target is there at all. `change` runs before `move`, so it can still refuse by
      // throwing, and then nothing is written or audited. A target with any role is refused, even
      // when the caller is the host.
      const { event, role } = live()
      if (!role) throw refuse(403, 'NOT_ROOM_STAFF', 'Only the team of the room does this')
      if (rooms.standingOf(event.roomId, target).role) throw needsHigherRank()
      const guest = events.guestOf(eventId, target)
      if (!rooms.isMember(event.roomId, target) || guest.isRemoved) {
        throw refuse(404, 'NOT_IN_EVENT', 'They are not in this event')
      }
      move(eventId, target, change(guest))
      rooms.audit(event.roomId, uid, `room.event.${action}`, { targetUid: target })
    }

    // Wraps a change for `direct` so that it is refused unless the target speaks.
    const ofSpeaker = (changes: (guest: Guest) => Partial<Guest>) => (guest: Guest) => {
      if (!guest.isSpeaker) throw notOnStage()
      return changes(guest)
    }

    function attend(until = clock.now() + PRESENT_MS): void {
      // Read before the change, so that `isPresent` below judges the old row: only an arrival is
      // told to others, not each heartbeat. A heartbeat at 0 ms lasts until 90 000; one at 30 000
      // moves that to 120 000 in silence.
      const { guest } = live()
      events.changeGuest(eventId, uid, { presentUntil: until })
      if (!isPresent(guest)) events.tellOfStage(eventId)
    }

    return {
      roster: () => rosterFor(eventId, uid),
      attend,

      leave(): void {
        events.visit(eventId, uid)
        move(eventId, uid, { ...IN_THE_AUDIENCE, presentUntil: 0 })
      },

      remind(enabled: boolean): void {
        events.visit(eventId, uid)
        events.changeGuest(eventId, uid, { reminderSet: Number(enabled) })
      },

      raiseHand(): void {
        const { event, guest, role } = live()
        if (!event.raiseHandEnabled) throw refuse(409, 'HANDS_OFF', 'No hands are raised here')
        if (role || guest.isSpeaker) throw refuse(409, 'ON_STAGE', 'You are on the stage already')
        // A new hand goes behind the last one: with places 2 and 5 taken it gets 6, and with none
        // it gets 1. Raising a hand that is up already keeps its place.
        const last = Math.max(0, ...events.guestsOf(eventId).map((each) => each.handPlace ?? 0))
        move(eventId, uid, { handPlace: guest.handPlace ?? last + 1 })
      },

      lowerHand(): void {
        live()
        move(eventId, uid, { handPlace: null })
      },

      accept(): void {
        const { event, guest } = live()
        // Accepting twice is no error, and leaves no second line in the audit.
        if (guest.isSpeaker) return
        if (!guest.stageInvited) throw refuse(409, 'NOT_INVITED', 'You are not invited to speak')
        // `isSpeaker` must come after the spread, so that it wins over whatever the audience state
        // says of it.
        move(eventId, uid, { ...IN_THE_AUDIENCE, isSpeaker: 1 })
        rooms.audit(event.roomId, uid, 'room.event.stage.promote', { targetUid: uid })
      },

      decline(): void {
        live()
        move(eventId, uid, { stageInvited: 0 })
      },

      /** A speaker's word about their own microphone. Only they can lift a mute by staff. */
      setMuted(muted: boolean): void {
        const { microphone } = asSpeaker().guest
        // Both 'off' and 'silenced' count as muted here. Muting oneself while 'silenced' therefore
        // changes nothing and leaves the mute by staff in force, while unmuting from either state
        // gives 'on'.
        if (muted !== (microphone !== 'on'))
          move(eventId, uid, { microphone: muted ? 'off' : 'on' })
      },

      start(): void {
        const event = asLeader()
        // Starting a live event again does nothing, so its guests get no second push.
        if (event.status === 'live') return
        if (event.status !== 'scheduled') throw refuse(409, 'EVENT_OVER', 'This event is over')
        events.change(eventId, { status: 'live', recording: event.recorded ? 'recording' : 'none' })
        rooms.audit(event.roomId, uid, 'room.event.start')
        // Comes after the change of status, so that who follows the push at once finds the event
        // live.
        events.pushStart(event)
      },

      end(): void {
        if (asLeader().status === 'ended') return
        const { roomId, recorded } = live().event
        // Everybody is seated through `changeGuest` and not `move`, which would tell of the stage
        // once for each guest.
        for (const guest of events.guestsOf(eventId)) {
          events.changeGuest(eventId, guest.uid, { ...IN_THE_AUDIENCE, presentUntil: 0 })
        }
        events.change(eventId, { status: 'ended', recording: recorded ? 'processing' : 'none' })
        rooms.audit(roomId, uid, 'room.event.end')
      },

      // Somebody who speaks already gets no invitation, but their hand is lowered all the same.
      invite: (target: string) =>
        direct(target, 'stage.invite', ({ isSpeaker }) => ({
          stageInvited: isSpeaker ? 0 : 1,
          handPlace: null,
        })),

      dismissHand: (target: string) => direct(target, 'stage.dismiss', () => ({ handPlace: null })),

      // Only an open microphone becomes 'silenced'. One that is 'off' stays so, and its owner can
      // open it without being barred by `maySend`.
      mute: (target: string) =>
        direct(
          target,
          'stage.mute',
          ofSpeaker(({ microphone }) => (microphone === 'on' ? { microphone: 'silenced' } : {})),
        ),

      toAudience: (target: string) => direct(target, 'stage.demote', () => IN_THE_AUDIENCE),

      remove(target: string): void {
        direct(target, 'stage.remove', () => ({
          ...IN_THE_AUDIENCE,
          presentUntil: 0,
          isRemoved: 1,
        }))
        // Comes last, so that a refusal by `direct` leaves the target's media connection alone.
        roomKeepers.dismiss(mediaRoomOf(eventId), target)
      },

      grantShare(target: string): void {
        // Needed besides `direct`, which lets moderators through as well.
        asLeader()
        direct(
          target,
          'share.grant',
          ofSpeaker(() => ({ mayShare: 1 })),
        )
      },

      revokeShare(target: string): void {
        asLeader()
        // Takes no `ofSpeaker`, so it also works on a guest who has left the stage, and it ends a
        // share that is running.
        direct(target, 'share.revoke', () => ({ mayShare: 0, sharing: 0 }))
      },

      startShare(): void {
        const { event, guest, role } = asSpeaker()
        if (!leads(role) && !guest.mayShare) throw refuse(403, 'SHARE_NOT_ALLOWED', 'Ask a host')
        // One person shares at a time. A flag left by somebody whose presence has run out does not
        // block: it is cleared below, but only after no present sharer was found.
        const others = events.guestsOf(eventId).filter((each) => each.sharing && each.uid !== uid)
        if (others.some(isPresent)) throw refuse(409, 'SHARE_IN_PROGRESS', 'Somebody else shares')
        for (const gone of others) events.changeGuest(eventId, gone.uid, { sharing: 0 })
        move(eventId, uid, { sharing: 1 })
        rooms.audit(event.roomId, uid, 'room.event.share.start')
      },

      stopShare(target = uid): void {
        // Anyone may stop their own share; stopping somebody else's takes a leader.
        const { roomId } = target === uid ? events.enter(eventId, uid).event : asLeader()
        if (!events.guestOf(eventId, target).sharing) return
        move(eventId, target, { sharing: 0 })
        rooms.audit(roomId, uid, 'room.event.share.stop', { targetUid: target })
      },
    }
  }

  // Cuts off the prefix, which is `mediaRoomOf` of an empty id: 'evt:abc' gives 'abc'. Only right
  // for names that `keeps` accepts.
  const eventIdOf = (mediaRoom: string) => mediaRoom.slice(mediaRoomOf('').length)

  const keeper: RoomKeeper = {
    keeps: (mediaRoom) => mediaRoom.startsWith(mediaRoomOf('')),

    describe(mediaRoom, uid) {
      const { roomId, title } = events.enter(eventIdOf(mediaRoom), uid).event
      const uids = rooms.chat.membersOf(roomId).map((member) => member.uid)
      const withRole = (role: string) =>
        uids.filter((each) => rooms.standingOf(roomId, each).role === role)
      const [host, coHost] = [withRole('host'), withRole('cohost')]
      return { type: 'room_event', title, host, coHost, memberCount: uids.length }
    },

    // Lets in whoever `enterLive` does not refuse by throwing; its result is not needed.
    admit: (mediaRoom, uid) => void events.enterLive(eventIdOf(mediaRoom), uid),

    maySend(mediaRoom, uid, kind) {
      const { guest, role } = events.enterLive(eventIdOf(mediaRoom), uid)
      // A mute by staff bars audio only, so a silenced speaker can still send other kinds. 'off'
      // does not bar.
      const isSilenced = kind === 'audio' && guest.microphone === 'silenced'
      return (role !== null || guest.isSpeaker === 1) && !isSilenced
    },

    // Clients open the microphone before they say so: who comes back must not find it barred, also
    // when staff muted them while they were away.
    onJoined(mediaRoom, uid) {
      const eventId = eventIdOf(mediaRoom)
      const { microphone } = events.guestOf(eventId, uid)
      // Both values show as muted in the roster, so nobody needs to be told.
      if (microphone === 'silenced') events.changeGuest(eventId, uid, { microphone: 'off' })
    },

    onLeft(mediaRoom, uid, how) {
      const eventId = eventIdOf(mediaRoom)
      const { sharing, microphone } = events.guestOf(eventId, uid)
      // A share ends however its owner went, unlike the microphone below.
      if (sharing) move(eventId, uid, { sharing: 0 })
      // Who has only lost the line comes back speaking, and would take this for a mute by staff.
      if (microphone === 'on' && how === 'left') move(eventId, uid, { microphone: 'off' })
    },
  }

  return { actorAt, keeper }
}

export type Stage = ReturnType<typeof createStage>
