import type { CallRecord } from '#core/records/call.ts'
import { buildCallChipBody, type CallOutcome } from '#lib/messages/call-chip.ts'
import type { CallPage } from './call-page.ts'

interface OpenChip {
  call: CallRecord
  conversationId: string
  messageId: string
  posted: Promise<unknown>
  /** What to write if the call turns out to be over, and nobody said how it ended. */
  likelyOutcome: CallOutcome
}

const callTypeOf = ({ kind }: CallRecord) => (kind === 'video' ? 'video' : 'voice')

/**
 * The messages that this device has written about its calls. Each is kept until its call is over,
 * which for a group can be long after the caller has left. A call works the same without one.
 */
export function createCallChips({ chat, clock }: Pick<CallPage, 'chat' | 'clock'>) {
  const open = new Map<string, OpenChip>()
  const now = () => new Date(clock.now()).toISOString()

  return {
    /** Answers the id of the message. */
    post(call: CallRecord, conversationId: string, callerId: string, callerName: string): string {
      const { callId } = call
      const messageId = chat.newMessageId()
      const body = buildCallChipBody({
        roomId: conversationId,
        callId,
        callType: callTypeOf(call),
        callerId,
        callerName,
        createdAt: now(),
      })
      const posted = chat.append({ conversationId, messageId, body }).catch(() => undefined)
      open.set(callId, { call, conversationId, messageId, posted, likelyOutcome: 'missed' })
      return messageId
    },

    expect(callId: string, outcome: CallOutcome): void {
      const chip = open.get(callId)
      if (chip) chip.likelyOutcome = outcome
    },

    async finalizeCallChip(call: CallRecord, outcome: CallOutcome): Promise<void> {
      const chip = open.get(call.callId)
      if (!chip) return
      const body = buildCallChipBody({
        roomId: call.roomId,
        callId: call.callId,
        callType: callTypeOf(call),
        callerId: call.caller?.uid ?? '',
        callerName: call.caller?.name ?? '',
        createdAt: '',
        outcome,
        endedAt: now(),
      })
      // A call can be declined before its message is stored.
      await chip.posted
      if (!open.delete(call.callId)) return
      await chat.editMessage(chip.conversationId, chip.messageId, body).catch(() => undefined)
    },

    likelyOutcome: (callId: string) => open.get(callId)?.likelyOutcome,
    calls: () => [...open.values()].map(({ call }) => call),
    forget: () => open.clear(),
  }
}
