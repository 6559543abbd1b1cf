import { memo, useCallback } from 'react'
import { useParams } from 'react-router'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useConversationRouteSync } from '../list/use-conversation-route-sync.ts'
import { ChatPane } from './ChatPane.tsx'
import { ConferenceTakeover } from './ConferenceTakeover.tsx'
import { EmptyPane } from './EmptyPane.tsx'
import { MissingConversation } from './MissingConversation.tsx'
import { useAddressedConversation } from './use-addressed-conversation.ts'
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
  const addressed = useAddressedConversation(conversationId)
  const { conversation, missing, retry } = addressed
  if (!conversation) return <MissingConversation state={missing} onRetry={retry} />
  return (
    <ConferenceTakeover conversation={conversation}>
      <Pane conversation={conversation} isAwaited={addressed.isAwaited} />
    </ConferenceTakeover>
  )
}

interface PaneProps {
  conversation: Conversation
  isAwaited: boolean
}

const Pane = memo(function Pane({ conversation, isAwaited }: PaneProps) {
  return (
    <div className="size-full bg-mat">
      <ChatPane
        conversationId={conversation.conversationId}
        chatType={conversation.type}
        participants={conversation.participants.map((person) => person.userId)}
        conversation={conversation}
        isAwaited={isAwaited}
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
