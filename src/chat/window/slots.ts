import { type ComponentType, createContext } from 'react'

/** What other features put into a chat's window, each as a `lazyPart`. */
export interface ChatSlots {
  CareHandoverBar?: ComponentType<{ windowId: string }>
}

export const ChatSlotsContext = createContext<ChatSlots>({})
