import type { Query, QueryClient } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { ChatMessage } from '#core/records/message.ts'
import type { MessagePageFetcher } from '../conversations/message-page-fetcher.ts'
import type { DeletedMessages } from './deleted-messages.ts'
import { cachedMessagePages, messageListEntry, updateMessagePages } from './message-cache.ts'
import {
  completeUpTo,
  filterPageMessages,
  findMessage,
  type MessagePage,
  mergeMessagePages,
  oldestSeq,
} from './message-pages.ts'
import {
  applyReading,
  isFarAhead,
  type Reading,
  renewHeld,
  toMessagePage,
} from './message-readings.ts'
import { sentAt, toOrderedMap } from './ordered-messages.ts'
import type { ServiceClock } from './service-clock.ts'

/** A live message may be known here before the service's readings hold it. */
const READINGS_LAG_MS = 120_000
/** Fewer than one reading brings, so that opening the chat again takes a single one. */
const KEPT_WHEN_CLOSED = 30

interface MessageReadsParts {
  cache: QueryClient
  clock: ServiceClock
  fetcher: MessagePageFetcher
  deleted: Pick<DeletedMessages, 'isRecentlyDeleted'>
  /** Whether somebody has a place in the list, which therefore must not begin anew. */
  isReadBack(conversationId: string): boolean
}

