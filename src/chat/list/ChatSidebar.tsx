/*
 * Reads the list's state once through useChatList and hands it whole to Conversations, which shows
 * either a notice that nothing was found or the rows, with a retry notice above them after a
 * failed load. The search text lives in that same state, so the input and the rows share it.
 * Choosing a row runs one callback that selects the conversation, sets its unread count to zero in
 * the cache and then navigates.
 */
import { useQueryClient } from '@tanstack/react-query'
import { Search } from 'lucide-react'
import { memo, useCallback } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { setConversationUnread } from '#core/cache/conversation-lists.ts'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { RetryNotice } from '#ui/status/ReadFailed.tsx'
import { NewChatButton } from '../new-chat/NewChatButton.tsx'
import { ConversationListView } from './ConversationListView.tsx'
import { SidebarHeader } from './SidebarHeader.tsx'
import { useChatList } from './use-chat-list.ts'

/**
 * Read once, outside the component, so it stays the same function. React calls a ref callback that
 * changed with null and then with the element again, on each drawing.
 */
const { setListPlace } = useShellStore.getState()

/** The pane with the person's conversations. Opening one of them draws little of it again. */
export const ChatSidebar = memo(function ChatSidebar() {
  const { t } = useTranslation()
  const { t: auth } = useTranslation('auth')
  const list = useChatList()
  return (
    <div className="relative mx-auto flex h-full w-full max-w-[35rem] flex-col wide:max-w-none">
      <h1 className="sr-only">{t('nav.chats')}</h1>
      <SidebarHeader />
      <SearchInput
        value={list.searchQuery}
        onChange={list.setSearchQuery}
        placeholder={auth('sidebar.searchPlaceholder')}
        aria-label={auth('sidebar.searchAria')}
        clearLabel={auth('sidebar.clearSearchAria')}
        className="mx-4 mb-3 flex-none"
      />
      <PullToRefresh className="min-h-0 flex-1">
        {/* The room below keeps the last row clear of the round button. */}
        <div className="h-full overflow-y-auto overscroll-contain px-3 pb-24">
          <Conversations {...list} />
          <div ref={setListPlace} className="contents" />
        </div>
      </PullToRefresh>
      <NewChatButton />
    </div>
  )
})

function Conversations({
  conversations,
  isLoading,
  loadFailed,
  searchQuery,
  setSearchQuery,
  selectedConversationId,
  selectConversation,
  refetch,
}: ReturnType<typeof useChatList>) {
  const { t } = useTranslation('auth')
  const cache = useQueryClient()
  const navigate = useNavigate()
  // Goes down to the memoised rows. A new function on each drawing would make them all draw again.
  const open = useCallback(
    (conversationId: string) => {
      // The selection and the zero count come before the navigation, which draws the chat at once
      // and does not wait for later updates.
      selectConversation(conversationId)
      setConversationUnread(cache, conversationId, 0)
      // In slices between other work, the chat would stand a third later.
      void navigate(`/chat/${conversationId}`, { flushSync: true })
    },
    [cache, navigate, selectConversation],
  )

  // Spaces alone are no search: two blanks become an empty query, and the plain list is shown.
  const query = searchQuery.trim()
  // While loading or after a failure, an empty list does not prove that nothing matches, so this
  // notice waits for a finished load.
  if (query && !isLoading && !loadFailed && conversations.length === 0) {
    return (
      <EmptyState
        role="status"
        icon={<Search />}
        title={t('sidebar.noResults', { query })}
        action={
          <AppButton variant="text" onClick={() => setSearchQuery('')}>
            {t('sidebar.clearSearch')}
          </AppButton>
        }
      />
    )
  }
  // After a failed load, conversations that are already known stay visible below the notice.
  return (
    <>
      {loadFailed && (
        <RetryNotice className="mb-3" onRetry={refetch}>
          {t('sidebar.loadError')}
        </RetryNotice>
      )}
      <ConversationListView
        conversations={conversations}
        selectedConversationId={selectedConversationId}
        onConversationSelect={open}
        isLoading={isLoading}
        loadFailed={loadFailed}
        isSearch={query !== ''}
      />
    </>
  )
}
