import type { InfiniteData, QueryClient } from '@tanstack/react-query'
import { setConversationPreview } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { cachedMessagePages, messageListEntry } from '../messages/message-cache.ts'
import {
  completeUpTo,
  findMessage,
  type MessagePage,
  newestMessage,
} from '../messages/message-pages.ts'

type SharedMedia = InfiniteData<{ items: { messageId: string }[] }>

const LINK = /https?:\/\//i
/** Added to the end of a message, so that it is over by the service's clock, too. */
const EXPIRY_MARGIN_MS = 2000

interface ElsewhereParts {
  cache: QueryClient
  clock: Clock
  /** Whether the message is known to be deleted or over, loaded or not. */
  isGone(messageId: string): boolean
  /** The highest sequence that the conversation is known to have. */
  heardUpTo(): number
  attachmentText(): string
}

/**
 * The conversation list and the shared media show something of a conversation's messages, too. They
 * follow the loaded pages, whoever changes those: an event, a reading, the person, or the time.
 */
export function createShownElsewhere(conversationId: string, parts: ElsewhereParts) {
  const { cache, clock } = parts
  const lists = { queryKey: queryKeys.conversations.lists() }
  const media = { queryKey: queryKeys.files.chatV2Media(conversationId), exact: true }
  const pages = () => cachedMessagePages(cache, conversationId)

  let followed = pages()
  let last = followed && newestMessage(followed)
  /** Whether the chat was read since it opened: what was kept of it is older than the list. */
  let isRead = false

  /** What the list says of a message; empty for the kinds that only the service can put into words. */
  function wordsOf(message: ChatMessage | undefined): string {
    if (message?.type !== 'text') return ''
    return message.attachments.length > 0 ? parts.attachmentText() : message.text
  }

  function followPreview(now: MessagePage[], isFirstReading: boolean): void {
    const newest = newestMessage(now, Math.max(parts.heardUpTo(), completeUpTo(now)))
    const isSame = newest?._id === last?._id && newest?.text === last?.text
    if (isSame && !isFirstReading) return
    // Missed messages come after those that arrived since.
    if (Math.max(completeUpTo(now), newest?.serverSeq ?? 0) < parts.heardUpTo()) return
    const isTakenBack = !isSame && (newest?.serverSeq ?? 0) <= (last?.serverSeq ?? -1)
    last = newest

    const preview = { text: wordsOf(newest), createdAt: newest?.createdAt }
    if (preview.text || isTakenBack) {
      const isListed = setConversationPreview(cache, conversationId, preview)
      // A reading that is on its way may bring back what was there before.
      const isAtRisk = isTakenBack && cache.isFetching(lists) > 0
      if (isListed && preview.text && !isAtRisk) return
    }
    if (!isFirstReading) void cache.invalidateQueries(lists)
  }

  function dropGoneMedia(): void {
    const entry = cache.getQueryCache().find<SharedMedia>(media)
    const data = entry?.state.data
    const held = pages() ?? []
    const isLeft = ({ messageId }: { messageId: string }) =>
      !parts.isGone(messageId) && !findMessage(held, messageId)?.deletedAt
    if (!data || data.pages.every(({ items }) => items.every(isLeft))) return
    const left = data.pages.map((page) => ({ ...page, items: page.items.filter(isLeft) }))
    // A deletion may yet fail: whoever looks next reads again.
    entry.setState({ data: { ...data, pages: left }, isInvalidated: true })
  }

  const stopWatching = cache.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated') return
    const isAnswer = event.action.type === 'success'
    const now = pages()
    if (now && now !== followed && event.query === messageListEntry(cache, conversationId)) {
      followed = now
      followPreview(now, isAnswer && !isRead)
      isRead ||= isAnswer
      dropGoneMedia()
    } else if (isAnswer) dropGoneMedia()
  })

  const readMediaAgain = () => void cache.invalidateQueries(media)

  return {
    dropGoneMedia,
    readMediaAgain,
    /** Messages have arrived live. An edit may have taken a link away. */
    hear(messages: readonly ChatMessage[]): void {
      const shares = ({ attachments, text, editedAt }: ChatMessage) =>
        attachments.length > 0 || editedAt || LINK.test(text)
      if (messages.some(shares)) readMediaAgain()
    },
    stop(): void {
      stopWatching()
      // Nobody tells a closed chat that its last message is over.
      const remainingMs = Date.parse(last?.expiresAt ?? '') - clock.now()
      if (Number.isNaN(remainingMs)) return
      clock.setTimeout(() => void cache.invalidateQueries(lists), remainingMs + EXPIRY_MARGIN_MS)
    },
  }
}
