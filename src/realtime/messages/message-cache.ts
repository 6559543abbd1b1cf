import { hashKey, type QueryClient } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { MessagePage } from './message-pages.ts'

/** A conversation's entry in the cache. After a sign-out it is another one, if there is any. */
export function messageListEntry(cache: QueryClient, conversationId: string) {
  const hash = hashKey(queryKeys.messages.list(conversationId))
  return cache.getQueryCache().get<MessagePage[]>(hash)
}

/** What has been read of a conversation; nothing before its first page has come. */
export function cachedMessagePages(
  cache: QueryClient,
  conversationId: string,
): MessagePage[] | undefined {
  return messageListEntry(cache, conversationId)?.state.data
}

/**
 * The one way to change cached messages; a page or event is one call. Before the first page has come
 * there is nothing to change: whatever arrives meanwhile has to be caught up on afterwards.
 */
export function updateMessagePages(
  cache: QueryClient,
  conversationId: string,
  transform: (pages: MessagePage[]) => MessagePage[],
): void {
  const entry = messageListEntry(cache, conversationId)
  const pages = entry?.state.data
  if (!pages?.length) return
  const next = transform(pages)
  // Written past `setQueryData`: that would call the messages fresh though nobody has read them.
  if (next !== pages) entry?.setState({ data: next })
}

/** Reads the conversation lists again. */
export function invalidateConversations(cache: QueryClient): Promise<void> {
  return cache.invalidateQueries({ queryKey: queryKeys.conversations.all })
}
