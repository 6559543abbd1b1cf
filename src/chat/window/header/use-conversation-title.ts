import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import type { ConversationFacts } from '../conversation-facts.ts'

/** What a conversation is called on the screen of the person who looks at it. */
export function useConversationTitle({ title }: Conversation, facts: ConversationFacts): string {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  if (facts.isAssistant) return common('brand.name')
  if (facts.isDirect) return facts.peerName ?? t('window.fallbackChat')
  return title || t('window.fallbackGroup')
}
