import type { QueryClient } from '@tanstack/react-query'
import type { NotifyLevels } from './notify-level.ts'

/** A conversation's mute as the service tells it. */
export interface MuteAnswer {
  muted?: boolean
  muteUntil?: string | null
}

const FRESH_MS = 30_000

export const muteQueryKey = (conversationId: string) => ['chat-v2', 'mute', conversationId] as const

/** Learns whether the conversation is muted; without an answer, what was known stays. */
export async function learnMuteState(
  conversationId: string,
  cache: QueryClient,
  levels: Pick<NotifyLevels, 'setConversationMuteState'>,
  getMute: (conversationId: string) => Promise<MuteAnswer>,
): Promise<void> {
  try {
    const answer = await cache.fetchQuery({
      queryKey: muteQueryKey(conversationId),
      queryFn: () => getMute(conversationId),
      staleTime: FRESH_MS,
      retry: false,
    })
    levels.setConversationMuteState(conversationId, answer?.muted === true, answer?.muteUntil)
  } catch {
    // Rather a notice too many than a message that nobody notices.
  }
}
