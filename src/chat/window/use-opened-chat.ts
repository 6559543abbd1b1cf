import { useEffect, useLayoutEffect } from 'react'
import { setConversationUnread } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'

/** Every window begins with nothing selected, edited or answered, and what it shows counts as read. */
export function useOpenedChat(conversationId: string): void {
  // Before the paint: what was left over from the last chat must not be seen in this one.
  useLayoutEffect(() => useChatUiStore.getState().resetAll(), [])

  useEffect(() => {
    setConversationUnread(queryClient, conversationId, 0)
    return () => leaveConference(conversationId)
  }, [conversationId])
}

function leaveConference(conversationId: string): void {
  const { getConferenceActive, cleanupConference, setConferenceActive } = useChatUiStore.getState()
  if (!getConferenceActive(conversationId)) return
  console.log(`[ChatWindow] Leaving conference in ${conversationId} due to navigation`)
  cleanupConference(conversationId)
  setConferenceActive(conversationId, false)
}
