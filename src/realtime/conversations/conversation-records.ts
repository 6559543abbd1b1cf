import type {
  CareGroup,
  Conversation,
  ConversationParticipant,
} from '#core/records/conversation.ts'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { textOf } from '#lib/readers.ts'

/** An entry of the conversation list as the chat service sends it. */
export interface WireConversation {
  conversationId: string
  type: Conversation['type']
  /** "care_group", "practitioner_assistant", or another kind that makes no difference. */
  kind?: string | null
  title: string | null
  avatarUrl: string | null
  participants?: ConversationParticipant[] | null
  unread?: number | null
  lastActivityAt?: string | null
  lastMessage?: { preview?: string | null } | null
  coverUrl?: string | null
  ownerId?: string
  admins?: string[]
  adminOnlyMessages?: boolean
  isPublic?: boolean
  left?: { leftAt: string } | null
  careGroup?: CareGroup
  closedAt?: string | null
}

function toConversationParticipant(wire: ConversationParticipant): ConversationParticipant {
  return { userId: wire.userId, name: nameOrNull(wire.name), avatarUrl: wire.avatarUrl ?? null }
}

export function normaliseConversation(wire: WireConversation): Conversation {
  return {
    conversationId: wire.conversationId,
    type: wire.type,
    title: nameOrNull(wire.title),
    avatarUrl: wire.avatarUrl,
    participants: (wire.participants ?? []).map(toConversationParticipant),
    unreadCount: wire.unread ?? 0,
    latestStartedAt: wire.lastActivityAt,
    metadata: { lastMessageText: textOf(wire.lastMessage?.preview) },
    batchIds: [],
    totalBatches: 0,
    coverUrl: wire.coverUrl ?? null,
    ownerId: wire.ownerId,
    admins: wire.admins,
    adminOnlyMessages: wire.adminOnlyMessages,
    isPublic: wire.isPublic,
    ...(wire.left && { left: wire.left }),
    ...(wire.kind === 'care_group' && {
      kind: wire.kind,
      careGroup: wire.careGroup,
      closedAt: wire.closedAt ?? null,
    }),
  }
}
