import { useInfiniteQuery } from '@tanstack/react-query'
import type { EventComment, EventCommentPage } from '../../api/event-records.ts'
import { eventCommentsKey } from '../../api/keys.ts'
import { roomsApi } from '../../api/rooms-api.ts'

interface Options {
  staleTime?: number
  refetchInterval?: number
}

/** The newest page first; each further one is older. */
export function useEventComments(roomId: string, eventId: string, options: Options = {}) {
  return useInfiniteQuery({
    queryKey: eventCommentsKey(roomId, eventId),
    queryFn: ({ pageParam }) => roomsApi.eventComments(roomId, eventId, pageParam),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: (page) => page.nextCursor,
    ...options,
  })
}

/** Oldest first, each once: a comment written between two reads can push another onto the next page. */
export function flattenEventComments(pages: readonly EventCommentPage[] = []): EventComment[] {
  const byId = new Map(pages.flatMap(({ comments }) => comments).map((it) => [it.commentId, it]))
  return [...byId.values()]
    .map((comment) => ({ comment, at: Date.parse(comment.createdAt) || 0 }))
    .sort((one, other) => one.at - other.at)
    .map(({ comment }) => comment)
}
