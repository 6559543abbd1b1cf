import { findMessage, type MessagePage } from '#realtime/messages/message-pages.ts'

/** How far to look for a message whose place nobody knows, and which may be nowhere. */
const MOST_PAGES = 15

interface Sought {
  messageId: string
  serverSeq?: number
}

interface History {
  pages(): readonly MessagePage[]
  loadOlder(): Promise<void>
  isWanted(): boolean
}

/** Loads older pages until the message is among them. False when it is not to be had, or not wanted. */
export async function reachMessage(
  { messageId, serverSeq }: Sought,
  { pages, loadOlder, isWanted }: History,
): Promise<boolean> {
  for (let loaded = 0; isWanted(); loaded++) {
    const held = pages()
    if (findMessage(held, messageId)) return true
    const oldest = held[held.length - 1]
    if (!oldest?.hasMore) return false
    const mayBeOlder = serverSeq ? serverSeq < (oldest.nextSeq ?? 0) : loaded < MOST_PAGES
    if (!mayBeOlder) return false
    await loadOlder()
  }
  return false
}
