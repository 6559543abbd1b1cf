import { useQuery } from '@tanstack/react-query'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { useAccessToken } from '#core/session/page-session.ts'
import { createPageHolder } from './held-pages.ts'
import { createPageMerge, type MessagePage } from './message-pages.ts'
import { messageReads, watchExpiry } from './page-messages.ts'
import { isPassing, onRest } from './reading-back.ts'

function useMessagesQuery(conversationId: string) {
  const token = useAccessToken()
  return useQuery({
    ...messageReads.query(conversationId),
    enabled: token !== null && conversationId !== '',
    select: useHeldPages(conversationId),
  })
}

/** Chooses anew what to show when the list has come to rest. */
function useHeldPages(conversationId: string): (pages: MessagePage[]) => MessagePage[] {
  const [lastRest, setLastRest] = useState<object | null>(null)
  const holder = useMemo(() => createPageHolder(() => isPassing(conversationId)), [conversationId])
  useEffect(
    () =>
      onRest((id) => {
        if (id === conversationId && holder.isHolding()) setLastRest({})
      }),
    [conversationId, holder],
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new function is asked again.
  return useCallback((pages) => holder.show(pages), [holder, lastRest])
}

/** An open conversation's messages, from old to new. */
export function useConversationMessages(conversationId: string) {
  const { data: pages, isPending, isLoadingError, refetch } = useMessagesQuery(conversationId)
  const [merge] = useState(createPageMerge)
  const messages = useMemo(() => merge(pages ?? []), [merge, pages])
  const [isLoadingMore, setLoadingMore] = useState(false)
  const loadOlderMessages = useCallback(() => {
    setLoadingMore(true)
    // Drawn together with the messages: a drawing of its own would hold up whoever scrolls.
    const end = () => setLoadingMore(false)
    messageReads.loadOlder(conversationId).then(end, end)
  }, [conversationId])

  useEffect(() => {
    if (!conversationId) return undefined
    const stopWatching = watchExpiry(conversationId)
    return () => {
      stopWatching()
      messageReads.trim(conversationId)
    }
  }, [conversationId])

  return {
    messages,
    isLoading: isPending,
    /** Nothing could be read. What has been read once stays, whatever becomes of later readings. */
    isError: isLoadingError,
    retry: useCallback(() => void refetch(), [refetch]),
    hasMoreOlder: pages?.[pages.length - 1]?.hasMore ?? false,
    /** Does nothing at the beginning, nor while a page is on its way. */
    loadOlderMessages,
    isLoadingMore,
  }
}
