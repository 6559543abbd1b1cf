import type { ChatMessage } from '#core/records/message.ts'
import type { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { newClientMessageId } from '#realtime/operations/client-message-id.ts'

export interface ForwardResult {
  sent: number
  failed: number
  /** Messages whose pictures or files stay behind. */
  withoutMedia: number
}

export function createForwarding(
  api: Pick<ChatV2Api, 'append'>,
  samePersonCheck: () => () => boolean,
) {
  /** Ids of copies without an answer: one that may have arrived keeps its id when it is forwarded again. */
  const unanswered = new Map<string, string>()

  /**
   * Copies texts into another conversation, one after the other, so that they keep their order. Null
   * when whoever forwards them has signed out: the rest would go out in the name of the next person.
   */
  async function forwardMessages(
    conversationId: string,
    messages: readonly Pick<ChatMessage, '_id' | 'text' | 'attachments'>[],
  ): Promise<ForwardResult | null> {
    const isSamePerson = samePersonCheck()
    const result: ForwardResult = { sent: 0, failed: 0, withoutMedia: 0 }
    for (const { _id, text, attachments } of messages) {
      if (attachments.length > 0) result.withoutMedia += 1
      const body = text.trim()
      if (!body) continue
      const copy = JSON.stringify([conversationId, _id, body])
      const messageId = unanswered.get(copy) ?? newClientMessageId()
      const answer = await api.append({ conversationId, messageId, type: 'text', body })
      if (!isSamePerson()) return null
      if (!answer || answer.level === 'rejected') {
        unanswered.set(copy, messageId)
        result.failed += 1
      } else {
        unanswered.delete(copy)
        result.sent += 1
      }
    }
    return result
  }

  return {
    forwardMessages,
    /** To be called at a sign-out: an id belongs to whoever has sent with it. */
    forget: () => unanswered.clear(),
  }
}
