import { useTranslation } from 'react-i18next'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useChatActivity } from '#realtime/chat/use-chat-activity.ts'
import { summarizeActivity } from './activity-text.ts'

/** What others are doing in a conversation right now, or null. Follows that conversation alone. */
export function useActivityLabel(
  conversationId: string,
  participants: readonly ConversationParticipant[],
  withNames: boolean,
): string | null {
  // Draws again when the language changes.
  useTranslation('chat')
  const selfId = useAuthStore((state) => state.userId)
  return summarizeActivity(useChatActivity(conversationId, selfId), participants, withNames)
}
