import { contactDisplayName } from '#core/people/contact-names.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'
import { hasBotParticipant } from '#lib/bot-ids.ts'

export interface ConversationFacts {
  /** Somebody in it is a bot. */
  isAssistant: boolean
  isPractitionerAssistant: boolean
  isDirect: boolean
  /** A group or a channel: it has members, and somebody who looks after it. */
  isGroupLike: boolean
  isCareGroup: boolean
  /** The other one of two. */
  peer: ConversationParticipant | undefined
  /** Null where there is no peer. */
  peerName: string | null
  isAdminOnlyForMe: boolean
}

/** What a conversation is to the person who looks at it. */
export function conversationFacts(
  conversation: Conversation,
  userId: string | null,
): ConversationFacts {
  const { type, kind, participants, ownerId, admins = [], adminOnlyMessages } = conversation
  const isDirect = type === 'direct'
  const isGroupLike = type === 'group' || type === 'channel'
  const peer = isDirect ? participants.find((person) => person.userId !== userId) : undefined
  const isAdmin = userId !== null && (userId === ownerId || admins.includes(userId))
  return {
    isAssistant: hasBotParticipant(conversation),
    isPractitionerAssistant: kind === 'practitioner_assistant',
    isDirect,
    isGroupLike,
    isCareGroup: kind === 'care_group',
    peer,
    peerName: peer ? nameOf(peer) : null,
    isAdminOnlyForMe: isGroupLike && Boolean(adminOnlyMessages) && !isAdmin,
  }
}

/** Of somebody whom the list does not know yet, this device may remember the name. */
function nameOf({ userId, name }: ConversationParticipant): string {
  return displayNameFor({ name: name || contactDisplayName(userId), userId })
}

/** Up to three first names of the others; without those who have none. */
export function firstNamesOfOthers(
  { participants }: Pick<Conversation, 'participants'>,
  userId: string | null,
  noName: string,
): { names: string[]; hasMore: boolean } {
  const names = participants
    .filter((person) => person.userId !== userId)
    .map((person) => displayNameFor(person).trim())
    .filter((name) => name && name !== noName)
    .map((name) => name.split(/\s+/)[0] ?? name)
  return { names: names.slice(0, 3), hasMore: names.length > 3 }
}
