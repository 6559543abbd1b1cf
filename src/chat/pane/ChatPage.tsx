import { memo, useCallback, useEffect, useMemo, useState } from 'react'
import { useParams } from 'react-router'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { forgetRemovedGroup, isRemovedGroup } from '../details/group/removed-groups.ts'
import { conversationsToShow } from '../list/use-chat-list.ts'
import { useConversationRouteSync } from '../list/use-conversation-route-sync.ts'
import { ChatPane } from './ChatPane.tsx'
import { ConferenceTakeover } from './ConferenceTakeover.tsx'
import { directConversationFromId } from './direct-conversation.ts'
import { EmptyPane } from './EmptyPane.tsx'
import { MissingConversation } from './MissingConversation.tsx'
import { useShownConversation } from './use-shown-conversation.ts'
import '../texts.ts'

/** The conversation that the page's address names. */
export function ChatPage() {
  const { conversationId } = useParams()
  useConversationRouteSync()
  return conversationId ? (
    <OpenConversation key={conversationId} conversationId={conversationId} />
  ) : (
    <EmptyPane />
  )
}

function OpenConversation({ conversationId }: { conversationId: string }) {
  const userId = useAuthStore((state) => state.userId)
  const { data, isError, isPaused, refetch } = useConversationList()
  const listed = useMemo(
    () =>
      // Whatever somebody looks for in the list, the open conversation stays.
      conversationsToShow(data?.conversations ?? [], '', userId).find(
        (each) => each.conversationId === conversationId,
      ),
    [data, userId, conversationId],
  )
  const unlisted = useMemo(
    () => directConversationFromId(conversationId, userId),
    [conversationId, userId],
  )
  const conversation = useShownConversation(listed ?? unlisted)

  // Only when it appears: the list may still hold a group for a moment after a removal.
  const isThere = conversation !== null
  useEffect(() => {
    if (isThere) forgetRemovedGroup(conversationId)
  }, [isThere, conversationId])

  // Until then it may be newer than the list.
  const [isSought, setSought] = useState(false)
  const mustSeek = data !== undefined && !isThere && !isSought
  useEffect(() => {
    if (mustSeek) void refetch().then(() => setSought(true))
  }, [mustSeek, refetch])

  if (!conversation) {
    const isRemoved = data && isRemovedGroup(conversationId)
    const isSeeking = !data || !isSought
    const unheard = isError || isPaused ? 'failed' : isSeeking ? 'loading' : 'unknown'
    const state = isRemoved ? 'removed' : unheard
    return <MissingConversation state={state} onRetry={() => void refetch()} />
  }
  return (
    <ConferenceTakeover conversation={conversation}>
      <Pane conversation={conversation} />
    </ConferenceTakeover>
  )
}

const Pane = memo(function Pane({ conversation }: { conversation: Conversation }) {
  return (
    <div className="size-full bg-mat">
      <ChatPane
        conversationId={conversation.conversationId}
        chatType={conversation.type}
        participants={conversation.participants.map((person) => person.userId)}
        conversation={conversation}
        onStartCall={useCallStarter(conversation)}
      />
    </div>
  )
})

function useCallStarter({ conversationId, type }: Conversation) {
  const startCall = useStartCall()
  const isChannel = type === 'channel'
  return useCallback(
    (kind: CallKind) => {
      if (isChannel) useChatUiStore.getState().setConferenceActive(conversationId, true)
      else void startCall?.({ conversationId, kind })
    },
    [conversationId, isChannel, startCall],
  )
}
