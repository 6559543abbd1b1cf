import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'

type NewConversation = Pick<Conversation, 'conversationId' | 'type' | 'participants'> &
  Partial<Conversation>

/** A conversation that no list has told about yet. */
export function unlistedConversation(known: NewConversation): Conversation {
  return {
    title: null,
    avatarUrl: null,
    unreadCount: 0,
    latestStartedAt: new Date().toISOString(),
    metadata: null,
    batchIds: [],
    totalBatches: 0,
    ...known,
  }
}

export const namelessPerson = (userId: string): ConversationParticipant => ({
  userId,
  name: null,
  avatarUrl: null,
})

/** The direct conversation of an id, if it is one of the person's, even if nobody has written there yet. */
export function directConversationFromId(
  conversationId: string,
  ownUserId: string | null | undefined,
): Conversation | null {
  if (!ownUserId || !conversationId.startsWith('c:')) return null
  const userIds = conversationId.slice(2).split(':')
  if (userIds.length !== 2 || userIds.includes('') || !userIds.includes(ownUserId)) return null
  return unlistedConversation({
    conversationId,
    type: 'direct',
    participants: userIds.map(namelessPerson),
    metadata: { lastMessageText: '' },
  })
}
