import type { Conversation } from '#core/records/conversation.ts'

interface MessageSituation {
  isOwn: boolean
  conversationType: Conversation['type'] | undefined
  isBotConversation: boolean
}

/** Whether somebody can look up who has received and seen a message. */
export function canOpenMessageInfo(message: MessageSituation): boolean {
  const hasMembers = message.conversationType === 'group' || message.conversationType === 'channel'
  return message.isOwn && hasMembers && !message.isBotConversation
}
