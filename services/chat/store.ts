import { conferenceOf } from '../conference/store.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { isBlockBetween, personOf } from '../people/service.ts'
import { wardenOf } from './warden.ts'

export const chatSchema = `
  CREATE TABLE conversations (
    id TEXT PRIMARY KEY, type TEXT, title TEXT, avatarUrl TEXT, coverUrl TEXT, ownerId TEXT,
    adminOnlyMessages INTEGER, isPublic INTEGER, memberLimit INTEGER, createdAt INTEGER,
    lastSeq INTEGER, careWindow TEXT, closedAt INTEGER
  ) STRICT;
  CREATE TABLE members (
    conversationId TEXT, uid TEXT, joinedAt INTEGER, isAdmin INTEGER, seenSeq INTEGER, deliveredSeq INTEGER,
    leftAt INTEGER, leftSeq INTEGER, isMuted INTEGER, muteUntil INTEGER,
    PRIMARY KEY (conversationId, uid)
  ) STRICT;
  CREATE INDEX membersByPerson ON members (uid);
  CREATE TABLE messages (
    id TEXT UNIQUE, conversationId TEXT, seq INTEGER, senderId TEXT, type TEXT, body TEXT,
    attachments TEXT, replyTo TEXT, createdAt INTEGER, editedAt INTEGER, deletedAt INTEGER,
    expiresAt INTEGER, PRIMARY KEY (conversationId, seq)
  ) STRICT;
  CREATE TABLE hiddenMessages (uid TEXT, messageId TEXT, PRIMARY KEY (uid, messageId)) STRICT;
  CREATE TABLE reactions (messageId TEXT, uid TEXT, code INTEGER, PRIMARY KEY (messageId, uid)) STRICT;
  CREATE TABLE comments (
    id TEXT PRIMARY KEY, messageId TEXT, authorId TEXT, text TEXT, createdAt INTEGER
  ) STRICT;
  CREATE INDEX commentsByMessage ON comments (messageId);
  CREATE TABLE assistantThreads (conversationId TEXT PRIMARY KEY, uid TEXT, clientRef TEXT) STRICT;
`

export interface Conversation {
  id: string
  type: 'direct' | 'group' | 'channel' | 'room'
  title: string | null
  avatarUrl: string | null
  coverUrl: string | null
  ownerId: string | null
  adminOnlyMessages: number
  isPublic: number
  memberLimit: number | null
  createdAt: number
  /** The sequence number of the newest message. */
  lastSeq: number
  /** Of a group that looks after a child for some hours: when, as JSON. */
  careWindow: string | null
  /** When those hours ended; nobody writes there any more. */
  closedAt: number | null
}

export interface Member {
  conversationId: string
  uid: string
  joinedAt: number
  isAdmin: number
  seenSeq: number
  deliveredSeq: number
  /** Who left reads on up to the message that was the newest then. */
  leftAt: number | null
  leftSeq: number | null
  isMuted: number
  muteUntil: number | null
}

export interface Message {
  id: string
  conversationId: string
  seq: number
  senderId: string
  type: string
  body: string
  /** In the form in which clients receive them, as JSON. */
  attachments: string
  replyTo: string | null
  createdAt: number
  editedAt: number | null
  deletedAt: number | null
  expiresAt: number | null
}

/** A conversation of a practitioner with the assistant. */
export interface Thread {
  conversationId: string
  uid: string
  /** The child it is about, if any. */
  clientRef: string | null
}

export type NewMessage = Pick<Message, 'conversationId' | 'senderId' | 'body'> & Partial<Message>

interface Range {
  above?: number
  below?: number
  limit: number
  oldestFirst?: boolean
}

const NEWCOMER = {
  deliveredSeq: 0,
  leftAt: null,
  leftSeq: null,
  isMuted: 0,
  muteUntil: null,
}

export const directId = (...uids: [string, string]) => `c:${uids.sort().join(':')}`

export const isMutedAt = (now: number, { isMuted, muteUntil }: Member) =>
  isMuted === 1 && (muteUntil === null || muteUntil > now)

export const notFound = () =>
  new Refusal(404, 'There is no such conversation', { code: 'NOT_FOUND' })
export const forbidden = (message: string) => new Refusal(403, message, { code: 'FORBIDDEN' })
export const refused = (code: string, message: string) => new Refusal(409, message, { code })

