import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { CallRecord } from '#core/records/call.ts'
import { fetchActiveCall } from './calls-client.ts'

/** The call that runs in a conversation. All messages about calls there share one reading. */
export function useActiveCall(conversationId: string, enabled: boolean): CallRecord | null {
  const { data } = useQuery({
    queryKey: queryKeys.calls.active(conversationId),
    queryFn: () => fetchActiveCall(conversationId),
    enabled,
    staleTime: 15_000,
    refetchOnWindowFocus: true,
    retry: false,
  })
  return (enabled && data) || null
}

export function invalidateActiveCall(conversationId: string | undefined): void {
  if (!conversationId) return
  void queryClient.invalidateQueries({ queryKey: queryKeys.calls.active(conversationId) })
}
