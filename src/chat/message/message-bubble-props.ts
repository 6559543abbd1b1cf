import type { ComponentType } from 'react'
import type {
  CareGroup,
  Conversation,
  ConversationParticipant,
} from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import type { MediaType } from '#ui/url-modal.ts'
import type { MentionMember } from './text/mentions.ts'

export type ReadStatus = 'sent' | 'delivered' | 'seen'

/** What a room's staff needs to remove a message. The page of the room brings the sheet and its texts. */
export interface RoomModeration {
  roomId: string
  myRole: string
  RemoveSheet: ComponentType<{
    roomId: string
    messageId: string
    senderName: string
    preview?: string | null
    open: boolean
    onClose: () => void
  }>
}

/**
 * What all messages of a window are drawn with; what can be done with a message belongs here. Callbacks
 * take ids and keep their identity: every message is drawn again for one that changes.
 */
export interface SharedBubbleProps {
  conversationId: string
  conversationType: Conversation['type']
  participants: readonly ConversationParticipant[]
  /** Who looks at the messages. */
  currentUserId?: string | null
  careGroup?: CareGroup | null
  /** Nothing can be done with bots' messages but to copy and to rate them. */
  copyOnly?: boolean
  /** Where nobody can write, nothing can be answered or corrected either. */
  canWrite?: boolean
  quickReactionsOnly?: boolean
  roomModeration?: RoomModeration | null
  mentionChips?: boolean
  mentionMembers?: readonly MentionMember[]
  enableMobileActions?: boolean
  onEnterSelection?: (messageId: string) => void
  onToggleSelect?: (messageId: string) => void
  onOpenComments?: (messageId: string) => void
  onOpenInfo?: (messageId: string) => void
  onOpenSenderProfile?: (userId: string) => void
  onOpenMedia?: (address: string, type: MediaType, fileId?: string | null) => void
  onMobileMessageTap?: (messageId: string) => void
}

export interface MessageBubbleProps extends SharedBubbleProps {
  message: ChatMessage
  isOwn: boolean
  /** The first of a run by one sender. */
  showAvatar?: boolean
  showSenderName?: boolean
  showReadIndicator?: boolean
  readStatus?: ReadStatus
  /** The sender's role in a room. */
  senderRole?: string | null
  /** On phones, after a tap on the message. */
  forceActionsVisible?: boolean
  /** The message has just arrived. */
  animateOnMount?: boolean
  latestBotAnswer?: boolean
  /** Messages are being selected. */
  selecting?: boolean
  selected?: boolean
  /** The reader has jumped to the message. */
  highlighted?: boolean
  findMessage?: (messageId: string) => ChatMessage | null | undefined
}

/** What somebody wrote or sent. */
export interface OrdinaryMessageProps extends MessageBubbleProps {
  /** The message as it is shown. */
  text: string
  senderName: string
}

/** What a message shows of itself. The service's own count, for one, changes nothing on the screen. */
const SHOWN_FIELDS = [
  '_id',
  'text',
  'editedAt',
  'deletedAt',
  'createdAt',
  'replyTo',
  'attachments',
  'reactions',
  'commentCount',
  'editableUntil',
] as const satisfies readonly (keyof ChatMessage)[]

/** These change with every reading of the conversation list, and alone they show nothing new. */
const NEVER_REDRAW = new Set<keyof MessageBubbleProps>(['message', 'careGroup', 'onOpenInfo'])

/** Whether a message can stay as it is drawn. */
export function isSameBubble(before: MessageBubbleProps, now: MessageBubbleProps): boolean {
  const names = Object.keys({ ...before, ...now }) as (keyof MessageBubbleProps)[]
  return (
    SHOWN_FIELDS.every((name) => before.message[name] === now.message[name]) &&
    names.every((name) => NEVER_REDRAW.has(name) || before[name] === now[name])
  )
}
