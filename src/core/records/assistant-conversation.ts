import {
  ASSISTANT_UID,
  assistantConversationId,
  BOT_DISPLAY_NAME,
  hasAssistantParticipant,
  isBotUserId,
} from '#lib/messages/bot-ids.ts'
import { isDevUserId } from '../session/claims.ts'
import type { Conversation } from './conversation.ts'

/** Puts a conversation with the assistant first, where nobody has written one yet. */
export function withAssistantConversation(
  conversations: Conversation[],
  userId: string | null | undefined,
): Conversation[] {
  if (!userId || isBotUserId(userId) || isDevUserId(userId)) return conversations
  if (conversations.some((c) => c.type === 'direct' && hasAssistantParticipant(c))) {
    return conversations
  }
  return [assistantConversation(userId), ...conversations]
}

export function assistantConversation(userId: string): Conversation {
  return {
    conversationId: assistantConversationId(userId),
    batchIds: [],
    totalBatches: 0,
    unreadCount: 0,
    latestStartedAt: new Date(0).toISOString(),
    type: 'direct',
    title: null,
    avatarUrl: null,
    metadata: null,
    participants: [{ userId }, { userId: ASSISTANT_UID, name: BOT_DISPLAY_NAME }],
  }
}
