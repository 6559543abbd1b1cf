import { denialError } from '../operations/chat-errors.ts'
import { emitChatV2WithAck } from '../operations/chat-v2-api.ts'

/** The fewest people in a group, besides the one who makes it. */
export const MIN_GROUP_MEMBERS = 2
export const MAX_GROUP_NAME_LENGTH = 40
/** How long the upload of a new group's pictures and the change that sets them may take together. */
export const GROUP_IMAGE_UPLOAD_TIMEOUT_MS = 45_000

interface NewConversation {
  title: string
  /** The members' user ids. */
  participants: string[]
  avatarUrl?: string | null
  adminOnlyMessages?: boolean
  isPublic?: boolean
}

interface ConversationPatch {
  title?: string
  avatarUrl?: string | null
  coverUrl?: string | null
  isPublic?: boolean
}

/** The conversation after the change; only its id is relied on. */
export interface ChangedConversation {
  id: string
}

interface AdminAck {
  ok?: boolean
  conversation?: ChangedConversation
  code?: string
  message?: string
}

type EmitWithAck = (event: string, payload: Record<string, unknown>) => Promise<unknown>

/** The changed conversation, or the refusal as an error that can be shown. */
function requireConversation(ack: AdminAck | null | undefined, verb: string): ChangedConversation {
  if (ack?.ok !== true) throw denialError(ack?.code, ack?.message, verb)
  return ack.conversation as ChangedConversation
}

/** Making and managing groups and channels. Each operation waits for the service and may throw. */
export function createConversationAdmin(emitWithAck: EmitWithAck) {
  async function change(event: string, payload: Record<string, unknown>, verb: string) {
    return requireConversation((await emitWithAck(event, payload)) as AdminAck, verb)
  }

  return {
    createGroup: (group: NewConversation & { coverUrl?: string | null }) =>
      change('chat:create-group', { ...group }, 'create group'),

    createChannel: (channel: NewConversation & { channelParticipantLimit?: number }) =>
      change('chat:create-channel', { ...channel }, 'create channel'),

    updateConversation: (conversationId: string, patch: ConversationPatch) =>
      change('chat:update-conversation', { conversationId, ...patch }, 'update conversation'),

    addParticipants: (conversationId: string, participants: string[]) =>
      change('chat:add-participants', { conversationId, participants }, 'add participants'),

    removeParticipant: (conversationId: string, userId: string) =>
      change('chat:remove-user', { conversationId, userId }, 'remove member'),

    grantAdmin: (conversationId: string, userId: string) =>
      change('chat:add-admin', { conversationId, userId }, 'make admin'),

    revokeAdmin: (conversationId: string, userId: string) =>
      change('chat:remove-admin', { conversationId, userId }, 'remove admin'),

    /** An owner names who takes over. */
    leaveConversation: (conversationId: string, successorId?: string) =>
      change(
        'chat:leave-conversation',
        successorId ? { conversationId, successorId } : { conversationId },
        'leave conversation',
      ),

    deactivateConversation: (conversationId: string) =>
      change('chat:deactivate-conversation', { conversationId }, 'deactivate conversation'),

    updateAdminOnlyMessages: (conversationId: string, adminOnlyMessages: boolean) =>
      change(
        'chat:update-admin-only-messages',
        { conversationId, adminOnlyMessages },
        'update admin-only messages',
      ),
  }
}

export type ConversationAdmin = ReturnType<typeof createConversationAdmin>

export const ConversationAdminApi = createConversationAdmin(emitChatV2WithAck)
