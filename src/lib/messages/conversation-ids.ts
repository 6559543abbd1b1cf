/** Two people have one direct conversation, and its id follows from theirs. */
export function directConversationId(userId: string, otherUserId: string): string {
  return `c:${[userId, otherUserId].sort().join(':')}`
}

const EVENT_PREFIX = 'evt:'

/** The media room of a live event. */
export const eventConversationId = (eventId: string) => `${EVENT_PREFIX}${eventId}`

export const isEventConversation = (conversationId: string) =>
  conversationId.startsWith(EVENT_PREFIX)
