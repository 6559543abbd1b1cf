import { useInfiniteQuery } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { readNow } from '#core/cache/read-again.ts'
import { CannotTellError } from '#core/writes/press.ts'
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

interface Thread {
  pages: EventCommentPage[]
}

/** Reads the thread again, as far back as it was read. */
export async function readCommentsAgain(roomId: string, eventId: string): Promise<EventComment[]> {
  return flattenEventComments((await readNow<Thread>(eventCommentsKey(roomId, eventId))).pages)
}

export async function isCommentRemoved(roomId: string, eventId: string, commentId: string) {
  const comments = await readCommentsAgain(roomId, eventId)
  const comment = comments.find((one) => one.commentId === commentId)
  // What is removed stays listed. This one was pushed out of what is read, by newer ones.
  if (!comment) throw new CannotTellError()
  return comment.removed
}

/**
 * What stands in the thread. Until one's own last comment was read, what is shown does not do: that comment would
 * later pass for a new one with the same words, which never arrived.
 */
export async function knownComments(roomId: string, eventId: string): Promise<EventComment[]> {
  const shown = queryClient.getQueryState<Thread>(eventCommentsKey(roomId, eventId))
  if (!shown?.data || shown.isInvalidated) return readCommentsAgain(roomId, eventId)
  return flattenEventComments(shown.data.pages)
}
