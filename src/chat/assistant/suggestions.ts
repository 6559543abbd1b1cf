import type { ChatMessage } from '#core/records/message.ts'
import { senderIdOf } from '../message/bubble-facts.ts'

export type SuggestionKey = 'suggestions.today' | 'suggestions.connectTherapist'

interface FirstWords {
  /** Whether a family talks with the assistant, and has accepted it. */
  isConsented: boolean
  /** Whether the messages are loaded; false after a reading that failed. */
  isLoaded: boolean
  userId: string | null
  messages: readonly ChatMessage[]
  /** Whether a message is on its way. */
  hasPending: boolean
}

/** Whether somebody who has not said anything yet may need words to begin with. */
export function awaitsFirstWords(chat: FirstWords): boolean {
  const { isConsented, isLoaded, userId, messages, hasPending } = chat
  if (!isConsented || !isLoaded || !userId || hasPending) return false
  return messages.every((message) => senderIdOf(message) !== userId)
}

interface Offers {
  skills: boolean
  todayHasSomething: boolean
}

/** Questions that somebody can begin with. */
export function assistantSuggestions({
  skills,
  todayHasSomething,
  ...chat
}: FirstWords & Offers): SuggestionKey[] {
  if (!awaitsFirstWords(chat)) return []
  return [
    ...(todayHasSomething ? (['suggestions.today'] as const) : []),
    ...(skills ? (['suggestions.connectTherapist'] as const) : []),
  ]
}
