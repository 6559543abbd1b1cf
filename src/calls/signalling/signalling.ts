import { create } from 'zustand'
import { serverCodeOf, statusOf } from '#core/http/failure.ts'
import type { UnheardCall } from '#core/live/call-of-device.ts'
import { answerWithin } from '#core/page/clock.ts'
import type { ActiveCallSession, CallRecord, OutgoingCall } from '#core/records/call.ts'
import type { CallOutcome } from '#lib/messages/call-chip.ts'
import { type Fields, fieldsOf, textsOf } from '#lib/readers.ts'
import { asCallRecord, isCallRecipient } from '../records.ts'
import { OUTGOING_TERMINAL_STATES } from '../tables.ts'
import type { CallPage, CallPlacement } from './call-page.ts'
import { createCallSession } from './call-session.ts'
import { createGoodbyes } from './goodbyes.ts'
import { createIncomingCall } from './incoming-call.ts'
import { createOwnAnswers } from './own-answers.ts'

/** The one who rings hangs up before a silent service has answered. */
const QUESTION_MS = 3000
/** How long the last word about an outgoing call stays. */
const ACCEPTED_MS = 1500
const UNANSWERED_MS = 5000

const UPGRADE_STEPS = ['requested', 'cancelled', 'accepted', 'declined']

/** What those who were rung have said, or not said in time. */
interface Reply {
  callId: string
  userId: string
  kind: 'declined' | 'unanswered'
}

interface Attempt extends CallPlacement, UnheardCall {
  isCancelled: boolean
}

/** No answer, or one that says the fault is the service's. */
export const isOutage = (failure: unknown) => (statusOf(failure) ?? 500) >= 500

