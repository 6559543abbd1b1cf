import { useMemo } from 'react'
import { useConversationListStore } from '#core/conversation/conversation-list-store.ts'
import { withAssistantConversation } from '#core/records/assistant-conversation.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { searchConversations } from '#realtime/sockets/conversation-search.ts'
import { isPinned } from './row-text.ts'

/** The conversations to show: those that match the search, or all with the assistant's in front. */
export function conversationsToShow(
  listed: readonly Conversation[],
  searchQuery: string,
  selfId: string | null,
): readonly Conversation[] {
  const chats = listed.filter(({ type }) => type !== 'room')
  const shown = searchQuery.trim()
    ? searchConversations(chats, searchQuery)
    : withAssistantConversation(chats, selfId)
  return [...shown.filter(isPinned), ...shown.filter((each) => !isPinned(each))]
}

const NONE: readonly Conversation[] = []

export function useChatList() {
  const { data, error, isError, isPaused, refetch } = useConversationList()
  const selectedConversationId = useConversationListStore((state) => state.selectedConversationId)
  const searchQuery = useConversationListStore((state) => state.searchQuery)
  const { selectConversation, setSearchQuery } = useConversationListStore.getState()
  const selfId = useAuthStore((state) => state.userId)
  const listed = data?.conversations ?? NONE
  const conversations = useMemo(
    () => conversationsToShow(listed, searchQuery, selfId),
    [listed, searchQuery, selfId],
  )
  // What was read once stays on screen, whatever becomes of a later reading.
  const loadFailed = !data && (isError || isPaused)
  return {
    conversations,
    isLoading: !data && !loadFailed,
    loadFailed,
    error: error?.message ?? null,
    selectedConversationId,
    searchQuery,
    selectConversation,
    setSearchQuery,
    refetch,
  }
}
