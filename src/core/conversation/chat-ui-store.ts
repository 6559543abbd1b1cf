import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

/** The message that the next one answers. */
export interface ReplyTarget {
  messageId: string
  text: string
  senderName: string
}

interface ChatUiState {
  replyingTo: ReplyTarget | null
  editingMessageId: string | null
  editingText: string
  /** The message whose actions are open on a phone. */
  mobileActionsMessageId: string | null
  /** Dropped on the window, waiting for the composer. */
  droppedFiles: readonly File[]
  isDropTargetActive: boolean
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
  setReplyingTo(target: ReplyTarget | null): void
  startEdit(messageId: string, text: string): void
  setEditingText(text: string): void
  cancelEdit(): void
  setMobileActionsMessageId(messageId: string | null): void
  setDroppedFiles(files: readonly File[]): void
  setIsDropTargetActive(isActive: boolean): void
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

const NO_EDIT = { editingMessageId: null, editingText: '' }

const FRESH_WINDOW = {
  ...NO_EDIT,
  replyingTo: null,
  mobileActionsMessageId: null,
  droppedFiles: [],
  isDropTargetActive: false,
  newMessagesCount: 0,
  selectionMode: false,
  selectedMessageIds: [],
}

/** What the open chat's parts share while somebody writes, edits, selects or confers. */
export const useChatUiStore = create<ChatUiState & ChatUiActions>()((set, get) => ({
  ...FRESH_WINDOW,
  conferenceActiveMap: new Map(),
  conferenceCleanupCallbacks: new Map(),

  setReplyingTo: (replyingTo) => set({ replyingTo }),
  startEdit: (editingMessageId, editingText) =>
    set({ editingMessageId, editingText, replyingTo: null }),
  setEditingText: (editingText) => set({ editingText }),
  cancelEdit: () => set(NO_EDIT),
  setMobileActionsMessageId: (mobileActionsMessageId) => set({ mobileActionsMessageId }),
  // A new list each time: the same files may be dropped twice.
  setDroppedFiles: (files) => set({ droppedFiles: [...files] }),
  setIsDropTargetActive: (isDropTargetActive) => set({ isDropTargetActive }),
  incrementNewMessages: (count) =>
    set(({ newMessagesCount }) => ({ newMessagesCount: newMessagesCount + count })),
  resetNewMessages: () => set({ newMessagesCount: 0 }),

  enterSelection: (messageId) =>
    set({
      ...NO_EDIT,
      replyingTo: null,
      mobileActionsMessageId: null,
      selectionMode: true,
      selectedMessageIds: [messageId],
    }),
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
  getConferenceActive: (conversationId) => get().conferenceActiveMap.get(conversationId) ?? false,
  registerConferenceCleanup: (conversationId, leave) =>
    set((state) => {
      const conferenceCleanupCallbacks = new Map(state.conferenceCleanupCallbacks)
      if (leave) conferenceCleanupCallbacks.set(conversationId, leave)
      else conferenceCleanupCallbacks.delete(conversationId)
      return { conferenceCleanupCallbacks }
    }),
  cleanupConference: (conversationId) => {
    const leave = get().conferenceCleanupCallbacks.get(conversationId)
    if (!leave) return
    console.log(`[chat-ui-store] Triggering cleanup for conference ${conversationId}`)
    leave()
    get().registerConferenceCleanup(conversationId, null)
  },
  resetAll: () => set(FRESH_WINDOW),
}))

onSignOut('stores', () => useChatUiStore.setState(useChatUiStore.getInitialState()))
