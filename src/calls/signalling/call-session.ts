import { create } from 'zustand'
import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import type { UnheardCall } from '#core/live/call-of-device.ts'
import {
  type ActiveCallSession,
  type CallEnding,
  type CallRecord,
  isGroupCall,
} from '#core/records/call.ts'
import type { CallOutcome } from '#lib/messages/call-chip.ts'
import { nameInCall } from '../call-names.ts'
import { isUnanswered, peerOf } from '../records.ts'
import { DIRECT_OUTGOING_ENDINGS, GROUP_OUTGOING_ENDINGS } from '../tables.ts'
import { createCallChips } from './call-chips.ts'
import type { CallPage } from './call-page.ts'
import type { Goodbyes } from './goodbyes.ts'

/** Nobody is rung for longer. What runs earlier or later is another device's, whose message may have scrolled away. */
const LONGEST_RING_MS = 120_000

/** Whoever is gone for so long is missed by the service, and may be back in the call with another device. */
const MISSED_AFTER_MS = 30_000

type Role = ActiveCallSession['role']

const OUTGOING_STATES = {
  declined: 'declined',
  missed: 'no_answer',
  cancelled: 'cancelled',
} as const

function endingOf(outcome: CallOutcome, { call, role }: ActiveCallSession): CallEnding['kind'] {
  if (outcome === 'ended' || (outcome === 'cancelled' && role === 'callee')) return 'endedByOther'
  const endings = isGroupCall(call) ? GROUP_OUTGOING_ENDINGS : DIRECT_OUTGOING_ENDINGS
  return endings[OUTGOING_STATES[outcome]]
}

function namedPeer(session: ActiveCallSession): Partial<CallEnding> {
  const peer = peerOf(session)
  if (isGroupCall(session.call) || !peer.userId) return {}
  return { peerUid: peer.userId, peerName: nameInCall(session.call.conversationId, peer) }
}

/**
 * Opens and ends the call that the person is in. Its screen only follows the store, and so does the
 * microphone: a call ends the same way while that screen is still being fetched.
 */
