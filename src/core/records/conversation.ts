export interface ConversationParticipant {
  userId: string
  name?: string | null
  avatarUrl?: string | null
}

/** Room settings, and the last message's text under every name that a reader knows it by. */
export interface ConversationMetadata {
  lastMessageText?: string
  lastMessage?: string
  latestMessageText?: string
  previewText?: string
  cover_url?: string
  summary?: string
  links?: string[]
  data?: Record<string, unknown>
  allowRaisedHands?: boolean
  allowComments?: boolean
  membersOnly?: boolean
}

/** The time of care that a care group was made for. */
export interface CareGroup {
  windowId: string
  startsAt: string
  endsAt: string
}

/** An entry of the conversation list. Avatars and covers are "att:" and an id, or an address. */
export interface Conversation {
  conversationId: string
  type: 'direct' | 'group' | 'channel' | 'room'
  title: string | null
  avatarUrl: string | null
  participants: ConversationParticipant[]
  unreadCount?: number
  latestStartedAt?: string | null
  metadata: ConversationMetadata | null
  batchIds: string[]
  totalBatches: number
  coverUrl?: string | null
  ownerId?: string
  admins?: string[]
  adminOnlyMessages?: boolean
  isPublic?: boolean
  /** Set once the person has left the group: what was written until then can still be read. */
  left?: { leftAt: string } | null
  /** Practitioners talk with the assistant in threads that no list shows. */
  kind?: 'care_group' | 'practitioner_assistant'
  /** Only care groups have this and what follows. */
  careGroup?: CareGroup
  closedAt?: string | null
}

export function isPractitionerAssistantConversation({ kind }: { kind?: string | null }): boolean {
  return kind === 'practitioner_assistant'
}
