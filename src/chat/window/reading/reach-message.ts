import { findMessage, type MessagePage } from '#realtime/messages/message-pages.ts'

const MOST_PAGES = 15

interface History {
  pages(): readonly MessagePage[]
  loadOlder(): Promise<void>
}

/** Loads older pages until the message is among them. False when it is too far back, or nowhere. */
export async function reachMessage(
  messageId: string,
  { pages, loadOlder }: History,
): Promise<boolean> {
  for (let loaded = 0; loaded <= MOST_PAGES; loaded++) {
    const held = pages()
    if (findMessage(held, messageId)) return true
    if (loaded === MOST_PAGES || !held[held.length - 1]?.hasMore) return false
    await loadOlder()
  }
  return false
}
