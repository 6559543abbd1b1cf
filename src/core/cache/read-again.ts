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
 * Shows what a write has answered in place of what was read; a read that is still on its way is older.
 * Nothing is kept for a screen that has gone, least of all after a sign-out.
 */
export function showAnswer<Data>(queryKey: QueryKey, answer: Data): void {
  if (!queryClient.getQueryState(queryKey)) return
  void queryClient.cancelQueries({ queryKey, exact: true })
  queryClient.setQueryData(queryKey, answer)
}
