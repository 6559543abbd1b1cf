import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { muteQueryKey } from '#realtime/chat/mute-state.ts'
import { setConversationMuteState } from '#realtime/chat/notify-level.ts'
import {
  conversationSettingsApi,
  type MuteState,
} from '#realtime/conversations/conversations-client.ts'

const FRESH_MS = 30_000

/** Passes the state on to what decides about notices, which has to know it as soon as a screen does. */
export function recordMute(conversationId: string, { muted, muteUntil }: MuteState): void {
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
    if (data) recordMute(conversationId, data)
  }, [conversationId, data])
  return data
}
