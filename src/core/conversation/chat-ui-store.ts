/*
 * Holds what the parts of an open chat share: whose actions are open, how much arrived unseen,
 * which messages are selected, and per conversation whether a conference is on and how to leave
 * it. Arrays and maps are replaced, not changed in place, because subscribers notice a change by a
 * new reference. Closing a window clears the first group alone through `resetAll`, while sign-out
 * puts the conferences back to their start as well.
 */
import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

interface ChatUiState {
  /** The message whose actions are open on a phone. */
  mobileActionsMessageId: string | null
  /** What arrived while the reader was further up. */
  newMessagesCount: number
  selectionMode: boolean
  /** In the order they were picked. */
  selectedMessageIds: readonly string[]
  /** Whether a conference has taken over a conversation's window. */
  conferenceActiveMap: ReadonlyMap<string, boolean>
  /** How to leave a conversation's conference. */
  conferenceCleanupCallbacks: ReadonlyMap<string, () => void>
}

interface ChatUiActions {
  setMobileActionsMessageId(messageId: string | null): void
  incrementNewMessages(count: number): void
  resetNewMessages(): void
  enterSelection(messageId: string): void
  toggleSelected(messageId: string): void
  exitSelection(): void
  setConferenceActive(conversationId: string, isActive: boolean): void
  getConferenceActive(conversationId: string): boolean
  registerConferenceCleanup(conversationId: string, leave: (() => void) | null): void
  cleanupConference(conversationId: string): void
  /** Forgets all but the conferences, which outlive the window that shows them. */
  resetAll(): void
}

/**
 * One array serves the initial state and every reset, which works because the selection actions
 * build new arrays rather than push into it.
 */
const FRESH_WINDOW = {
  mobileActionsMessageId: null,
  newMessagesCount: 0,
  selectionMode: false,
  selectedMessageIds: [],
}

/** What the open chat's parts share while somebody reads, selects or confers. */
export const useChatUiStore = create<ChatUiState & ChatUiActions>()((set, get) => ({
  ...FRESH_WINDOW,
  conferenceActiveMap: new Map(),
  conferenceCleanupCallbacks: new Map(),

  setMobileActionsMessageId: (mobileActionsMessageId) => set({ mobileActionsMessageId }),
  incrementNewMessages: (count) =>
    set(({ newMessagesCount }) => ({ newMessagesCount: newMessagesCount + count })),
  resetNewMessages: () => set({ newMessagesCount: 0 }),

  enterSelection: (messageId) =>
    set({
      mobileActionsMessageId: null,
      selectionMode: true,
      selectedMessageIds: [messageId],
    }),
  // Picking "b" again in [a, b, c] leaves [a, c]; a third time gives [a, c, b], at the end.
  // Dropping the last pick leaves selection mode on with nothing selected.
  toggleSelected: (messageId) =>
    set(({ selectedMessageIds: selected }) => ({
      selectedMessageIds: selected.includes(messageId)
        ? selected.filter((id) => id !== messageId)
        : [...selected, messageId],
    })),
  exitSelection: () => set({ selectionMode: false, selectedMessageIds: [] }),

  setConferenceActive: (conversationId, isActive) =>
    set(({ conferenceActiveMap }) => ({
      conferenceActiveMap: new Map(conferenceActiveMap).set(conversationId, isActive),
    })),
  // Reads the state at the moment of the call, so selecting this function does not subscribe a
  // component to the map. A conversation that was never set counts as false.
  getConferenceActive: (conversationId) => get().conferenceActiveMap.get(conversationId) ?? false,
  registerConferenceCleanup: (conversationId, leave) =>
    set((state) => {
      const conferenceCleanupCallbacks = new Map(state.conferenceCleanupCallbacks)
      if (leave) conferenceCleanupCallbacks.set(conversationId, leave)
      else conferenceCleanupCallbacks.delete(conversationId)
      return { conferenceCleanupCallbacks }
    }),
  cleanupConference: (conversationId) => {
    // Looked up before anything runs, so a second call finds no callback and does nothing. The
    // entry goes only after `leave` has returned: if it throws, the callback stays registered. The
    // active flag is not touched here.
    const leave = get().conferenceCleanupCallbacks.get(conversationId)
    if (!leave) return
    console.log(`[chat-ui-store] Triggering cleanup for conference ${conversationId}`)
    leave()
    get().registerConferenceCleanup(conversationId, null)
  },
  // `set` merges, so the two conference maps, which the constant does not name, stay as they are.
  resetAll: () => set(FRESH_WINDOW),
}))

onSignOut('stores', () => useChatUiStore.setState(useChatUiStore.getInitialState()))
