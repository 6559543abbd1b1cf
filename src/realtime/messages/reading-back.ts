/** A conversation's list on the screen. */
interface ShownList {
  /** Whether its reader has left the newest messages. */
  isReadBack(): boolean
  /** Whether the reader is just moving through it, with the newest message out of view. */
  isPassing(): boolean
  /** The sequences of the messages in view, and of those that they answer. */
  inView(): readonly { from: number; below: number }[]
}

/** The lists on the screen, by conversation. */
const lists = new Map<string, ShownList>()
const restListeners = new Set<(conversationId: string) => void>()

/** Lets the list be asked until the returned function is called. */
export function registerList(conversationId: string, list: ShownList): () => void {
  lists.set(conversationId, list)
  return () => {
    if (lists.get(conversationId) === list) lists.delete(conversationId)
  }
}

/** Whether somebody has a place in the conversation that they would not find again. */
export const isReadBack = (conversationId: string) =>
  lists.get(conversationId)?.isReadBack() ?? false

export const isPassing = (conversationId: string) => lists.get(conversationId)?.isPassing() ?? false

export const inView = (conversationId: string) => lists.get(conversationId)?.inView() ?? null

/** The list has come to rest. */
export function tellRest(conversationId: string): void {
  for (const listener of [...restListeners]) listener(conversationId)
}

export function onRest(listener: (conversationId: string) => void): () => void {
  restListeners.add(listener)
  return () => void restListeners.delete(listener)
}
