import { createChatStore, forbidden, refused } from '../chat/store.ts'
import { instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { sendPush } from '../notifications/push.ts'
import { isBlockBetween } from '../people/service.ts'

const RING_MS = 45_000
const ROOM_PREFIX = 'call:'

export type CallKind = 'audio' | 'video'

export interface Call {
  callId: string
  roomId: string
  conversationId: string
  isGroup: boolean
  kind: CallKind
  callerUid: string
  recipients: string[]
  expiresAt: number
  state: 'ringing' | 'accepted' | 'declined' | 'timeout' | 'cancelled' | 'ended'
  /** Those who have yet to answer. */
  rung: Set<string>
  /** The caller, and whoever accepted, until they leave. */
  parties: Set<string>
  /** Who asks to go on with video. */
  upgradeBy: string | null
}

export const isCallRoom = (roomId: string) => roomId.startsWith(ROOM_PREFIX)
const isRunning = ({ state }: Call) => state === 'ringing' || state === 'accepted'
export const noSuchCall = () => new Refusal(404, 'There is no such call', { code: 'NOT_FOUND' })

/** Who rings whom, and who talks. Calls are kept in no table: none outlasts the process. */
export function createSwitchboard(ground: Ground) {
  const { accounts, clock, connections, random, roomKeepers } = ground
  const chat = createChatStore(ground)
  const calls = new Map<string, Call>()
  let ringMs = RING_MS

  const running = () => [...calls.values()].filter(isRunning)
  const callOf = (uid: string) => running().find(({ parties }) => parties.has(uid))
  const isTalking = (uid: string) => callOf(uid)?.state === 'accepted'

  /** Two who call each other both ring: the newer call stands for both until one is answered. */
  function callIn(conversationId: string): Call | undefined {
    const there = running().filter((call) => call.conversationId === conversationId)
    return there.find(({ state }) => state === 'accepted') ?? there.pop()
  }

  function recordOf(call: Call) {
    const { callId, roomId, conversationId, kind, callerUid, recipients, state } = call
    return {
      callId,
      roomId,
      conversationId,
      conversationType: call.isGroup ? 'group' : 'direct',
      kind,
      caller: { uid: callerUid, name: accounts.find(callerUid)?.displayName ?? '' },
      calleeUid: call.isGroup ? undefined : recipients[0],
      recipients: [...recipients],
      expiresAt: instant(call.expiresAt),
      state,
      pendingUpgrade: call.upgradeBy ? { by: call.upgradeBy } : null,
    }
  }

  /** Every device of everybody hears of it, also the one that caused it. */
  function announce(call: Call, event: string, more: object = {}): void {
    const payload = { ...recordOf(call), ...more }
    for (const connection of connections.of('/notifications', call.callerUid, ...call.recipients)) {
      connection.send(`call:${event}`, payload)
    }
  }

  function finish(call: Call, state: Call['state'], more?: object): void {
    call.state = state
    call.upgradeBy = null
    call.rung.clear()
    call.parties.clear()
    announce(call, state, more)
    roomKeepers.dismiss(call.roomId)
  }

  function stopRinging(call: Call): void {
    const unanswered = [...call.rung]
    call.rung.clear()
    if (call.state === 'ringing') finish(call, 'timeout')
    else if (unanswered.length > 0)
      announce(call, 'no-answer', { recipients_no_answer: unanswered })
  }

  function invite(uid: string, conversationId: string, kind: CallKind): Call {
    const { type, closedAt } = chat.enter(conversationId, uid).conversation
    if (closedAt !== null) throw forbidden('This conversation is closed')
    if (type !== 'direct' && type !== 'group') throw forbidden('Nobody can be called here')
    const recipients = chat
      .membersOf(conversationId)
      .map((member) => member.uid)
      .filter((other) => other !== uid && accounts.personasOf(other).length > 0)
      .filter((other) => !isBlockBetween(ground, uid, other))
    if (recipients.length === 0) throw forbidden('There is nobody to call')
    const isGroup = type === 'group'
    const isAnswered = callIn(conversationId)?.state === 'accepted'
    if (isAnswered || callOf(uid) || (!isGroup && recipients.some(isTalking))) {
      throw new Refusal(409, 'Another call is running', { code: 'BUSY' })
    }

    const callId = random.id()
    const call: Call = {
      callId,
      roomId: ROOM_PREFIX + callId,
      conversationId,
      isGroup,
      kind,
      callerUid: uid,
      recipients,
      expiresAt: clock.now() + ringMs,
      state: 'ringing',
      rung: new Set(recipients),
      parties: new Set([uid]),
      upgradeBy: null,
    }
    calls.set(callId, call)
    ground.after(ringMs, () => stopRinging(call))
    announce(call, 'invite')
    for (const other of recipients) {
      sendPush(ground, other, {
        title: recordOf(call).caller.name,
        body: kind === 'video' ? 'تماس تصویری' : 'تماس صوتی',
        conversationId,
        conversationType: type,
        data: { type: 'call.invite' },
      })
    }
    return call
  }

  function leave(uid: string, call: Call): void {
    if (!call.parties.delete(uid)) return
    if (call.state === 'ringing') finish(call, 'cancelled')
    else if (!call.isGroup || call.parties.size === 0) finish(call, 'ended')
    else roomKeepers.dismiss(call.roomId, uid)
  }

  /** Also how somebody joins late, or goes on with another device. */
  function accept(uid: string, call: Call): void {
    if (!isRunning(call)) throw new Refusal(410, 'This call is over', { code: 'CALL_OVER' })
    chat.enter(call.conversationId, uid)
    if (isBlockBetween(ground, uid, call.callerUid)) throw forbidden('You were not called')
    const isCaller = uid === call.callerUid
    if (isCaller && call.state === 'ringing') return
    const other = callOf(uid)
    if (other && other !== call) leave(uid, other)
    if (!isCaller && !call.recipients.includes(uid)) call.recipients.push(uid)
    call.rung.delete(uid)
    call.parties.add(uid)
    call.state = 'accepted'
    announce(call, 'accepted', { by: uid })
  }

  function decline(uid: string, call: Call): void {
    if (!call.rung.delete(uid)) return
    if (call.state === 'ringing' && call.rung.size === 0) finish(call, 'declined', { by: uid })
    else announce(call, 'declined', { by: uid })
  }

  function requestUpgrade(uid: string, call: Call): void {
    if (!call.parties.has(uid)) throw forbidden('You are not in this call')
    if (call.isGroup || call.kind !== 'audio' || call.state !== 'accepted') {
      throw refused('NO_UPGRADE', 'Only an answered voice call of two can go on with video')
    }
    // Of two who ask at the same moment, the second gets the question of the first.
    if (call.upgradeBy) return
    call.upgradeBy = uid
    announce(call, 'upgrade-requested', { by: uid })
  }

  function settleUpgrade(uid: string, call: Call, how: 'cancelled' | 'accepted' | 'declined') {
    if (!call.parties.has(uid)) throw forbidden('You are not in this call')
    if (!call.upgradeBy) return
    if ((call.upgradeBy === uid) !== (how === 'cancelled')) {
      throw forbidden('Who asks may take it back, and only the other answers')
    }
    call.upgradeBy = null
    if (how === 'accepted') call.kind = 'video'
    announce(call, `upgrade-${how}`, { by: uid })
  }

  return {
    recordOf,
    invite,
    accept,
    decline,
    leave,
    requestUpgrade,
    settleUpgrade,
    callIn,

    /** A call that is over is still found: whoever hangs up second has done nothing wrong. */
    find(uid: string, callId: string): Call {
      const call = calls.get(callId)
      if (!call || !chat.memberOf(call.conversationId, uid)) throw noSuchCall()
      return call
    },

    /** The running call that meets in this room. */
    inRoom: (roomId: string) => running().find((call) => call.roomId === roomId),

    /** The newest call that rings for this person. */
    ringingFor: (uid: string) => running().findLast(({ rung }) => rung.has(uid)),

    ringFor(ms: number): void {
      ringMs = ms
    },
  }
}

export type Switchboard = ReturnType<typeof createSwitchboard>
