import type { CallRecord } from '#core/records/call.ts'
import { isCallRecipient } from '../records.ts'
import type { CallPage } from './call-page.ts'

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

  function present(call: CallRecord): void {
    const timeLeft = Date.parse(call.expiresAt ?? '') - clock.now()
    if (!(timeLeft > 0) || silenced.has(call.callId)) return
    store.getState().setIncoming(call)
    page.startRingtone()
    void quietIfMuted(call)
    clock.clearTimeout(expiry)
    expiry = clock.setTimeout(clearIncomingCall, timeLeft)
  }

  /** Finds an invitation that came while nobody listened, and drops one that has gone meanwhile. */
  async function resync(): Promise<void> {
    const [askedIn, shownBefore] = [epoch, shownId()]
    const call = await page.client.fetchPendingCall().catch(() => undefined)
    if (askedIn !== epoch) return
    if (call && isCallRecipient(call, page.userId())) present(call)
    else if (call === null && shownBefore && shownId() === shownBefore) clearIncomingCall()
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
    ringAgain(callId: string): Promise<void> {
      silenced.delete(callId)
      return resync()
    },
    forget(): void {
      epoch++
      silenced.clear()
      clearIncomingCall()
    },
  }
}
