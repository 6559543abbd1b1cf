import type { ChatMessage } from '#core/records/message.ts'
import { isKeyOf, lookUp } from '#lib/look-up.ts'
import {
  bySendingOrder,
  filterOrderedMap,
  mapOrderedMap,
  type OrderedMessages,
  removeOrderedIds,
  sentAt,
  toOrderedMap,
  upsertOrderedMap,
} from './ordered-messages.ts'

/**
 * Some of a conversation's messages. The newest page comes first, and takes what arrives later;
 * the last page tells where older messages go on.
 */
export interface MessagePage extends OrderedMessages {
  hasMore: boolean
  /** The next older page ends before this sequence. */
  nextSeq?: number | null
  /**
   * Only of the newest page: no message between the oldest one that is loaded and this sequence is
   * missing. Whoever adds messages without a gap raises it, with `raiseCompleteUpTo`.
   */
  completeUpTo?: number
}

const FULL_PAGE = 100

const instant = (time: string | null) => (time && Date.parse(time)) || 0

/** A deletion beats an edit, and an edit an earlier copy. */
export function supersedes(later: ChatMessage, kept: ChatMessage): boolean {
  const difference =
    instant(later.deletedAt) - instant(kept.deletedAt) ||
    instant(later.editedAt) - instant(kept.editedAt) ||
    sentAt(later) - sentAt(kept)
  return difference >= 0
}

/** The messages of all pages, each once, from old to new. */
export function mergeMessagePages(pages: readonly MessagePage[]): ChatMessage[] {
  const copies = new Map<string, ChatMessage>()
  // From the oldest page on: sorting what is in order already costs next to nothing.
  for (const { orderedIds, byId } of [...pages].reverse()) {
    for (const id of orderedIds) {
      const message = byId[id]
      if (!message) continue
      const kept = copies.get(id)
      if (!kept || !supersedes(kept, message)) copies.set(id, message)
    }
  }
  return [...copies.values()].sort(bySendingOrder)
}

/** Puts one stretch after the other; null where they overlap. A message in both has the same time in both. */
function joined(
  earlier: readonly ChatMessage[],
  later: readonly ChatMessage[],
): readonly ChatMessage[] | null {
  const last = earlier[earlier.length - 1]
  const [first] = later
  return !first || !last || bySendingOrder(last, first) < 0 ? [...earlier, ...later] : null
}

/**
 * Merges the pages of one conversation again after each change. What arrives changes only the newest
 * page, and whoever reads back adds one at the end: a long history between is not gone through.
 */
export function createPageMerge(): (pages: readonly MessagePage[]) => readonly ChatMessage[] {
  let older: readonly MessagePage[] = []
  let history: readonly ChatMessage[] = []

  return (pages) => {
    const [newest, ...rest] = pages
    if (!newest) return []
    const isKept = older.every((page, index) => page === rest[index])
    const added = rest.slice(older.length)
    if (!isKept || added.length > 0) {
      older = rest
      history = (isKept && joined(mergeMessagePages(added), history)) || mergeMessagePages(rest)
    }
    return joined(history, mergeMessagePages([newest])) ?? mergeMessagePages(pages)
  }
}

/**
 * The last message that is not deleted. A long history is not gone through for it when the highest
 * sequence that can be in it is given.
 */
export function newestMessage(
  pages: readonly MessagePage[],
  knownUpTo = Number.POSITIVE_INFINITY,
): ChatMessage | undefined {
  let newest: ChatMessage | undefined
  for (const { byId } of pages) {
    for (const message of Object.values(byId)) {
      if (!message.deletedAt && (!newest || bySendingOrder(newest, message) < 0)) newest = message
    }
    if (newest && (newest.serverSeq ?? 0) >= knownUpTo) break
  }
  return newest
}

export function findMessage(
  pages: readonly MessagePage[],
  messageId: string,
): ChatMessage | undefined {
  return pages.find(({ byId }) => isKeyOf(byId, messageId))?.byId[messageId]
}