export function createCallSession(page: CallPage, goodbyes: Goodbyes) {
  const { clock, client } = page
  const state = page.store.getState
  const chips = createCallChips(page)
  /** How calls have ended: an event can overtake the answer that would open its call. */
  const outcomes = new Map<string, CallOutcome>()
  const opened = new Set<string>()
  /** An answer was lost that may have counted: the caller would wait in the call. Offered once it is "accepted". */
  const useOffer = create<{ offer: CallRecord | null }>()(() => ({ offer: null }))
  const offered = () => useOffer.getState().offer

  const sessionOf = (callId: string) =>
    state().activeSession?.call.callId === callId ? state().activeSession : null
  const isOutgoing = (callId: string) => state().outgoing?.call?.callId === callId

  /** Without a kind there is no summary. */
  function end(kind: CallEnding['kind'] | null): void {
    const session = state().activeSession
    if (!session) return
    const { call, connectedAt } = session
    state().endSession(
      kind && {
        kind,
        conversationId: call.conversationId,
        callKind: call.kind,
        durationMs: connectedAt === null ? 0 : clock.now() - connectedAt,
        ...namedPeer(session),
      },
    )
  }

  function cancel({ callId }: CallRecord, { cancelCall, reportCallEnded } = page.waysOut()) {
    chips.expect(callId, 'cancelled')
    if (isOutgoing(callId)) state().updateOutgoingState('cancelled')
    const request = () =>
      cancelCall(callId).catch((failure) => {
        // The call was answered in the same moment: the other side must not be left waiting in the room.
        if (isFinalStatus(statusOf(failure))) return reportCallEnded(callId)
        throw failure
      })
    return goodbyes.say(callId, request, MISSED_AFTER_MS)
  }

  /** Tells that this person has gone, as long as that can't mean another device of theirs. */
  const leave = (
    callId: string,
    { reportCallEnded } = page.waysOut(),
    urgentMs = MISSED_AFTER_MS,
  ) => goodbyes.say(callId, () => reportCallEnded(callId), urgentMs)

  /** Completes when the service has been told, or could not be. */
  async function tellOfEnd(session: ActiveCallSession): Promise<void> {
    // The service knows people, not devices: it would hang up the one that talks on.
    if (session.isDisplaced) return
    if (isUnanswered(session)) return cancel(session.call)
    await leave(session.call.callId)
  }

  /** Ends the call on this device at once. Completes as `tellOfEnd` does. */
  async function hangUp({ withSummary = true } = {}): Promise<void> {
    const session = state().activeSession
    if (!session) return
    const { call, connectedAt, isDisplaced } = session
    const kind = isDisplaced || (isGroupCall(call) && connectedAt !== null) ? 'left' : 'endedByMe'
    end(withSummary ? kind : null)
    await tellOfEnd(session)
  }

  /** Leaves a call that goes on with another device of this person's. Answers whether this one was in it. */
  function stepBack(callId: string): boolean {
    if (!sessionOf(callId)) return false
    page.makeWay(callId)
    end(null)
    return true
  }

  function endAsLost(): void {
    const session = state().activeSession
    end('lost')
    // Nobody has hung up: by the time there is a connection, its owner may talk on with another device.
    if (!session || session.isDisplaced) return
    void leave(session.call.callId, page.waysOut(), 0)
  }

  /**
   * Cancels the call that the service placed for this person without their hearing of it. One that
   * another device has placed is told of in the chat. Answers whether there was one to cancel.
   */
  async function cancelUnheard(
    { conversationId, callerId, placedAt }: UnheardCall,
    waysOut: ReturnType<CallPage['waysOut']>,
  ): Promise<boolean> {
    let wasThere = false
    await goodbyes.say(conversationId, async (isWanted) => {
      if (clock.now() - placedAt > LONGEST_RING_MS) return
      const call = await waysOut.readActiveCall(conversationId)
      if (!call || call.caller?.uid !== callerId || opened.has(call.callId)) return
      if (page.serviceNow() - Date.parse(call.expiresAt ?? '') > LONGEST_RING_MS) return
      if ((await waysOut.tellsOfCall(conversationId, call.callId)) || !isWanted()) return
      wasThere = true
      await cancel(call, waysOut)
    })
    return wasThere
  }

  /** The call is over for everybody. */
  function conclude(call: CallRecord, outcome: CallOutcome): void {
    outcomes.set(call.callId, outcome)
    if (offered()?.callId === call.callId) useOffer.setState({ offer: null })
    page.invalidateActiveCall(call.conversationId)
    const session = sessionOf(call.callId)
    if (session) end(endingOf(outcome, session))
    if (isOutgoing(call.callId)) {
      if (outcome === 'ended') state().setOutgoing(null)
      else state().updateOutgoingState(OUTGOING_STATES[outcome])
    }
    void chips.finalizeCallChip(call, outcome)
  }

  function noteAccepted(call: CallRecord): void {
    chips.expect(call.callId, 'ended')
    state().updateActiveCall({ ...call, state: 'accepted' })
    if (offered()?.callId === call.callId)
      useOffer.setState({ offer: { ...call, state: 'accepted' } })
    if (isOutgoing(call.callId)) state().updateOutgoingState('accepted')
  }

  function open(call: CallRecord, role: Role): void {
    if (sessionOf(call.callId)) {
      state().setSessionView('full')
      return
    }
    void hangUp({ withSummary: false })
    void goodbyes.takeBack(call.callId)
    opened.add(call.callId)
    useOffer.setState({ offer: null })
    state().startSession(call, role)
    const outcome = outcomes.get(call.callId)
    if (outcome) conclude(call, outcome)
  }

  /** The calls of whose end this device still expects to hear. */
  function awaitedCalls(): CallRecord[] {
    const { activeSession, outgoing } = state()
    const calls = [...chips.calls(), outgoing?.call, offered(), activeSession?.call].flatMap(
      (call) => (call && !outcomes.has(call.callId) ? [call] : []),
    )
    return [...new Map(calls.map((call) => [call.callId, call])).values()]
  }

  function unheardOutcome({ callId }: CallRecord): CallOutcome {
    const session = sessionOf(callId)
    if (session) return isUnanswered(session) ? 'missed' : 'ended'
    const wasAccepted = isOutgoing(callId) && state().outgoing?.state === 'accepted'
    return chips.likelyOutcome(callId) ?? (wasAccepted ? 'ended' : 'missed')
  }

  /** Both have called each other. Theirs stands for both, and one's own would ring on, with nobody in it. */
  async function giveWay(call: CallRecord): Promise<void> {
    try {
      await page.waysOut().cancelCall(call.callId)
      conclude(call, 'cancelled')
    } catch (failure) {
      // It may have been answered in that moment.
      if (isFinalStatus(statusOf(failure))) await reread(call, false)
    }
  }

  /** Asks how a call stands, as events are not repeated. A failed reading changes nothing. */
  async function reread(call: CallRecord, mayCancel = true): Promise<void> {
    if (!call.conversationId) return
    const known = sessionOf(call.callId)?.call
    const active = await client.readActiveCall(call.conversationId).catch(() => undefined)
    if (active === undefined || !awaitedCalls().some(({ callId }) => callId === call.callId)) return
    if (active?.callId !== call.callId) {
      const session = sessionOf(call.callId)
      if (mayCancel && active && session && isUnanswered(session)) return giveWay(call)
      return conclude(call, unheardOutcome(call))
    }
    const isNewest = known === sessionOf(call.callId)?.call
    if (isNewest && active.state === 'accepted') noteAccepted(active)
  }

  return {
    open,
    hangUp,
    stepBack,
    endAsLost,
    tellOfEnd,
    leave,
    cancel,
    cancelUnheard,
    conclude,
    noteAccepted,
    postChip: chips.post,
    useOffer,
    offer(call: CallRecord | null): void {
      if (call && outcomes.has(call.callId)) return
      useOffer.setState({ offer: call })
      if (call) void reread(call)
    },
    wasOpened: (callId: string) => opened.has(callId),
    isOver: (callId: string) => outcomes.has(callId),
    rereadAll(): void {
      for (const call of awaitedCalls()) void reread(call)
    },
    forget(): void {
      chips.forget()
      useOffer.setState({ offer: null })
      outcomes.clear()
      opened.clear()
    },
  }
}
