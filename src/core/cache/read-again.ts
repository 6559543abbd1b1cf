import type { QueryKey } from '@tanstack/react-query'
import { queryClient } from './query-client.ts'

interface AgainOptions {
  /** What is shown is known to be wrong: it stays until the answer comes, but not after a failure. */
  outdated?: boolean
}

/**
 * Reads everything below a key again, wherever it is shown, because something was written. A read that
 * is already on its way may not know of that. Never fails, and is over when its reads are.
 */
export async function readAgain(
  queryKey: QueryKey,
  { outdated = false }: AgainOptions = {},
): Promise<void> {
  const cache = queryClient.getQueryCache()
  void queryClient.invalidateQueries({ queryKey, refetchType: 'none' })
  const shown = cache.findAll({ queryKey, type: 'active' })
  await Promise.all(
    shown.map(async (query) => {
      void query.cancel({ silent: true })
      await query.fetch().catch(() => undefined)
      if (outdated && query.state.status === 'error') query.setState({ data: undefined })
    }),
  )
}

/**
 * Reads what is held under a key again, to learn what is true now. Fails where that cannot be learned: without a
 * network the cache only waits, and goes on holding what it read before.
 */
export async function readNow<Data>(queryKey: QueryKey): Promise<Data> {
  await queryClient.refetchQueries({ queryKey, exact: true }, { throwOnError: true })
  const { data, fetchStatus } = queryClient.getQueryState<Data>(queryKey) ?? {}
  if (data === undefined || fetchStatus === 'paused') throw new Error('It could not be read')
  return data
}
