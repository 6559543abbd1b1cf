/**
 * The conversations that stand on the screen, in a chat window or a call. What is selected or
 * connected does not tell: both outlive the screen that they were for.
 */
const open = new Map<string, number>()

/** Counts a screen of the conversation until the returned function is called. */
export function openConversation(conversationId: string): () => void {
  open.set(conversationId, (open.get(conversationId) ?? 0) + 1)
  let isOpen = true
  return () => {
    if (!isOpen) return
    isOpen = false
    const others = (open.get(conversationId) ?? 0) - 1
    if (others > 0) open.set(conversationId, others)
    else open.delete(conversationId)
  }
}

export function isConversationOpen(conversationId: string): boolean {
  return open.has(conversationId)
}
