import { contactDisplayName } from '#core/people/contact-names.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'

/** The name of a member. This device may remember it where the service does not tell it. */
export function memberName({
  userId,
  name,
}: Pick<ConversationParticipant, 'userId' | 'name'>): string {
  return displayNameFor({ userId, name: name || contactDisplayName(userId) })
}
