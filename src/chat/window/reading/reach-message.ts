import type { SearchReply } from '#realtime/conversations/conversations-client.ts'
import { findMessage, type MessagePage } from '#realtime/messages/message-pages.ts'

/** How far to look for a message whose place nobody knows, and which may be nowhere. */
const MOST_PAGES = 15

interface Sought {
  messageId: string
  serverSeq?: number
  /** How it begins, to search for where its place is not known. */
  text?: string
}

interface History {
  pages(): readonly MessagePage[]
  loadOlder(): Promise<void>
  search(text: string, beforeSeq: number | null): Promise<SearchReply>
  isWanted(): boolean
}

/** The place of a message among all that say the same. */
async function findPlace(
  messageId: string,
  text: string,
  { search, isWanted }: History,
): Promise<number | undefined> {
  // The service may have cut an emoji in two.
  const wholeText = text.replace(/[\uD800-\uDBFF]$/, '')
  let beforeSeq: number | null = null
  for (let read = 0; read < MOST_PAGES && isWanted(); read++) {
    const { matches, nextBeforeSeq } = await search(wholeText, beforeSeq)
    const match = matches.find((each) => each.messageId === messageId)
    if (match || !nextBeforeSeq) return match?.serverSeq
    beforeSeq = nextBeforeSeq
  }
  return undefined
}

/** Loads older pages until the message is among them. False when it is not to be had, or not wanted. */
export async function reachMessage(
  { messageId, text, ...sought }: Sought,
  history: History,
): Promise<boolean> {
  const { pages, loadOlder, isWanted } = history
  let { serverSeq } = sought
  if (!serverSeq && text && !findMessage(pages(), messageId)) {
    serverSeq = await findPlace(messageId, text, history)
  }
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
