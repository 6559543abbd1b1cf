/*
 * Lets hosts and co-hosts act on a room, and lets people raise their hands. Each handler finds the
 * asker through the connection that joined, compares ranks, changes the room or the block table,
 * and then tells the members. Ranks come from rooms.describe, where decisions made in the room
 * override the keeper's facts, so an appointment counts from the next event on. Checks throw, and
 * therefore stand before any change.
 */
import { forbidden } from '../chat/store.ts'
import {
  flag,
  listOf,
  moment,
  nullable,
  optional,
  record,
  type Shape,
  text,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import type { Decision } from '../ground/room-keepers.ts'
import type { Handler } from '../ground/sockets.ts'
import { type RoomSignal, roomSignal } from './room-signal.ts'
import { type Member, type Role, type Rooms, roleOf, tell, tellAll, tellHands } from './rooms.ts'

/**
 * Blocks live in the database and not on the room, so they still hold after the last member has
 * left and the room is gone.
 */
export const moderationSchema =
  'CREATE TABLE roomBlocks (roomId TEXT, uid TEXT, PRIMARY KEY (roomId, uid)) STRICT;'

/**
 * With the s flag the dot matches line breaks too, so the pattern fits text of several lines and
 * the empty string.
 */
const words = text(/^.*$/s)
const meta = record({
  cover_url: optional(words),
  summary: optional(words),
  links: optional(listOf(text(), 100)),
  published_at: optional(nullable(moment)),
  data: optional(record({ name: text(), avatar: optional(text()) })),
})

const RANK: Record<Role, number> = { listener: 0, cohost: 1, host: 2 }

export const isBlockedFrom = ({ db }: Ground, roomId: string, uid: string): boolean =>
  db.get('SELECT 1 FROM roomBlocks WHERE roomId = ? AND uid = ?', roomId, uid) !== undefined

/** Raised hands, and what hosts and co-hosts do to a room and its people. */
export function createModeration({ db, roomKeepers }: Ground, rooms: Rooms): Handler[] {
  const leadersOf = ({ room, uid }: Member) => rooms.describe(room.id, uid)
  const rankOf = (uid: string, asker: Member) => RANK[roleOf(uid, leadersOf(asker))]

  function demand(role: Role, asker: Member): void {
    if (rankOf(asker.uid, asker) < RANK[role]) throw forbidden(`Only a ${role} may do this`)
  }

  /** Co-hosts look after listeners and each other, never after a host. */
  function demandPowerOver(uid: string, asker: Member): void {
    // A uid in neither list ranks as a listener, so a co-host may also act on somebody who is not
    // in the room.
    demand(rankOf(uid, asker) === RANK.host ? 'host' : 'cohost', asker)
  }

  const action = <S extends Shape>(
    event: string,
    fields: S,
    act: (asker: Member, signal: RoomSignal<S>) => void,
  ) =>
    roomSignal(event, fields, (signal) => {
      // A second socket of the same person is refused until it has joined itself.
      const asker = rooms.memberAt(signal.roomId, signal.connection)
      if (!asker) throw forbidden('You are not in this room')
      act(asker, signal)
    })

  function sendAway(userId: string, asker: Member, event: string): void {
    const member = asker.room.members.get(userId)
    if (!member) return
    // Must come before the removal, which tells only those who remain.
    tell(member, event, { userId })
    rooms.remove(member, 'left', event)
  }

  function decide({ room }: Member, decision: Decision): void {
    const { decided } = room
    // Only what is absent keeps its earlier value. An empty list replaces the old one, and false
    // is kept as a decision.
    decided.host = decision.host ?? decided.host
    decided.coHost = decision.coHost ?? decided.coHost
    decided.allowRaisedHands = decision.allowRaisedHands ?? decided.allowRaisedHands
    // The keeper gets this decision alone, not the merged state.
    room.keeper.onDecided?.(room.id, decision)
  }

  function unblock(userId: string, asker: Member): void {
    demand('cohost', asker)
    db.run('DELETE FROM roomBlocks WHERE roomId = ? AND uid = ?', asker.room.id, userId)
    tellAll(asker.room, 'chat:user-unblocked', { userId })
  }

  // Here the asker is known by uid and not by socket, but must be in the room and pass the same
  // rank check.
  roomKeepers.onUnblock((roomId, askerUid, uid) => {
    const asker = rooms.find(roomId)?.members.get(askerUid)
    if (!asker) throw forbidden('You are not in this room')
    unblock(uid, asker)
  })

  function appoint(userId: string, role: Role, asker: Member): void {
    demand(role, asker)
    // Without this a co-host could demote a host by appointing them co-host.
    demandPowerOver(userId, asker)
    if (!asker.room.members.has(userId)) throw forbidden('They are not in this room')
    const leaders = leadersOf(asker)
    // Taken out of both lists first, so nobody holds two roles. With host [A] and coHost [B],
    // promoting B gives host [A, B] and coHost [].
    const others = (uids: string[]) => uids.filter((uid) => uid !== userId)
    decide(asker, {
      host: others(leaders.host).concat(role === 'host' ? userId : []),
      coHost: others(leaders.coHost).concat(role === 'cohost' ? userId : []),
    })
  }

  const ofPerson = { userId: text() }

  return [
    action('room:raise-hand', {}, (asker) => {
      const { room, uid } = asker
      const { allowRaisedHands = leadersOf(asker).allowRaisedHands } = room.decided
      // Only an explicit false closes the floor, and co-hosts and hosts may raise a hand even
      // then.
      if (allowRaisedHands === false) demand('cohost', asker)
      room.raisedHands.add(uid)
      tellAll(room, 'room:hand-raised', { userId: uid })
      tellHands(room)
    }),

    action('room:lower-hand', { userId: optional(text()) }, (asker, { body }) => {
      const { userId = asker.uid } = body
      if (userId !== asker.uid) demand('cohost', asker)
      asker.room.raisedHands.delete(userId)
      tellAll(asker.room, 'room:hand-lowered', { userId })
      tellHands(asker.room)
    }),

    // The sound is still forwarded: a client that goes on sending must be heard by its test.
    action('room:mute', { ...ofPerson, mute: flag }, (asker, { body: { userId, mute }, reply }) => {
      demandPowerOver(userId, asker)
      if (mute) asker.room.muted.add(userId)
      else asker.room.muted.delete(userId)
      tellAll(asker.room, 'room:participant-muted', { userId, muted: mute })
      reply('room:muted', { userId, muted: mute })
    }),

    action('room:remove-participant', ofPerson, (asker, { body: { userId } }) => {
      demandPowerOver(userId, asker)
      sendAway(userId, asker, 'room:participant-removed')
    }),

    action('room:block-participant', ofPerson, (asker, { roomId, body: { userId } }) => {
      demandPowerOver(userId, asker)
      // Written even when the person is not in the room, where sendAway does nothing.
      db.put('roomBlocks', { roomId, uid: userId })
      sendAway(userId, asker, 'room:participant-blocked')
    }),

    action('chat:unblock-user', ofPerson, (asker, { body }) => unblock(body.userId, asker)),

    action('room:add-cohost', ofPerson, (asker, { body: { userId } }) => {
      appoint(userId, 'cohost', asker)
      tellAll(asker.room, 'room:cohost-added', { userId })
    }),

    action('room:promote-to-host', ofPerson, (asker, { body: { userId } }) => {
      appoint(userId, 'host', asker)
      tellAll(asker.room, 'room:promoted-to-host', { userId })
    }),

    action(
      'chat:update-room',
      {
        host: optional(listOf(text(), 100)),
        coHost: optional(listOf(text(), 100)),
        allowRaisedHands: optional(flag),
        allowComments: optional(flag),
        membersOnly: optional(flag),
        meta: optional(meta),
      },
      (asker, { body }) => {
        // An empty list is truthy, so clearing the co-hosts also takes a host.
        demand(body.host || body.coHost ? 'host' : 'cohost', asker)
        // Only the two lists and allowRaisedHands are stored on the room. The other fields go to
        // the keeper and to the members.
        decide(asker, body)
        tellAll(asker.room, 'chat:room-updated', body)
      },
    ),

    action('room:terminate', {}, (asker) => {
      demand('host', asker)
      // Emptying the room drops every connection first, so this has to be sent before it.
      tellAll(asker.room, 'room:terminated')
      rooms.empty(asker.room)
    }),
  ]
}
