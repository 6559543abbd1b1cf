import { answerWithin, wait } from '#core/page/clock.ts'
import type { CallRecord } from '#core/records/call.ts'
import { isCallRecipient } from '../records.ts'
import type { CallPage } from './call-page.ts'

/** Until it is asked again whether a call still rings that should be over by the clock. */
const ASK_AGAIN_MS = 5000
/** Without an answer by then, it no longer rings. */
const PATIENCE_MS = 3000
/** Where the clock is behind, the end of a call may lie hours ahead, and nothing tells of it without a network. */
const LONGEST_UNASKED_MS = 60_000
/** How often it is asked what rings, as long as there is no answer. */
const MOST_QUESTIONS = 3

/** The call that rings on this device. */
export function createIncomingCall(page: CallPage) {
  const { clock, store } = page
  /** Calls that have had their answer: a reading that was on its way must not ring them again. */
  const silenced = new Set<string>()
  let expiry: unknown
  let epoch = 0

  const shownId = () => store.getState().incoming?.callId

  function clearIncomingCall(): void {
    clock.clearTimeout(expiry)
    page.stopRingtone()
    store.getState().setIncoming(null)
  }

  async function quietIfMuted({ callId, conversationId }: CallRecord): Promise<void> {
    const isMuted = conversationId && (await page.chat.isMuted(conversationId).catch(() => false))
    if (isMuted && shownId() === callId) page.stopRingtone()
  }

  /** The clocks of phones are wrong by more than a call rings: at its end by the clock, the service is asked. */
  function endInTime({ callId, expiresAt = '' }: CallRecord): void {
    const timeLeft = Date.parse(expiresAt) - page.serviceNow()
    clock.clearTimeout(expiry)
    const ownExpiry = clock.setTimeout(
      async () => {
        const reading = page.client.fetchPendingCall().catch(() => undefined)
        const call = await answerWithin(clock, PATIENCE_MS, reading)
        if (expiry !== ownExpiry || shownId() !== callId) return
        if (call?.callId === callId) return endInTime(call)
        clearIncomingCall()
        // It may ring on all the same, or another one may ring by now.
        if (call !== null) void findOut()
      },
      timeLeft > 0 ? Math.min(timeLeft, LONGEST_UNASKED_MS) : ASK_AGAIN_MS,
    )
    expiry = ownExpiry
  }

  function ring(call: CallRecord): void {
    if (!Date.parse(call.expiresAt ?? '') || silenced.has(call.callId)) return
    store.getState().setIncoming(call)
    page.startRingtone()
    void quietIfMuted(call)
    endInTime(call)
  }

  /** An invitation may have waited in a sleeping phone until its call was over. */
  function present(call: CallRecord): void {
    if (Date.parse(call.expiresAt ?? '') <= page.serviceNow()) void findOut()
    else ring(call)
  }

  /**
   * Finds an invitation that came while nobody listened, and drops one that has gone meanwhile. Returns
   * whether there was an answer, or nobody waits for one.
   */
  async function resync(): Promise<boolean> {
    const [askedIn, shownBefore] = [epoch, shownId()]
    const call = await page.client.fetchPendingCall().catch(() => undefined)
    if (askedIn !== epoch) return true
    if (call && isCallRecipient(call, page.userId())) ring(call)
    else if (call === null && shownBefore && shownId() === shownBefore) clearIncomingCall()
    return call !== undefined
  }

  /** A single lost question must not cost a call. */
  async function findOut(): Promise<void> {
    const startedIn = epoch
    for (let asked = 0; asked < MOST_QUESTIONS && startedIn === epoch; asked++) {
      if (await resync()) return
      await wait(clock, ASK_AGAIN_MS)
    }
  }

  return {
    present,
    resync,
    clearIncomingCall,
    shownId,
    /** Leaves any other call ringing. */
    silence(callId: string): void {
      silenced.add(callId)
      if (shownId() === callId) clearIncomingCall()
    },
    /** Rings again after an answer that did not get through: the caller may still be waiting. */
    async ringAgain(callId: string): Promise<void> {
      silenced.delete(callId)
      await resync()
    },
    forget(): void {
      epoch++
      silenced.clear()
      clearIncomingCall()
    },
  }
}
