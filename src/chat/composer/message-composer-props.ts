import type { ReplyTarget } from '#core/conversation/chat-ui-store.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { MessageAttachment } from '#core/records/message.ts'
import type { OutgoingFile } from '#realtime/outbox/outbox-store.ts'
import type { MentionMember } from '../message/text/mentions.ts'

/** Takes the message over: from then on it is no longer the composer's to keep. */
export type SendMessage = (
  text: string,
  replyTo?: string,
  attachments?: readonly MessageAttachment[],
  expiresInMs?: number,
  files?: readonly OutgoingFile[],
) => unknown

export interface MessageComposerProps {
  conversationId: string
  /** In a "room" nobody hears of typing; windows that look like one say so, too. */
  conversationType?: Conversation['type']
  onSend: SendMessage
  replyingTo?: ReplyTarget | null
  onCancelReply?: () => void
  /** While it is there, the composer edits this message. Whoever saves it takes it away. */
  editingMessageId?: string | null
  editingText?: string
  onEditTextChange?: (text: string) => void
  onSaveEdit?: (text: string) => unknown
  onCancelEdit?: () => void
  /** Whom "@" offers. */
  mentionMembers?: readonly MentionMember[]
  droppedFiles?: readonly File[]
  /** The dropped files are in the composer now; whoever kept them forgets them. */
  onDroppedFilesTaken?: () => void
  autoFocusInput?: boolean
  reconnecting?: boolean
  allowAttachments?: boolean
  allowVoice?: boolean
  /** The assistant takes one photo or PDF a message. */
  botAttachmentMode?: boolean
  /** The longest voice note; without it there is no limit. */
  voiceMaxMs?: number
  /** Out of sight and out of reach, with everything in it kept. */
  hidden?: boolean
}
