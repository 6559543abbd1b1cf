import { infiniteQueryOptions, useInfiniteQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useAccessToken } from '#core/session/page-session.ts'
import { conversationsRestApi } from '#realtime/conversations/conversations-client.ts'
import { flattenSharedMedia, type SharedMediaItem } from './shared-media.ts'

const PAGE_SIZE = 50
const FRESH_MS = 60_000
const KEPT_MS = 600_000

/** What was shared in a conversation, page by page, the newest first. */
function sharedMediaQuery(conversationId: string) {
  return infiniteQueryOptions({
    queryKey: queryKeys.files.chatV2Media(conversationId),
    queryFn: ({ pageParam }) =>
      conversationsRestApi.getMedia<SharedMediaItem>(conversationId, {
        beforeSeq: pageParam,
        limit: PAGE_SIZE,
      }),
    initialPageParam: undefined as number | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor ?? undefined,
    select: flattenSharedMedia,
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
  })
}

export function useSharedMedia(conversationId: string) {
  const isSignedIn = useAccessToken() !== null
  return useInfiniteQuery({
    ...sharedMediaQuery(conversationId),
    enabled: isSignedIn && conversationId !== '',
  })
}

export type SharedMediaRead = ReturnType<typeof useSharedMedia>
