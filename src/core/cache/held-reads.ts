import type { QueryClient, QueryKey } from '@tanstack/react-query'

/**
 * Changes what the page holds of a read, after a write that the service has made. Only what is held: after
 * a sign-out nothing is, and nothing may come back.
 */
export async function changeHeld<Data>(
  cache: QueryClient,
  queryKey: QueryKey,
  change: (held: Data) => Data,
): Promise<void> {
  const wasReading = cache.isFetching({ queryKey, exact: true }) > 0
  // A read that set out before the write would bring the old state back.
  await cache.cancelQueries({ queryKey })
  const query = cache.getQueryCache().find<Data>({ queryKey })
  const held = query?.state.data
  // Past `setQueryData`: what is old, or could not be read again, is no newer for this change.
  if (held !== undefined) query?.setState({ data: change(held) })
  // A screen that has just lost its read would wait for ever, or go on showing what is old.
  if (held === undefined || wasReading) void cache.refetchQueries({ queryKey, type: 'active' })
}

/** Keeps an answer that is newer than what the page holds. */
export async function keepAnswer<Data>(
  cache: QueryClient,
  queryKey: QueryKey,
  answer: Data,
): Promise<Data> {
  // Not awaited: what the caller changes next has to be drawn together with the answer.
  void cache.cancelQueries({ queryKey })
  // Also where nothing is held yet: a screen that was opened meanwhile has just lost its first read.
  if (cache.getQueryState(queryKey)) cache.setQueryData(queryKey, answer)
  return answer
}
