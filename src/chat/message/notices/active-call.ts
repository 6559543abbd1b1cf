import { useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { CallRecord } from '#core/records/call.ts'
import { pathSegment } from '#lib/path-segment.ts'

/** The call that goes on in a conversation. A question that fails counts as none. */
async function fetchActiveCall(conversationId: string): Promise<CallRecord | null> {
  try {
    const url = `${apiBaseUrl}/calls/active/${pathSegment(conversationId)}`
    const { data } = await apiClient.get<{ call?: CallRecord | null }>(url)
    return data?.call ?? null
  } catch {
    return null
  }
}

/** All calls that a conversation tells of share one reading. */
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
