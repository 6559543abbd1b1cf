import type { ChatMessage, MessageAttachment } from '#core/records/message.ts'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { isRecord, listOf, textOf } from '#lib/readers.ts'
import { flattenReactions, type WireReactions } from './reactions.ts'

/** An attachment as the chat service sends it. */
export interface WireAttachment {
  kind?: string | null
  url?: string | null
  ref?: string | null
  fileId?: string | null
  name?: string | null
  size?: number | null
  mime?: string | null
  durationMs?: number | null
  width?: number | null
  height?: number | null
  thumbnail?: string | null
  thumbnailRef?: string | null
}

/** A message as the chat service sends it. */
export interface WireMessage {
  messageId: string
  conversationId: string
  senderId: string
  senderName?: string | null
  senderRole?: string | null
  type: string
  body?: string | null
  attachments?: WireAttachment[] | null
  replyTo?: string | null
  createdAt: string
  editedAt?: string | null
  deletedAt?: string | null
  expiresAt?: string | null
  reactions?: WireReactions | null
  serverSeq?: number
  commentCount?: number
  editableUntil?: string | null
}

export function normaliseAttachment(wire: WireAttachment): MessageAttachment {
  const { kind, url, ref, fileId, name, size, mime, durationMs, width, height } = wire
  const { thumbnail, thumbnailRef } = wire
  const all: MessageAttachment['meta'] = {
    url: url ?? ref,
    relativePath: url,
    fileId,
    fileType: kind,
    files: name === undefined ? undefined : [nameOrNull(name)],
    size,
    mime,
    mimeType: mime,
    durationMs,
    durationSec: typeof durationMs === 'number' ? durationMs / 1000 : undefined,
    width,
    height,
    thumbnail: thumbnail ?? thumbnailRef,
  }
  const given = Object.entries(all).filter(([, value]) => value !== undefined)
  return {
    kind: kind ?? 'file',
    ...(fileId && { attachmentId: fileId }),
    meta: Object.fromEntries(given),
  }
}

export function normaliseMessage(wire: WireMessage): ChatMessage {
  const { senderId } = wire
  const senderName = wire.senderName && nameOrNull(wire.senderName)
  return {
    _id: wire.messageId,
    sender: { userId: senderId, ...(senderName && { displayName: senderName }) },
    senderId,
    senderName,
    senderRole: wire.senderRole,
    type: wire.type,
    text: textOf(wire.body),
    attachments: listOf(wire.attachments, (one) =>
      isRecord(one) ? normaliseAttachment(one) : null,
    ),
    replyTo: wire.replyTo ?? null,
    createdAt: wire.createdAt,
    editedAt: wire.editedAt ?? null,
    deletedAt: wire.deletedAt ?? null,
    expiresAt: wire.expiresAt ?? null,
    reactions: flattenReactions(wire.reactions),
    batchId: wire.conversationId,
    serverSeq: wire.serverSeq,
    commentCount: wire.commentCount,
    editableUntil: wire.editableUntil ?? null,
  }
}

export interface WireComment {
  commentId: string
  authorId: string
  authorName?: string | null
  text: string
  createdAt: string
  editedAt?: string | null
  deletedAt?: string | null
}

export interface MessageComment {
  _id: string
  sender: { userId: string; displayName: string | null }
  text: string
  createdAt: string
  editedAt: string | null
  deletedAt: string | null
}

export function normaliseComment(wire: WireComment): MessageComment {
  return {
    _id: wire.commentId,
    sender: { userId: wire.authorId, displayName: nameOrNull(wire.authorName) },
    text: wire.text,
    createdAt: wire.createdAt,
    editedAt: wire.editedAt ?? null,
    deletedAt: wire.deletedAt ?? null,
  }
}