/** Places and answers calls, and follows what the service says of them. */
export function createCallSignalling(page: CallPage) {
  const { clock, client, store, say } = page
  const state = store.getState
  const incoming = createIncomingCall(page)
  const goodbyes = createGoodbyes(page)
  const session = createCallSession(page, goodbyes)
  const ownAnswers = createOwnAnswers(page)
  /** Rises when nobody listens any more: what answers later must not open a microphone. */
  let epoch = 0
  let placing: Attempt | null = null
  let lastPlaced: Attempt | null = null
  /** The person's own call that rings on, and that another of their devices has placed. */
  let broughtHere: string | null = null
  let lastWord: unknown
  /** Replies since the first ring: whoever answers late sees who will not come. */
  const useReplies = create<{ replies: readonly Reply[] }>()(() => ({ replies: [] }))

  function noteReplies({ callId }: CallRecord, kind: Reply['kind'], userIds: unknown): void {
    const news = textsOf(userIds).map((userId) => ({ callId, userId, kind }))
    useReplies.setState(({ replies }) => ({ replies: [...replies, ...news] }))
  }

  const isMe = (userId: unknown) => userId === page.userId()

  function conclude(call: CallRecord, outcome: CallOutcome): void {
    incoming.silence(call.callId)
    session.conclude(call, outcome)
  }

  const handlers: Record<string, (call: CallRecord, event: Fields) => void> = {
    'call:invite'(call) {
      if (session.isOver(call.callId)) return
      page.invalidateActiveCall(call.conversationId)
      if (isCallRecipient(call, page.userId())) return incoming.present(call)
      const isKnown = state().outgoing?.call?.callId === call.callId
      if (isMe(call.caller?.uid) && !isKnown) state().setOutgoing({ call, state: 'ringing' })
    },
    'call:accepted'(call, { by }) {
      const { callId } = call
      const wasRinging = isMe(by) && incoming.shownId() === callId
      const isElsewhere = isMe(by) && !ownAnswers.isReported(callId)
      if (call.conversationType !== 'group' || isMe(by)) incoming.silence(callId)
      if (isElsewhere) {
        void goodbyes.takeBack(callId)
        session.offer(null)
      }
      const hasMoved = isElsewhere && session.stepBack(callId)
      if (wasRinging || hasMoved) say.answeredElsewhere(callId)
      page.invalidateActiveCall(call.conversationId)
      session.noteAccepted(call)
    },
    'call:declined'(call, { by }) {
      noteReplies(call, 'declined', [by])
      if (call.state === 'declined') conclude(call, 'declined')
      else if (isMe(by)) incoming.silence(call.callId)
    },
    'call:no-answer'(call, event) {
      noteReplies(call, 'unanswered', event.recipients_no_answer)
      if (textsOf(event.recipients_no_answer).some(isMe)) incoming.silence(call.callId)
    },
    'call:cancelled': (call) => conclude(call, 'cancelled'),
    'call:timeout'(call) {
      // Those of a group who did answer go on talking.
      if (call.conversationType === 'group' && call.state !== 'timeout') {
        incoming.silence(call.callId)
      } else conclude(call, 'missed')
    },
    'call:ended': (call) => conclude(call, 'ended'),
    ...Object.fromEntries(
      UPGRADE_STEPS.map((step) => [`call:upgrade-${step}`, state().updateActiveCall]),
    ),
  }

  function hear(event: string, payload: unknown): void {
    const call = asCallRecord(payload)
    const fields = fieldsOf(payload)
    if (call) handlers[event]?.(call, fields)
    else if (
      event === 'call:ended' &&
      (fields.callId ?? incoming.shownId()) === incoming.shownId()
    ) {
      incoming.clearIncomingCall()
    }
  }

  function clearInTime(outgoing: OutgoingCall | null): void {
    clock.clearTimeout(lastWord)
    if (!outgoing || !OUTGOING_TERMINAL_STATES.includes(outgoing.state)) return
    const delay = outgoing.state === 'accepted' ? ACCEPTED_MS : UNANSWERED_MS
    lastWord = clock.setTimeout(() => state().setOutgoing(null), delay)
  }

  /** Only an answer makes the device leave that has placed the call, and none is taken while it rings. */
  function answerOwnCall(call: CallRecord | undefined): void {
    if (!call || call.callId !== broughtHere || call.state !== 'accepted') return
    broughtHere = null
    ownAnswers.accept(call.callId).catch(() => {})
  }

  /** Listens until the result is called. That also hangs up: no call runs without its screen. */
  function start(): () => void {
    const catchUp = () => {
      ownAnswers.forgetMissed()
      void incoming.resync()
      session.rereadAll()
      void goodbyes.sayAgain()
    }
    const stops = [
      ...Object.keys(handlers).map((event) =>
        page.socket.onEvent(event, (payload) => hear(event, payload)),
      ),
      page.socket.onStateChange((now) => now === 'connected' && catchUp()),
      page.roomSocket.onStateChange((now) => now === 'connected' && session.rereadAll()),
      page.onWake(() => incoming.shownId() && void incoming.resync()),
      store.subscribe(
        (now, before) => now.outgoing !== before.outgoing && clearInTime(now.outgoing),
      ),
      store.subscribe(({ activeSession }) => answerOwnCall(activeSession?.call)),
    ]
    if (page.socket.isConnected()) catchUp()

    return () => {
      epoch++
      placing = null
      void session.hangUp({ withSummary: false })
      state().setOutgoing(null)
      state().setEnding(null)
      for (const stop of stops) stop()
      incoming.forget()
      session.forget()
      useReplies.setState({ replies: [] })
    }
  }

  /** Ends what the person was in, and waits: the service turns down whoever it still finds busy. */
  async function makeRoom(callId?: string): Promise<void> {
    await session.hangUp({ withSummary: false })
    await page.endOtherSessions(callId)
  }

  async function cancelOutgoing(): Promise<void> {
    const call = state().outgoing?.call
    if (placing) placing.isCancelled = true
    if (call) await session.cancel(call)
    else state().setOutgoing(null)
  }

  /** Enters somebody's call, or returns to one's own. Fails when it cannot be joined. */
  async function join(call: CallRecord): Promise<void> {
    const startedIn = epoch
    const isOwn = isMe(call.caller?.uid)
    const waysOut = page.waysOut()
    incoming.silence(call.callId)
    const takenBack = goodbyes.takeBack(call.callId)
    if (placing) void cancelOutgoing()
    const [stayAway] = await Promise.all([takenBack, makeRoom(call.callId)])
    if (startedIn !== epoch) return
    // Callers need no answer of their own to come back, but their other device leaves only when it hears one.
    const hasToAnswer = !isOwn || call.state === 'accepted'
    const accepted = hasToAnswer ? ownAnswers.accept(call.callId) : null
    const answer = await accepted?.catch((failure) => {
      if (isOwn) return null
      // The goodbye was taken back, but whoever cannot come back is still gone.
      stayAway()
      throw failure
    })
    if (startedIn !== epoch) {
      if (answer) void session.leave(call.callId, waysOut)
      return
    }
    // The page that placed the call may have been loaded anew since.
    if (isOwn) void page.fetchRelay()
    if (answer?.turn) page.setRelay(answer.turn)
    session.open(answer?.call ?? call, isOwn ? 'caller' : 'callee')
    if (hasToAnswer) return
    broughtHere = call.callId
    // It may have been answered since it was offered here.
    session.rereadAll()
  }

  /**
   * Asked before anything else ends for a call. What could not be asked may still be there, and so may
   * either call of two people who have called each other.
   */
  async function hasGone({ conversationId }: CallRecord): Promise<boolean> {
    if (!conversationId) return false
    const reading = client.readActiveCall(conversationId).catch(() => undefined)
    return (await answerWithin(clock, QUESTION_MS, reading)) === null
  }

  async function accept(call: CallRecord): Promise<void> {
    const startedIn = epoch
    incoming.silence(call.callId)
    const isGone = (await page.isInSession()) && (await hasGone(call))
    if (startedIn !== epoch) return
    if (isGone) return say.isOver()
    try {
      await join(call)
    } catch (failure) {
      if (startedIn !== epoch) return
      if (!isOutage(failure) || session.isOver(call.callId)) return say.isOver()
      say.connectionProblem()
      page.invalidateActiveCall(call.conversationId)
      await incoming.ringAgain(call.callId)
      if (startedIn === epoch && incoming.shownId() !== call.callId) session.offer(call)
    }
  }

  async function noteNotPlaced(
    attempt: Attempt,
    failure: unknown,
    waysOut: ReturnType<CallPage['waysOut']>,
  ): Promise<void> {
    const { conversationId, kind: callKind } = attempt
    const isBusy = statusOf(failure) === 409
    if (isBusy && state().incoming?.conversationId === conversationId) {
      // They are busy with ringing this very person.
      state().setOutgoing(null)
      return
    }
    // Only the answer may have been lost: the other side would take a call in which nobody is.
    const call = attempt.isCancelled ? null : state().outgoing?.call
    const isKnown = isOutage(failure) && call?.conversationId === conversationId
    // The answer is also lost when the page closes, which can then ask for nothing any more.
    if (isKnown) void session.cancel(call, waysOut)
    const mayRing = !isKnown && (isBusy || isOutage(failure))
    const takenBack = mayRing && session.cancelUnheard(attempt, waysOut)
    // The busy one may be this person: a browser sends again what got no answer, and the last call
    // may not be known to be over.
    const isBusyHere = isBusy && ((await takenBack) || goodbyes.areUnsaid())
    if (placing !== attempt || attempt.isCancelled) return
    const kind = isBusyHere || isOutage(failure) ? 'failed' : isBusy && 'busy'
    state().setOutgoing(null)
    // One word is enough: the summary's, or a note where there is none.
    if (kind) state().setEnding({ kind, conversationId, callKind, durationMs: 0 })
    else say.notPlaced(serverCodeOf(failure, ['message']) ?? undefined)
  }

  function beginPlaced(call: CallRecord, placement: CallPlacement): void {
    const { conversationId, callerId, callerName } = placement
    const chipMessageId = session.postChip(call, conversationId, callerId, callerName)
    const heard = state().outgoing
    const wasAccepted = heard?.call?.callId === call.callId && heard.state === 'accepted'
    state().setOutgoing({ call, state: 'ringing', chipMessageId })
    page.invalidateActiveCall(conversationId)
    session.open(call, 'caller')
    if (wasAccepted) session.noteAccepted(call)
  }

  /** Answers the call once it rings and its session is open; null when it does not. */
  async function place(placement: CallPlacement): Promise<CallRecord | null> {
    if (placing) return null
    const { conversationId, kind } = placement
    const attempt = { ...placement, placedAt: clock.now(), isCancelled: false }
    placing = attempt
    lastPlaced = attempt
    const waysOut = page.waysOut()
    state().setOutgoing({ call: null, state: 'calling' })
    try {
      await makeRoom()
      await goodbyes.sayAgain(true)
      if (placing !== attempt || attempt.isCancelled) return null
      // An earlier goodbye to this conversation could now find the new call, and cancel it.
      void goodbyes.takeBack(conversationId)
      const { call, turn } = await client.inviteCall(conversationId, kind)
      if (!call) throw new Error('The invitation was answered without a call.')
      if (placing !== attempt || attempt.isCancelled) {
        if (!session.isOver(call.callId)) void session.cancel(call, waysOut)
        return null
      }
      if (turn) page.setRelay(turn)
      beginPlaced(call, placement)
      return call
    } catch (failure) {
      await noteNotPlaced(attempt, failure, waysOut)
      return null
    } finally {
      if (placing === attempt) placing = null
    }
  }

  return {
    start,
    place,
    accept,
    hasGone,
    join,
    cancelOutgoing,
    useReplies,
    useOffer: session.useOffer,
    hangUp: session.hangUp,
    endAsLost: session.endAsLost,
    tellOfEnd: session.tellOfEnd,

    /** The page closes. Answers what may ring on that it has placed without knowing which call it is. */
    abandonPlacing(): UnheardCall | null {
      if (placing) void cancelOutgoing()
      if (!lastPlaced || !isMe(lastPlaced.callerId)) return null
      return placing || goodbyes.isUnsaid(lastPlaced.conversationId) ? lastPlaced : null
    },

    /** Cancels the call that such a page has left behind. */
    cancelAbandoned(call: UnheardCall): void {
      if (isMe(call.callerId)) void session.cancelUnheard(call, page.waysOut())
    },

    async decline({ callId }: CallRecord): Promise<void> {
      const { declineCall } = page.waysOut()
      incoming.silence(callId)
      session.offer(null)
      await goodbyes.say(callId, () => declineCall(callId))
    },

    /** Leaves the call that is offered: the service counts this person as in it. */
    async refuseOffer({ callId }: CallRecord): Promise<void> {
      session.offer(null)
      await session.leave(callId)
    },

    /** Shows a call that an address carries along. One that was left does not begin again. */
    show(call: CallRecord, role: ActiveCallSession['role']): void {
      const isActive = state().activeSession?.call.callId === call.callId
      if (isActive || !session.wasOpened(call.callId)) session.open(call, role)
    },
  }
}
