import type { TFunction } from 'i18next'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { cleanBotText } from '#lib/messages/assistant-markers.ts'
import { hasBotParticipant, isAssistantUserId, isBotUserId } from '#lib/messages/bot-ids.ts'
import type { MessageBubbleProps } from './message-bubble-props.ts'

export const senderIdOf = ({ sender, senderId }: ChatMessage) => sender.userId || senderId

/** Whether the service knows the message already. */
export const isAcknowledged = ({ _id }: ChatMessage) => !_id.startsWith('temp_')

/** A sender's name as the conversation knows it. */
export function nameOfSender(
  message: ChatMessage,
  participants: readonly ConversationParticipant[],
): string {
  const userId = senderIdOf(message)
  // The service knows the assistant by its English name only.
  if (isAssistantUserId(userId)) return textsIn(currentLanguage(), 'common')('brand.name')
  const participant = participants.find((each) => each.userId === userId)
  return displayNameFor({ name: participant?.name || message.sender.displayName, userId })
}

export function shownText(message: ChatMessage, t: TFunction<'chat'>): string {
  if (!message.text && message.attachments.length === 0) return t('message.noContent')
  return cleanBotText(message.text, senderIdOf(message))
}

/** What a message of a bot, or to one, offers in place of the usual actions. */
export function answerFacts({
  message,
  isOwn,
  conversationType,
  participants,
  copyOnly,
  latestBotAnswer,
}: MessageBubbleProps) {
  const senderId = senderIdOf(message)
  const isSystem = message.type === 'system'
  const isDirect = conversationType === 'direct'
  const isToBot = isOwn && isDirect && hasBotParticipant({ participants })
  const isFromAssistant = !isOwn && isAssistantUserId(senderId)
  return {
    isFromAssistant,
    isFromBot: !isOwn && isBotUserId(senderId),
    canCopy: Boolean(copyOnly) && !isSystem && (isToBot || isBotUserId(senderId)),
    canRate: isFromAssistant && Boolean(latestBotAnswer) && isDirect && !isSystem,
  }
}
