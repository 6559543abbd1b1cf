import type { QueryClient } from '@tanstack/react-query'
import type { MuteState } from '../conversations/conversations-client.ts'

const FRESH_MS = 30_000

export const muteQueryKey = (conversationId: string) => ['chat-v2', 'mute', conversationId] as const

/** Whether the conversation is muted, as the service tells; null without an answer. */
export async function readMuteState(
  conversationId: string,
  cache: QueryClient,
  getMute: (conversationId: string) => Promise<MuteState>,
): Promise<MuteState | null> {
  try {
    return await cache.fetchQuery({
      queryKey: muteQueryKey(conversationId),
      queryFn: () => getMute(conversationId),
      staleTime: FRESH_MS,
      retry: false,
    })
  } catch {
    return null
  }
}
