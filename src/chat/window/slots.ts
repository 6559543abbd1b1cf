import { type ComponentType, createContext } from 'react'
import type { Conversation } from '#core/records/conversation.ts'

/** What other features put into a chat's window, each as a `lazyPart`. */
export interface ChatSlots {
  /** In place of a group's or a channel's window, while it has a conference. */
  GroupMediaPanel?: ComponentType<{
    conversationId: string
    conversation: Conversation
    onClose(): void
  }>
  CareHandoverBar?: ComponentType<{ windowId: string }>
}

export const ChatSlotsContext = createContext<ChatSlots>({})
