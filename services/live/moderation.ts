import { forbidden } from '../chat/store.ts'
import { anyRecord, flag, listOf, optional, type Shape, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import type { Handler } from '../ground/sockets.ts'
import { type RoomSignal, roomSignal } from './room-signal.ts'
import { type Member, type Role, type Rooms, roleOf, tell, tellAll, tellHands } from './rooms.ts'

export const moderationSchema =
  'CREATE TABLE roomBlocks (roomId TEXT, uid TEXT, PRIMARY KEY (roomId, uid)) STRICT;'

const RANK: Record<Role, number> = { listener: 0, cohost: 1, host: 2 }

export const isBlockedFrom = ({ db }: Ground, roomId: string, uid: string): boolean =>
  db.get('SELECT 1 FROM roomBlocks WHERE roomId = ? AND uid = ?', roomId, uid) !== undefined

/** Raised hands, and what hosts and co-hosts do to a room and its people. */
export function createModeration({ db }: Ground, rooms: Rooms): Handler[] {
  const leadersOf = ({ room, uid }: Member) => rooms.describe(room.id, uid)
  const rankOf = (uid: string, asker: Member) => RANK[roleOf(uid, leadersOf(asker))]

  function demand(role: Role, asker: Member): void {
    if (rankOf(asker.uid, asker) < RANK[role]) throw forbidden(`Only a ${role} may do this`)
  }

  /** Co-hosts look after listeners and each other, never after a host. */
  function demandPowerOver(uid: string, asker: Member): void {
    demand(rankOf(uid, asker) === RANK.host ? 'host' : 'cohost', asker)
  }

  const action = <S extends Shape>(
    event: string,
    fields: S,
    act: (asker: Member, signal: RoomSignal<S>) => void,
  ) =>
    roomSignal(event, fields, (signal) => {
      const asker = rooms.memberAt(signal.roomId, signal.connection)
      if (!asker) throw forbidden('You are not in this room')
      act(asker, signal)
    })

  function sendAway(userId: string, asker: Member, event: string): void {
    const member = asker.room.members.get(userId)
    if (!member) return
    tell(member, event, { userId })
    rooms.remove(member, 'left', event)
  }

  function appoint(userId: string, role: Role, asker: Member): void {
    demand('host', asker)
    if (!asker.room.members.has(userId)) throw forbidden('They are not in this room')
    const leaders = leadersOf(asker)
    const others = (uids: string[]) => uids.filter((uid) => uid !== userId)
    asker.room.decided.host = others(leaders.host).concat(role === 'host' ? userId : [])
    asker.room.decided.coHost = others(leaders.coHost).concat(role === 'cohost' ? userId : [])
  }

  const ofPerson = { userId: text() }

  return [
    action('room:raise-hand', {}, (asker) => {
      const { room, uid } = asker
      if (room.decided.allowRaisedHands === false) demand('cohost', asker)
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
      db.put('roomBlocks', { roomId, uid: userId })
      sendAway(userId, asker, 'room:participant-blocked')
    }),

    action('chat:unblock-user', ofPerson, (asker, { roomId, body: { userId } }) => {
      demand('cohost', asker)
      db.run('DELETE FROM roomBlocks WHERE roomId = ? AND uid = ?', roomId, userId)
      tellAll(asker.room, 'chat:user-unblocked', { userId })
    }),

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
        meta: optional(anyRecord),
      },
      (asker, { body }) => {
        demand(body.host || body.coHost ? 'host' : 'cohost', asker)
        const { decided } = asker.room
        decided.host = body.host ?? decided.host
        decided.coHost = body.coHost ?? decided.coHost
        decided.allowRaisedHands = body.allowRaisedHands ?? decided.allowRaisedHands
        tellAll(asker.room, 'chat:room-updated', body)
      },
    ),

    action('room:terminate', {}, (asker) => {
      demand('host', asker)
      tellAll(asker.room, 'room:terminated')
      rooms.empty(asker.room)
    }),
  ]
}
