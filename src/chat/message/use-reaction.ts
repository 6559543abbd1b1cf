import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { DOUBLE_TAP_MS } from '#realtime/messages/reactions.ts'
import { useToggleReaction } from '#realtime/messages/use-message-actions.ts'
import { toast } from '#ui/toast.ts'
import { isAcknowledged } from './bubble-facts.ts'

/** Reacts to a message, or takes the same reaction back. */
export function useReaction(
  message: ChatMessage,
  conversationId: string,
  chatType: Conversation['type'],
) {
  const { t } = useTranslation('chat')
  const { mutate: toggleReaction } = useToggleReaction()
  const lastTap = useRef({ code: -1, at: 0 })
  return (code: number) => {
    const at = Date.now()
    const isSameTap = lastTap.current.code === code && at - lastTap.current.at < DOUBLE_TAP_MS
    if (isSameTap) return
    lastTap.current = { code, at }
    if (!isAcknowledged(message)) {
      toast.error(t('actions.reactNotSentYet'))
    } else if (!message.batchId) {
      toast.error(t('actions.reactUnavailable'))
    } else {
      toggleReaction({ conversationId, messageId: message._id, reaction: code, chatType })
    }
  }
}