/** Conversations, who is in them, and their messages. */
export function createChatStore(ground: Ground) {
  const { db, clock, random } = ground

  const find = (id: string) => db.get<Conversation>('SELECT * FROM conversations WHERE id = ?', id)

  const memberOf = (conversationId: string, uid: string) =>
    db.get<Member>(
      'SELECT * FROM members WHERE conversationId = ? AND uid = ?',
      conversationId,
      uid,
    )

  /** Those who left are not among them. */
  const membersOf = (conversationId: string) =>
    db.all<Member>(
      'SELECT * FROM members WHERE conversationId = ? AND leftAt IS NULL ORDER BY joinedAt, uid',
      conversationId,
    )

  function join(conversationId: string, uid: string, isAdmin = 0): void {
    // What was said before is there to read, but not as something new.
    const seenSeq = find(conversationId)?.lastSeq ?? 0
    const joinedAt = clock.now()
    db.put('members', { ...NEWCOMER, conversationId, uid, joinedAt, isAdmin, seenSeq })
  }

  function create(given: Partial<Conversation> & Pick<Conversation, 'type'>, uids: string[]) {
    const conversation: Conversation = {
      id: random.id(),
      title: null,
      avatarUrl: null,
      coverUrl: null,
      ownerId: null,
      adminOnlyMessages: 0,
      isPublic: 0,
      memberLimit: null,
      createdAt: clock.now(),
      lastSeq: 0,
      careWindow: null,
      closedAt: null,
      ...given,
    }
    db.put('conversations', { ...conversation })
    for (const uid of uids) join(conversation.id, uid, uid === conversation.ownerId ? 1 : 0)
    return conversation
  }

  /** The two people of a direct conversation, which has this id whether or not it exists yet. */
  function pairOf(conversationId: string, uid: string): string[] | undefined {
    const uids = conversationId.split(':').slice(1)
    const [one, other] = uids
    if (!one || !other || directId(one, other) !== conversationId) return undefined
    return uids.includes(uid) && uids.every((each) => personOf(ground, each)) ? uids : undefined
  }

  /** A public conference room takes in whoever asks for it. */
  function walkIn(conversationId: string, uid: string): Member | undefined {
    if (conferenceOf(ground, conversationId)?.membersOnly === false) join(conversationId, uid)
    return memberOf(conversationId, uid)
  }

  /** What a member finds; a direct conversation begins when one of the two first asks for it. */
  function open(conversationId: string, uid: string) {
    const found = find(conversationId)
    const pair = found ? undefined : pairOf(conversationId, uid)
    const conversation = pair ? create({ id: conversationId, type: 'direct' }, pair) : found
    const member = memberOf(conversationId, uid) ?? walkIn(conversationId, uid)
    if (!conversation || !member) throw notFound()
    return { conversation, member }
  }

  /** As `open`, for whoever wants to change something there. */
  function enter(conversationId: string, uid: string) {
    const opened = open(conversationId, uid)
    if (opened.member.leftAt !== null) throw forbidden('You left this conversation')
    if (opened.conversation.type === 'direct') {
      const [one = '', other = ''] = conversationId.split(':').slice(1)
      if (isBlockBetween(ground, one, other)) {
        throw new Refusal(403, 'One of you has blocked the other', { code: 'BLOCKED' })
      }
    }
    return opened
  }

  /** What a member can read; nothing that has expired, or that they deleted for themselves. */
  function read({ conversationId, uid, leftSeq }: Member, range: Range): Message[] {
    const { above = 0, below = Number.MAX_SAFE_INTEGER, limit, oldestFirst } = range
    return db.all<Message>(
      `SELECT * FROM messages WHERE conversationId = ? AND seq > ? AND seq < ?
         AND (expiresAt IS NULL OR expiresAt > ?)
         AND id NOT IN (SELECT messageId FROM hiddenMessages WHERE uid = ?)
       ORDER BY seq ${oldestFirst ? 'ASC' : 'DESC'} LIMIT ?`,
      conversationId,
      above,
      Math.min(below, (leftSeq ?? below) + 1),
      clock.now(),
      uid,
      limit,
    )
  }

  function add(given: NewMessage): Message {
    const { conversationId } = given
    db.run('UPDATE conversations SET lastSeq = lastSeq + 1 WHERE id = ?', conversationId)
    const message: Message = {
      id: random.id(),
      type: 'text',
      attachments: '[]',
      replyTo: null,
      createdAt: clock.now(),
      editedAt: null,
      deletedAt: null,
      expiresAt: null,
      ...given,
      seq: find(conversationId)?.lastSeq ?? 0,
    }
    db.put('messages', { ...message })
    return message
  }

  return {
    find,
    memberOf,
    membersOf,
    join,
    create,
    open,
    enter,
    read,
    add,

    /** Everything that a person is or was in, the most recent activity first. */
    conversationsOf: (uid: string) =>
      db
        .all<Conversation>(
          `SELECT conversations.* FROM conversations JOIN members ON conversationId = id
         WHERE uid = ? AND (type != 'direct' OR lastSeq > 0)
         ORDER BY coalesce(
           (SELECT createdAt FROM messages WHERE conversationId = conversations.id AND seq = lastSeq),
           conversations.createdAt
         ) DESC, conversations.rowid DESC`,
          uid,
        )
        .filter(({ id }) => !wardenOf(ground, id)),

    threadOf: (conversationId: string) =>
      db.get<Thread>('SELECT * FROM assistantThreads WHERE conversationId = ?', conversationId),

    threadsOf: (uid: string) => db.all<Thread>('SELECT * FROM assistantThreads WHERE uid = ?', uid),

    message(id: string): Message | undefined {
      return db.get<Message>('SELECT * FROM messages WHERE id = ?', id)
    },

    change(id: string, changes: Partial<Conversation>): void {
      const conversation = find(id)
      if (conversation) db.put('conversations', { ...conversation, ...changes })
    },

    changeMember(member: Member, changes: Partial<Member>): void {
      db.put('members', { ...member, ...changes })
    },

    removeMember({ conversationId, uid }: Member): void {
      db.run('DELETE FROM members WHERE conversationId = ? AND uid = ?', conversationId, uid)
      ground.roomKeepers.review(uid)
    },

    changeMessage(message: Message, changes: Partial<Message>): Message {
      const changed = { ...message, ...changes }
      db.put('messages', { ...changed })
      return changed
    },
  }
}

export type ChatStore = ReturnType<typeof createChatStore>
