import { type Fields, fieldsOf, listOf, oneOf, textOf, textsOf } from '#lib/readers.ts'
import type { ConferenceParticipant } from '../conference.ts'
import { liveTexts } from '../texts.ts'
import { gatherArrivals } from './arrivals.ts'
import type { Names } from './names.ts'
import type { Room } from './room.ts'

/** Within this time, two events can tell of one arrival or departure. */
const REPEAT_MS = 3000
/** Toasts about arrivals and departures share this id: in a crowd, each takes the place of the last. */
const COMING_AND_GOING = 'room-people'
const RAISED_HAND = 'room-hand'
/** Nobody reads more of those toasts within `MENTIONS_MS`. */
const MOST_MENTIONS = 4
const MENTIONS_MS = 10_000

/** Who is in the room. Returns how to list those who have only just arrived. */
export function followParticipants(
  room: Room,
  names: Names,
  cleanupUserMedia: (userId: string) => void,
): () => void {
  const { store, selfId, session, present, say } = room
  const state = store.getState
  const lastMoves = new Map<string, { move: 'joined' | 'left'; at: number }>()
  let mentionedAt: number[] = []
  const listed = (userId: string) => state().participants.find((it) => it.userId === userId)

  function roleOf(userId: string, reported?: unknown): ConferenceParticipant['role'] {
    if (state().hostUserIds.includes(userId)) return 'host'
    if (state().coHostUserIds.includes(userId)) return 'cohost'
    return oneOf(['host', 'cohost'], reported) ?? 'listener'
  }

  function mention(userId: string, move: 'joined' | 'left'): void {
    const last = lastMoves.get(userId)
    const at = room.wire.clock.now()
    if (last?.move === move && at - last.at < REPEAT_MS) return
    lastMoves.set(userId, { move, at })
    mentionedAt = mentionedAt.filter((then) => at - then < MENTIONS_MS)
    if (room.inCallContext() || mentionedAt.length >= MOST_MENTIONS) return
    mentionedAt.push(at)
    names.withName(userId, (name) =>
      say('info', liveTexts()(`live.room.${move}`, { name }), COMING_AND_GOING),
    )
  }

  function remove(userId: string): void {
    present.delete(userId)
    room.saidMuted.delete(userId)
    cleanupUserMedia(userId)
    state().removeRaisedHand(userId)
    state().removeParticipant(userId)
  }

  function depart(userId: string): void {
    if (userId === selfId) return
    mention(userId, 'left')
    remove(userId)
  }

  function sendAway(text: 'youRemoved' | 'youBlocked'): void {
    say('error', liveTexts()(`live.room.${text}`))
    session.closed('selfBlocked')
  }

  function asParticipant(entry: Fields): ConferenceParticipant | null {
    const userId = textOf(entry.userId)
    if (!userId) return null
    if (!entry.name || !entry.avatarUrl) void names.lookUp(userId)
    const known = names.known(userId)
    const role = roleOf(userId, entry.role)
    if (typeof entry.isMuted === 'boolean') room.saidMuted.set(userId, entry.isMuted)
    const isHeard = !!state().remoteStreams.get(userId)?.getAudioTracks().length
    return {
      ...listed(userId),
      id: userId,
      userId,
      name: textOf(entry.name) || known.name,
      avatar: textOf(entry.avatarUrl) || known.avatar,
      role,
      isMuted: room.saidMuted.get(userId) ?? (role === 'listener' && !isHeard),
    }
  }

  room.on('room:participants', ({ participants }) => {
    // An answer without a list, taken for an empty room, would silence everybody for good.
    if (!Array.isArray(participants)) return
    const here = listOf(participants, (entry) => asParticipant(fieldsOf(entry)))
    const ids = new Set(here.map(({ userId }) => userId))
    // They left while the connection was gone.
    for (const userId of [...present]) if (!ids.has(userId) && userId !== selfId) remove(userId)
    for (const userId of ids) present.add(userId)
    // A screen may list people who are not here, such as the members of a group.
    const seeded = state().participants.filter(({ userId }) => !ids.has(userId))
    state().setParticipants([...here, ...seeded])
    session.listed()
  })

  const arrivals = gatherArrivals(room, (userIds) => {
    const everybody = new Map(state().participants.map((person) => [person.userId, person]))
    for (const userId of userIds) {
      const before = everybody.get(userId) ?? { id: userId, userId, isMuted: false }
      everybody.set(userId, { ...before, ...names.known(userId), role: roleOf(userId) })
    }
    state().setParticipants([...everybody.values()])
  })

  room.onUser('room:participant-joined', (userId) => {
    if (userId === selfId) return
    session.joined()
    present.add(userId)
    arrivals.add(userId)
    void names.lookUp(userId)
    mention(userId, 'joined')
  })
  room.onUser('room:participant-left', depart)
  room.onUser('chat:user-left', (userId) => {
    if (listed(userId)) depart(userId)
  })

  room.onUser('room:participant-removed', (userId) => {
    if (userId === selfId) return sendAway('youRemoved')
    say('info', liveTexts()('live.room.removed', { name: names.shown(userId) }))
    remove(userId)
  })
  room.onUser('room:participant-blocked', (userId) => {
    if (userId === selfId) return sendAway('youBlocked')
    // They are gone, and stay listed only so that the block can be lifted, also after a rejoin.
    present.delete(userId)
    state().updateParticipant(userId, { isBlocked: true })
    say('info', liveTexts()('live.room.blocked', { name: names.shown(userId) }))
  })
  room.onUser('chat:user-unblocked', (userId) => {
    if (listed(userId)?.isBlocked && !present.has(userId)) remove(userId)
    else state().updateParticipant(userId, { isBlocked: false })
    say('info', liveTexts()('live.room.unblocked'))
  })

  room.onUser('room:participant-muted', (userId, payload) => {
    const isMuted = payload.muted
    if (typeof isMuted !== 'boolean') return
    room.saidMuted.set(userId, isMuted)
    if (userId !== selfId) return state().updateParticipant(userId, { isMuted })
    session.mutedByHost(isMuted, () => {
      if (isMuted) say('warning', liveTexts()('live.room.youMuted'))
      // Whoever had muted themselves as well is still muted.
      else if (!state().isMuted) say('info', liveTexts()('live.room.youUnmuted'))
    })
  })

  return arrivals.flush
}

export function followHands(room: Room, names: Names): void {
  const state = room.store.getState

  room.onUser('room:hand-raised', (userId) => {
    state().addOrUpdateParticipant(userId, { isHandRaised: true })
    state().addRaisedHand(userId)
    if (userId === room.selfId) return
    names.withName(userId, (name) =>
      room.say('info', liveTexts()('live.room.handRaised', { name }), RAISED_HAND),
    )
  })
  room.onUser('room:hand-lowered', (userId) => {
    state().updateParticipant(userId, { isHandRaised: false })
    state().removeRaisedHand(userId)
    if (userId === room.selfId) state().setHandRaised(false)
  })
  room.on('room:raised-hands-list', ({ userIds }) => {
    const raised = new Set(textsOf(userIds))
    state().setRaisedHandUserIds([...raised])
    state().updateParticipants(({ userId, isHandRaised = false }) =>
      isHandRaised === raised.has(userId) ? undefined : { isHandRaised: !isHandRaised },
    )
  })
}
