import { type ReactNode, useEffect } from 'react'
import { GroupMediaPanel } from '#calls/lazy-screens.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { Conversation } from '#core/records/conversation.ts'

interface ConferenceTakeoverProps {
  conversation: Conversation
  children: ReactNode
}

function leaveConference(conversationId: string): void {
  const { getConferenceActive, cleanupConference, setConferenceActive } = useChatUiStore.getState()
  if (!getConferenceActive(conversationId)) return
  console.log(`[ChatWindow] Leaving conference in ${conversationId} due to navigation`)
  cleanupConference(conversationId)
  setConferenceActive(conversationId, false)
}

/** Shows the conference of a group or a channel in place of its chat, while there is one. */
export function ConferenceTakeover({ conversation, children }: ConferenceTakeoverProps) {
  const { conversationId, type } = conversation
  const isActive = useChatUiStore((state) => state.getConferenceActive(conversationId))
  useEffect(() => () => leaveConference(conversationId), [conversationId])
  if (!isActive || (type !== 'group' && type !== 'channel')) return children
  return (
    <GroupMediaPanel
      {...{ conversationId, conversation }}
      onClose={() => useChatUiStore.getState().setConferenceActive(conversationId, false)}
    />
  )
}
