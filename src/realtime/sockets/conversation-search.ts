import { currentLanguage } from '#core/language/language.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { BOT_DISPLAY_NAME, hasBotParticipant } from '#lib/messages/bot-ids.ts'
import { previewIn } from '#lib/messages/previews.ts'
import { textSearch } from '#lib/text-search.ts'

const BOT_NAMES = { latin: BOT_DISPLAY_NAME.toLowerCase(), persian: 'کورل' }

/** Which conversations hold the words: in their title, last message or people's names. */
export function searchConversations(
  conversations: readonly Conversation[],
  query: string,
): readonly Conversation[] {
  const wanted = query.toLowerCase()
  const trimmed = wanted.trim()
  if (!trimmed) return conversations
  const isInBotName = BOT_NAMES.latin.includes(wanted) || textSearch(trimmed)(BOT_NAMES.persian)
  const matches = textSearch(query)
  const holds = (text: unknown) => typeof text === 'string' && matches(text)
  return conversations.filter(
    (conversation) =>
      holds(conversation.title) ||
      (isInBotName && hasBotParticipant(conversation)) ||
      holds(previewIn(currentLanguage(), conversation.metadata?.lastMessageText ?? '')) ||
      conversation.participants.some(({ name }) => holds(name)),
  )
}
