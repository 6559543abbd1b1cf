/*
 * Keeps the selected conversation, the search text and the open tab. Each setter replaces its own
 * field alone, and sign-out brings all three back to their start.
 */
import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

interface ConversationListState {
  selectedConversationId: string | null
  /** Exactly as typed. */
  searchQuery: string
  activeTab: 'chats' | 'rooms'
}

interface ConversationListActions {
  selectConversation(conversationId: string | null): void
  setSearchQuery(searchQuery: string): void
  setActiveTab(activeTab: ConversationListState['activeTab']): void
  clearSelection(): void
}

export const useConversationListStore = create<ConversationListState & ConversationListActions>()(
  (set) => ({
    selectedConversationId: null,
    searchQuery: '',
    activeTab: 'chats',
    selectConversation: (selectedConversationId) => set({ selectedConversationId }),
    setSearchQuery: (searchQuery) => set({ searchQuery }),
    setActiveTab: (activeTab) => set({ activeTab }),
    // Empties the search along with the selection, but leaves the tab where it is.
    clearSelection: () => set({ selectedConversationId: null, searchQuery: '' }),
  }),
)

onSignOut('stores', () =>
  useConversationListStore.setState(useConversationListStore.getInitialState()),
)

/** Stores that can be looked at from the browser's console. */
const page = globalThis as { __QUOREL_STORES__?: Record<string, unknown> }
// Spreads what is already there, so stores that were put on the page earlier stay; spreading
// undefined adds nothing.
page.__QUOREL_STORES__ = { ...page.__QUOREL_STORES__, conversations: useConversationListStore }
