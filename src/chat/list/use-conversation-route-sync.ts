import { useEffect } from 'react'
import { useLocation, useParams } from 'react-router'
import { useConversationListStore } from '#core/conversation/conversation-list-store.ts'

/** Keeps the list's selection in step with the page's address. */
export function useConversationRouteSync(): void {
  const { conversationId, roomId } = useParams()
  const { pathname } = useLocation()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another path may lead to the same chat
  useEffect(() => {
    const { selectConversation, setActiveTab } = useConversationListStore.getState()
    if (conversationId) {
      selectConversation(conversationId)
      setActiveTab('chats')
    } else if (roomId) {
      setActiveTab('rooms')
    } else {
      selectConversation(null)
    }
  }, [conversationId, roomId, pathname])
}
