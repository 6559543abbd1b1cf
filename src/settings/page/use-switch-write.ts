import { type QueryKey, useIsMutating, useMutation } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { useAuthStore } from '#core/session/page-session.ts'

/**
 * Saves what a switch has changed, and lets the service's answer replace the read: the switch moves
 * only then. A write counts as pending also in a sheet that was closed and opened meanwhile.
 */
export function useSwitchWrite<Change>(
  queryKey: QueryKey,
  save: (change: Change) => Promise<object | null>,
) {
  const write = useMutation({
    mutationKey: queryKey,
    // Without a network it would otherwise wait in silence, and hold every switch.
    networkMode: 'always',
    async mutationFn(change: Change) {
      const { userId } = useAuthStore.getState()
      const answer = await save(change)
      if (!answer || useAuthStore.getState().userId !== userId) return
      // A read that left earlier would put the switch back.
      void queryClient.cancelQueries({ queryKey })
      queryClient.setQueryData(queryKey, answer)
    },
    // The answer may have been lost, or have named only a part of what is held.
    onSettled: () => void queryClient.invalidateQueries({ queryKey }),
  })
  return {
    send: write.mutate,
    isPending: useIsMutating({ mutationKey: queryKey }) > 0,
    /** The last change, if it is not known to be saved. */
    failed: write.isError ? write.variables : undefined,
  }
}