/** Messages that the function returns as they are keep their identity, and so do their pages. */
export const mapPageMessages: (
  page: MessagePage,
  change: (message: ChatMessage) => ChatMessage,
) => MessagePage = mapOrderedMap

export const filterPageMessages: (
  page: MessagePage,
  test: (message: ChatMessage) => boolean,
) => MessagePage = filterOrderedMap

/** Changes one message, wherever it is held. The same pages when none holds it. */
export function changeMessage(
  pages: MessagePage[],
  messageId: string,
  change: (message: ChatMessage) => ChatMessage,
): MessagePage[] {
  let changed = false
  const next = pages.map((page) => {
    const message = lookUp(page.byId, messageId)
    const now = message && change(message)
    if (!now || now === message) return page
    changed = true
    return { ...page, byId: { ...page.byId, [messageId]: now } }
  })
  return changed ? next : pages
}

export function removeMessages(pages: MessagePage[], ids: ReadonlySet<string>): MessagePage[] {
  return pages.map((page) => removeOrderedIds(page, ids))
}

/** Puts messages that no page holds into the newest one, or in front of it once it is full. */
export function addMessages(pages: MessagePage[], messages: readonly ChatMessage[]): MessagePage[] {
  const [newest, ...older] = pages
  if (!newest || messages.length === 0) return pages
  // Each live message copies its page: that must not take longer the longer a chat stays open.
  if (newest.orderedIds.length < FULL_PAGE) return [upsertOrderedMap(newest, ...messages), ...older]
  const { completeUpTo: seq, ...closed } = newest
  return [{ ...toOrderedMap(messages), hasMore: true, completeUpTo: seq }, closed, ...older]
}

/**
 * Messages as the service sends them: known ones are replaced where they are, new ones join the
 * newest page. One call for everything that arrives together.
 */
export function applyServerMessages(
  pages: MessagePage[],
  messages: readonly ChatMessage[],
): MessagePage[] {
  const known = new Map<MessagePage, ChatMessage[]>()
  const added: ChatMessage[] = []
  for (const message of messages) {
    const holder = pages.find(({ byId }) => isKeyOf(byId, message._id))
    const group = holder ? (known.get(holder) ?? []) : added
    group.push(message)
    if (holder) known.set(holder, group)
  }
  const replaced = known.size
    ? pages.map((page) => upsertOrderedMap(page, ...(known.get(page) ?? [])))
    : pages
  return addMessages(replaced, added)
}

/** What a deletion for everyone leaves of a message. */
export function tombstone(message: ChatMessage, deletedAt: string): ChatMessage {
  return { ...message, text: '', attachments: [], reactions: [], deletedAt }
}

export function highestSeq(messages: Iterable<ChatMessage>): number {
  let highest = 0
  for (const { serverSeq = 0 } of messages) highest = Math.max(highest, serverSeq)
  return highest
}

/** Infinite where there is no message. */
export function lowestSeq(messages: Iterable<ChatMessage>): number {
  let lowest = Number.POSITIVE_INFINITY
  for (const { serverSeq = lowest } of messages) lowest = Math.min(lowest, serverSeq)
  return lowest
}

/** Infinite as long as no message is loaded. */
export const oldestSeq = (pages: readonly MessagePage[]): number =>
  Math.min(...pages.map(({ byId }) => lowestSeq(Object.values(byId))))

/** Messages below this sequence belong to pages that are not loaded. */
export function loadedFrom(pages: readonly MessagePage[]): number {
  return pages[pages.length - 1]?.nextSeq ?? 0
}

/** 0 as long as nothing is known. */
export function completeUpTo(pages: readonly MessagePage[] | undefined): number {
  return pages?.[0]?.completeUpTo ?? 0
}

export function raiseCompleteUpTo(pages: MessagePage[], seq: number): MessagePage[] {
  const [newest, ...older] = pages
  if (!newest || seq <= completeUpTo(pages)) return pages
  return [{ ...newest, completeUpTo: seq }, ...older]
}
