/** By conversation, for a list on the screen: whether its reader has left the newest messages. */
const lists = new Map<string, () => boolean>()

/** Until the returned function is called, the list can be asked. */
export function registerList(conversationId: string, isReadBack: () => boolean): () => void {
  lists.set(conversationId, isReadBack)
  return () => {
    if (lists.get(conversationId) === isReadBack) lists.delete(conversationId)
  }
}

/** Somebody has a place in the conversation that they would not find again. */
export const isReadBack = (conversationId: string) => lists.get(conversationId)?.() ?? false
