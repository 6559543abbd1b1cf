import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import {
  conversationSettingsApi,
  type MuteDuration,
  type MuteState,
} from '#realtime/conversations/conversations-client.ts'
import { muteQueryKey } from '#realtime/live/mute-state.ts'
import { setConversationMuteState } from '#realtime/live/notify-level.ts'

const FRESH_MS = 30_000

/** What decides about notices has to know as soon as a screen does. */
function record(conversationId: string, { muted, muteUntil }: MuteState): void {
  setConversationMuteState(conversationId, muted === true, muteUntil)
}

/** Whether a conversation is muted, and until when; undefined while nobody knows. */
export function useMuteState(conversationId: string): MuteState | undefined {
  const { data } = useQuery({
    queryKey: muteQueryKey(conversationId),
    queryFn: () => conversationSettingsApi.getMute(conversationId),
    staleTime: FRESH_MS,
  })
  useEffect(() => {
    if (data) record(conversationId, data)
  }, [conversationId, data])
  return data
}

export async function changeMute(conversationId: string, duration: MuteDuration): Promise<void> {
  const isSamePerson = samePersonCheck()
  const mute = await conversationSettingsApi.setMute(conversationId, duration)
  // Whoever has signed in meanwhile may be in the same conversation.
  if (!isSamePerson()) return
  // A read that is still on its way would bring back what was before.
  await queryClient.cancelQueries({ queryKey: muteQueryKey(conversationId) })
  queryClient.setQueryData(muteQueryKey(conversationId), mute)
  record(conversationId, mute)
}
