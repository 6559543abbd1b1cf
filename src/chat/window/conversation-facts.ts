import { displayNameFor } from '#core/people/display-name.ts'
import {
  type Conversation,
  type ConversationParticipant,
  isPractitionerAssistantConversation,
} from '#core/records/conversation.ts'
import { hasBotParticipant } from '#lib/messages/bot-ids.ts'
import { isGroupAdmin } from '../details/group/group-roles.ts'
import { peerOf } from '../list/row-text.ts'
import { memberName } from '../people/member-name.ts'

export interface ConversationFacts {
  /** It is a talk with a bot. */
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
  const { type, kind, adminOnlyMessages } = conversation
  const isDirect = type === 'direct'
  const isGroupLike = type === 'group' || type === 'channel'
  const isCareGroup = kind === 'care_group'
  const peer = peerOf(conversation, userId)
  return {
    // The assistant opens care groups, and may belong to them.
    isAssistant: !isCareGroup && hasBotParticipant(conversation),
    isPractitionerAssistant: isPractitionerAssistantConversation(conversation),
    isDirect,
    isGroupLike,
    isCareGroup,
    peer,
    peerName: peer ? memberName(peer) : null,
    isAdminOnlyForMe:
      isGroupLike && Boolean(adminOnlyMessages) && !isGroupAdmin(conversation, userId),
  }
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
