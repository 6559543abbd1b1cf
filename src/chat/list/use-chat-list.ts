import { useMemo } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useConversationListStore } from '#core/conversation/conversation-list-store.ts'
import { withAssistantConversation } from '#core/records/assistant-conversation.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import { searchConversations } from '#realtime/sockets/conversation-search.ts'
import { directConversationFromId } from '../pane/direct-conversation.ts'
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

/**
 * The ids of chats that the list lacks although the person has written there: nobody had before, or not
 * for long. Without a row nothing would tell of a message that was not sent. They stand last, so that no
 * row moves.
 */
function useUnlistedIds(listed: readonly Conversation[]): string {
  // As one text, which stays equal: else each message on its way would draw the whole list again.
  return useOutboxStore(({ byConversation }) =>
    [...byConversation]
      .filter(([id, entries]) => {
        // What is on its way will be listed in a moment.
        const isLeft = entries.some(({ status, isAccepted }) => status === 'failed' || isAccepted)
        return isLeft && listed.every(({ conversationId }) => conversationId !== id)
      })
      .map(([id]) => id)
      .join(' '),
  )
}

const NONE: readonly Conversation[] = []

export function useChatList() {
  const { data, isError, isPaused, refetch } = useConversationList()
  const selectedConversationId = useConversationListStore((state) => state.selectedConversationId)
  const searchQuery = useConversationListStore((state) => state.searchQuery)
  const { selectConversation, setSearchQuery } = useConversationListStore.getState()
  const selfId = useAuthStore((state) => state.userId)
  const listed = data?.conversations ?? NONE
  const unlistedIds = useUnlistedIds(listed)
  const conversations = useMemo(() => {
    const unlisted = unlistedIds
      .split(' ')
      .map(
        (id) =>
          queryClient.getQueryData<Conversation>(queryKeys.conversations.beyondList(id)) ??
          directConversationFromId(id, selfId),
      )
      .filter((each) => each !== null)
    return conversationsToShow([...listed, ...unlisted], searchQuery, selfId)
  }, [listed, unlistedIds, searchQuery, selfId])
  // What was read once stays on screen, whatever becomes of a later reading.
  const loadFailed = !data && (isError || isPaused)
  return {
    conversations,
    isLoading: !data && !loadFailed,
    loadFailed,
    selectedConversationId,
    searchQuery,
    selectConversation,
    setSearchQuery,
    refetch,
  }
}