/** How a conversation's messages come into the cache, and stay true there. */
export function createMessageReads(parts: MessageReadsParts) {
  const { cache, clock, fetcher, deleted, isReadBack } = parts
  const loadingOlder = new Map<string, Promise<void>>()

  const mayBeNewer = (message: ChatMessage) => clock.now() - sentAt(message) <= READINGS_LAG_MS

  async function fetchStretch(conversationId: string, beforeSeq?: number | null): Promise<Reading> {
    const entry = messageListEntry(cache, conversationId)
    const askedAt = clock.now()
    const { messages, nextSeq } = await fetcher.fetchPage(conversationId, beforeSeq)
    clock.check(messages, askedAt)
    // The next person on this device may read the same chat, but not with the eyes of the one before.
    if (messageListEntry(cache, conversationId) !== entry) throw new Error('Nobody waits for this')
    return { messages, nextSeq: messages.length > 0 ? nextSeq : null, beforeSeq }
  }

  function apply(
    conversationId: string,
    pages: MessagePage[],
    before: readonly MessagePage[],
    reading: Reading,
  ): MessagePage[] {
    const mayBeginAnew = !isReadBack(conversationId)
    return applyReading(pages, before, withoutDeleted(reading), { mayBeNewer, mayBeginAnew })
  }

  const withoutDeleted = (reading: Reading): Reading => ({
    ...reading,
    messages: reading.messages.filter(({ _id }) => !deleted.isRecentlyDeleted(_id)),
  })

  /** The newest messages, and as many older ones as are loaded already, unless those lie far back. */
  async function fetchAllLoaded(conversationId: string, pages: readonly MessagePage[]) {
    const oldest = oldestSeq(pages)
    const reading = await fetchStretch(conversationId)
    if (isFarAhead(pages, reading)) return reading
    while (reading.nextSeq && reading.nextSeq > oldest) {
      const { messages, nextSeq } = await fetchStretch(conversationId, reading.nextSeq)
      reading.messages.push(...messages)
      reading.nextSeq = nextSeq
    }
    return reading
  }

  async function read(conversationId: string): Promise<MessagePage[]> {
    const before = cachedMessagePages(cache, conversationId) ?? []
    const reading = await fetchAllLoaded(conversationId, before)
    const pages = cachedMessagePages(cache, conversationId) ?? []
    return apply(conversationId, pages, before, reading)
  }

  async function readOlder(conversationId: string): Promise<void> {
    const pages = cachedMessagePages(cache, conversationId)
    const last = pages?.[pages.length - 1]
    if (!last?.hasMore) return
    const reading = await fetchStretch(conversationId, last.nextSeq)
    const page = toMessagePage(withoutDeleted(reading))
    updateMessagePages(cache, conversationId, (now) => {
      // The pages may have been read again, and end elsewhere.
      if (now[now.length - 1]?.nextSeq !== last.nextSeq) return now
      return [...now, filterPageMessages(page, ({ _id }) => !findMessage(now, _id))]
    })
  }

  return {
    /** What `useQuery` and `prefetchQuery` need to read a conversation. */
    query: (conversationId: string) => ({
      queryKey: queryKeys.messages.list(conversationId),
      queryFn: () => read(conversationId),
      staleTime: 300_000,
      gcTime: 1_800_000,
      // Nothing keeps the messages of a closed chat up to date.
      refetchOnMount: 'always' as const,
      // An open chat reads by itself what it has missed. All that is loaded may be very much.
      meta: { keepsItself: true },
      refetchOnReconnect: ({ state }: Query<MessagePage[]>) => state.data === undefined,
      refetchOnWindowFocus: ({ state }: Query<MessagePage[]>) => state.data === undefined,
      // Unchanged messages keep their identity already.
      structuralSharing: false as const,
    }),

    /** Loads the next older page, once at a time. */
    loadOlder(conversationId: string): Promise<void> {
      let loading = loadingOlder.get(conversationId)
      if (!loading) {
        loading = readOlder(conversationId).finally(() => loadingOlder.delete(conversationId))
        loadingOlder.set(conversationId, loading)
      }
      return loading
    },

    /** The loading of an older page; nothing while none is on its way. */
    olderOnItsWay: (conversationId: string) => loadingOlder.get(conversationId),

    /**
     * Reads one page of a loaded conversation again, the newest one or the one that ends before a
     * sequence: nothing else brings edits, deletions and reactions that were missed. Returns what
     * the service holds there.
     */
    async readAgain(conversationId: string, beforeSeq?: number): Promise<ChatMessage[]> {
      const before = cachedMessagePages(cache, conversationId) ?? []
      const reading = await fetchStretch(conversationId, beforeSeq)
      updateMessagePages(cache, conversationId, (pages) =>
        apply(conversationId, pages, before, reading),
      )
      return reading.messages
    },

    /**
     * Brings the loaded messages of the page that ends before a sequence up to date, and loads no
     * others. Returns the sequence below which that is still to be done.
     */
    async renewOlder(conversationId: string, beforeSeq: number): Promise<number> {
      const before = cachedMessagePages(cache, conversationId) ?? []
      const reading = await fetchStretch(conversationId, beforeSeq)
      const now = cachedMessagePages(cache, conversationId) ?? []
      // What has changed meanwhile is left as it is, and may still lack what was missed.
      const hasChanged = reading.messages.some(
        ({ _id }) => findMessage(now, _id) !== findMessage(before, _id),
      )
      updateMessagePages(cache, conversationId, (pages) =>
        renewHeld(pages, before, withoutDeleted(reading), mayBeNewer),
      )
      return hasChanged ? beforeSeq : (reading.nextSeq ?? 0)
    },

    /** Drops the older messages of a chat that nobody shows any more: opening it reads all that is loaded. */
    trim(conversationId: string): void {
      if (messageListEntry(cache, conversationId)?.isActive()) return
      updateMessagePages(cache, conversationId, (pages) => {
        const messages = mergeMessagePages(pages)
        if (messages.length <= KEPT_WHEN_CLOSED) return pages
        const kept = messages.slice(-KEPT_WHEN_CLOSED)
        const nextSeq = kept[0]?.serverSeq
        const page = { ...toOrderedMap(kept), hasMore: true, nextSeq }
        return nextSeq ? [{ ...page, completeUpTo: completeUpTo(pages) }] : pages
      })
    },
  }
}

export type MessageReads = ReturnType<typeof createMessageReads>
