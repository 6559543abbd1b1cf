export interface MessageAttachment {
  kind: string
  attachmentId?: string
  /** Holds only what the message says about its file. */
  meta: {
    url?: string | null
    relativePath?: string | null
    /** The attachment's id, in what this client sends itself. */
    ref?: string
    fileId?: string | null
    fileType?: string | null
    /** The file's name, alone in its list. */
    files?: (string | null)[]
    size?: number | null
    mime?: string | null
    mimeType?: string | null
    durationMs?: number | null
    durationSec?: number
    width?: number | null
    height?: number | null
    thumbnail?: string | null
  }
}

export interface MessageReaction {
  /** Its place in the table of emoji. */
  reaction: number
  userId: string
  /** The first and last three characters of the user's id, which several people may share. */
  userIdShort: string
}

export interface ChatMessage {
  _id: string
  sender: { userId: string; displayName?: string }
  senderId: string
  senderName?: string | null
  senderRole?: string | null
  /** "text", or a special kind of message. */
  type: string
  text: string
  attachments: MessageAttachment[]
  replyTo: string | null
  createdAt: string
  editedAt: string | null
  deletedAt: string | null
  expiresAt: string | null
  reactions: MessageReaction[]
  /** The conversation's id. */
  batchId: string
  /** Its place in the conversation, as the service counts. */
  serverSeq?: number
  commentCount?: number
  editableUntil: string | null
}
