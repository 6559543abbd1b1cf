/** Two people have one direct conversation, and its id follows from theirs. */
export function directConversationId(userId: string, otherUserId: string): string {
  return `c:${[userId, otherUserId].sort().join(':')}`
}
