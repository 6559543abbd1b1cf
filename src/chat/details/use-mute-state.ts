import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import {
  conversationSettingsApi,
  type MuteDuration,
  type MuteState,
} from '#realtime/conversations/conversations-client.ts'
import { muteQueryKey } from '#realtime/live/mute-state.ts'
import { setConversationMuteState } from '#realtime/live/notify-level.ts'

const FRESH_MS = 30_000

/** What decides about notices has to know as soon as a screen does. */
function record(conversationId: string, mute: MuteState): MuteState {
  setConversationMuteState(conversationId, mute.muted === true, mute.muteUntil)
  return mute
}

/** Whether a conversation is muted, and until when; undefined while nobody knows. */
export function useMuteState(conversationId: string): MuteState | undefined {
  return useQuery({
    queryKey: muteQueryKey(conversationId),
    queryFn: async () =>
      record(conversationId, await conversationSettingsApi.getMute(conversationId)),
    staleTime: FRESH_MS,
  }).data
}

export async function changeMute(conversationId: string, duration: MuteDuration): Promise<void> {
  const mute = await conversationSettingsApi.setMute(conversationId, duration)
  // A read that is still on its way would bring back what was before.
  await queryClient.cancelQueries({ queryKey: muteQueryKey(conversationId) })
  queryClient.setQueryData(muteQueryKey(conversationId), record(conversationId, mute))
}
