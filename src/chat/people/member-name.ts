import { contactDisplayName } from '#core/people/contact-names.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'

/** Of somebody whom the service names nowhere, this device may remember the name. */
export function memberName({
  userId,
  name,
}: Pick<ConversationParticipant, 'userId' | 'name'>): string {
  return displayNameFor({ userId, name: name || contactDisplayName(userId) })
}
