import { useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { chatJumpStore } from '#core/conversation/chat-jump-store.ts'
import { useConversationListStore } from '#core/conversation/conversation-list-store.ts'
import { withAssistantConversation } from '#core/records/assistant-conversation.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ChatPane } from './ChatPane.tsx'
import '../texts.ts'

/** The family's home in the shell with tabs: their talk with the assistant. */
export function AssistantChatPage() {
  const { t } = useTranslation('chat')
  const userId = useAuthStore((state) => state.userId)
  const conversation = useMemo(() => withAssistantConversation([], userId)[0], [userId])
  if (!userId) return <div aria-busy="true" className="size-full" />
  if (!conversation) {
    return (
      <div className="p-gutter">
        <Notice role="status">{t('assistant.noAssistant')}</Notice>
      </div>
    )
  }
  return <AssistantChat key={conversation.conversationId} conversation={conversation} />
}

function AssistantChat({ conversation }: { conversation: Conversation }) {
  const { conversationId, participants } = conversation
  const isNarrow = useIsNarrowScreen()
  const jumpRequest = usePendingJump()

  useEffect(() => {
    const { selectConversation } = useConversationListStore.getState()
    selectConversation(conversationId)
    return () => selectConversation(null)
  }, [conversationId])

  return (
    <main className="mx-auto size-full max-w-[38.75rem] wide:max-w-[47.5rem]">
      <ChatPane
        conversationId={conversationId}
        chatType="direct"
        participants={participants.map((person) => person.userId)}
        conversation={conversation}
        embedded
        jumpRequest={jumpRequest}
        autoFocusInput={!isNarrow}
      />
    </main>
  )
}

/** Brings the message into view, once, that had led to the page from which the person comes back. */
function usePendingJump() {
  const [request] = useState(() => {
    const { jump } = chatJumpStore.getState()
    return jump && { ...jump, highlight: false }
  })
  useEffect(() => chatJumpStore.getState().settle(), [])
  return request
}
