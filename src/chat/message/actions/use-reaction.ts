import { useRef } from 'react'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { MessageActions } from '#realtime/messages/page-messages.ts'
import { DOUBLE_TAP_MS } from '#realtime/messages/reactions.ts'
import { toast } from '#ui/toast.ts'
import { isAcknowledged } from '../bubble-facts.ts'

/**
 * Reacts to a message, or takes the same reaction back. Every message that is scrolled into view has
 * this, so it subscribes to nothing: what a reaction needs is looked up when somebody reacts.
 */
export function useReaction(
  message: ChatMessage,
  conversationId: string,
  chatType: Conversation['type'],
) {
  const lastTap = useRef({ code: -1, at: 0 })
  return (code: number) => {
    const at = Date.now()
    const isSameTap = lastTap.current.code === code && at - lastTap.current.at < DOUBLE_TAP_MS
    if (isSameTap) return
    lastTap.current = { code, at }
    const t = textsIn(currentLanguage(), 'chat')
    if (!isAcknowledged(message)) {
      toast.error(t('actions.reactNotSentYet'))
    } else if (!message.batchId) {
      toast.error(t('actions.reactUnavailable'))
    } else {
      const reaction = { conversationId, messageId: message._id, reaction: code, chatType }
      // A reaction that is refused has been taken back by then.
      MessageActions.toggleReaction(reaction).catch(() => undefined)
    }
  }
}
