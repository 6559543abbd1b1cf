import { directConversationId } from './conversation-ids.ts'

/** The service's own accounts write like people do; only the beginnings of their ids tell them apart. */
const BOT_PREFIX = 'qbot_'
const ASSISTANT_PREFIX = 'fbot_'

export const ASSISTANT_UID =
  (typeof __BUILD_SETTINGS__ === 'object' && __BUILD_SETTINGS__.ASSISTANT_UID) ||
  `${ASSISTANT_PREFIX}quorel`

/** The assistant appears under the product's name. */
export const BOT_DISPLAY_NAME = 'Quorel'

export function isAssistantUserId(id: unknown): boolean {
  return typeof id === 'string' && id.startsWith(ASSISTANT_PREFIX)
}

export function isBotUserId(id: unknown): boolean {
  return isAssistantUserId(id) || (typeof id === 'string' && id.startsWith(BOT_PREFIX))
}

/** All that these rules need of a conversation. */
export interface WithParticipants {
  participants: readonly { userId: string }[]
}

export function hasBotParticipant({ participants }: WithParticipants): boolean {
  return participants.some(({ userId }) => isBotUserId(userId))
}

export function hasAssistantParticipant({ participants }: WithParticipants): boolean {
  return participants.some(({ userId }) => isAssistantUserId(userId))
}

/** The newest message that a bot wrote, in a list from old to new. */
export function lastBotMessageId(
  messages: readonly ({ _id: string; senderId: string } | null | undefined)[],
): string | null {
  for (let index = messages.length - 1; index >= 0; index--) {
    const message = messages[index]
    if (message && isBotUserId(message.senderId)) return message._id
  }
  return null
}

export function assistantConversationId(userId: string): string {
  return directConversationId(userId, ASSISTANT_UID)
}
