import type { Ground } from '../ground/ground.ts'
import { personOf } from '../people/service.ts'
import type { Attachment } from './attachments.ts'
import type { ChatStore, Member, Message } from './store.ts'
import { wardenOf } from './warden.ts'

const EDITABLE_MS = 15 * 60 * 1000
const PREVIEW_LENGTH = 120

const SYSTEM_PREVIEWS: Record<string, string> = {
  'group-created': 'Group created',
  'member-added': 'Member added',
  'member-left': 'Member left',
  'member-removed': 'Member removed',
}

/** What a message about a call begins with; the rest is a record of the call. */
const CALL_MARKER = '\u0001rizid-call\u0001'

function callPreview(body: string): string {
  const call = `${body.match(/"callType":"(voice|video)"/)?.[1] ?? ''} call`.trim()
  const isMissed = /"outcome":"(missed|cancelled)"/.test(body)
  return isMissed ? `Missed ${call}` : call.charAt(0).toUpperCase() + call.slice(1)
}

/** A message in a few words, for lists and notices. */
export function previewOf({ type, body, attachments }: Message): string {
  if (type === 'system') return SYSTEM_PREVIEWS[JSON.parse(body).event] ?? ''
  if (type === 'family_invite') return JSON.parse(body).from_name ?? ''
  if (body.startsWith(CALL_MARKER)) return callPreview(body)
  return attachments === '[]' ? body.slice(0, PREVIEW_LENGTH) : 'Attachment'
}

export const instant = (at: number | null) => (at === null ? null : new Date(at).toISOString())

/** Conversations and messages as clients read them, and the ways to whoever should hear of them. */
export function createChatWire(ground: Ground, store: ChatStore) {
  const { db, connections } = ground

  const reactionsOf = (messageId: string): Record<string, number[]> =>
    Object.fromEntries(
      db
        .all<{ uid: string; code: number }>(
          'SELECT uid, code FROM reactions WHERE messageId = ? ORDER BY rowid',
          messageId,
        )
        .map(({ uid, code }) => [uid, [code]]),
    )

  const commentCountOf = (messageId: string): number =>
    db.get<{ count: number }>(
      'SELECT count(*) AS count FROM comments WHERE messageId = ?',
      messageId,
    )?.count ?? 0

  function describeMessage(message: Message) {
    const { id, seq, createdAt, editedAt, deletedAt, expiresAt, ...same } = message
    const isEditable = message.type === 'text' && deletedAt === null
    return {
      ...same,
      messageId: id,
      senderName: personOf(ground, message.senderId)?.displayName ?? null,
      senderRole: wardenOf(ground, message.conversationId)?.roleOf(message.senderId) ?? null,
      attachments: JSON.parse(message.attachments) as Attachment[],
      createdAt: instant(createdAt),
      editedAt: instant(editedAt),
      deletedAt: instant(deletedAt),
      expiresAt: instant(expiresAt),
      editableUntil: isEditable ? instant(createdAt + EDITABLE_MS) : null,
      reactions: reactionsOf(id),
      serverSeq: seq,
      commentCount: commentCountOf(id),
    }
  }

  function unreadOf(member: Member): number {
    const { seenSeq: above } = member
    return store
      .read(member, { above, limit: 1000 })
      .filter(({ senderId, deletedAt }) => senderId !== member.uid && deletedAt === null).length
  }

  function newestOf(member: Member): Message | undefined {
    const newest = store.read(member, { limit: 1 })[0]
    if (!newest?.deletedAt) return newest
    return store.read(member, { limit: 1000 }).find(({ deletedAt }) => deletedAt === null)
  }

  /** A conversation as one of its members finds it. */
  function describeConversation(conversationId: string, uid: string) {
    const { conversation, member } = store.open(conversationId, uid)
    const { id, lastSeq: _seq, memberLimit: _limit, createdAt, ...others } = conversation
    const { careWindow, closedAt, ...same } = others
    const members = store.membersOf(id)
    const newest = newestOf(member)
    return {
      ...same,
      conversationId: id,
      participants: members.map(({ uid }) => {
        const person = personOf(ground, uid)
        return { userId: uid, name: person?.displayName, avatarUrl: person?.avatarUrl }
      }),
      admins: members.filter(({ isAdmin }) => isAdmin).map(({ uid }) => uid),
      adminOnlyMessages: conversation.adminOnlyMessages === 1,
      isPublic: conversation.isPublic === 1,
      unread: unreadOf(member),
      lastActivityAt: instant(newest?.createdAt ?? createdAt),
      lastMessage: newest ? { preview: previewOf(newest) } : null,
      ...(careWindow && {
        kind: 'care_group',
        careGroup: JSON.parse(careWindow),
        closedAt: instant(closedAt),
      }),
      ...(store.threadOf(id) && { kind: 'practitioner_assistant' }),
      left: member.leftAt === null ? undefined : { leftAt: instant(member.leftAt) },
    }
  }

  return {
    reactionsOf,
    describeMessage,
    describeConversation,

    /** Those who have the conversation open, wherever they are. */
    toReaders(conversationId: string, event: string, payload: object): void {
      for (const connection of connections.hearing('/chat-v2', conversationId)) {
        connection.send(event, { conversationId, ...payload })
      }
    },

    toMembers(conversationId: string, event: string, payload: object, except?: string): void {
      const uids = store.membersOf(conversationId).map(({ uid }) => uid)
      for (const connection of connections.of('/chat-v2', ...uids)) {
        if (connection.caller.uid === except) continue
        connection.send(event, { conversationId, ...payload })
      }
    },
  }
}

export type ChatWire = ReturnType<typeof createChatWire>
