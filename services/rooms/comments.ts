/*
 * Stores the comments on events, pages through them and passes reactions on to listening
 * connections. actorAt binds one person to one event, and its methods check through events or
 * rooms what that person may do before they act. add and spread check nothing and are also handed
 * out by themselves. Reactions are only sent, never stored.
 */
import { instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import { type EventStore, eventTopic } from './events.ts'
import type { Reason, Reports } from './reports.ts'
import { needsHigherRank, type RoomStore, refuse } from './store.ts'

const PAGE = 50
const SNIPPET_LENGTH = 80

/**
 * SQLite numbers seq itself when a row is put without one, as add does. Pages are ordered and cut
 * by seq, so a createdAt given by hand does not change a comment's place.
 */
export const commentsSchema = `
  CREATE TABLE eventComments (
    seq INTEGER PRIMARY KEY, commentId TEXT UNIQUE, eventId TEXT, userId TEXT, role TEXT, text TEXT,
    replyToId TEXT, createdAt INTEGER, removed INTEGER
  ) STRICT;
  CREATE INDEX commentsByEvent ON eventComments (eventId, seq);
`

interface Comment {
  seq: number
  commentId: string
  eventId: string
  userId: string
  /** What its writer was at that moment. */
  role: string | null
  text: string
  replyToId: string | null
  createdAt: number
  removed: number
}

/**
 * A caller of add may also set fields such as createdAt, which then replace the defaults.
 */
type NewComment = Pick<Comment, 'eventId' | 'userId' | 'text'> & Partial<Comment>

/** What the guests of an event write and wave while they listen. */
export function createComments(
  { db, clock, random, connections }: Ground,
  rooms: RoomStore,
  events: EventStore,
  reports: Reports,
) {
  // A comment of another event is refused just like one that does not exist. Removed comments are
  // still found.
  function get(eventId: string, commentId: string): Comment {
    const comment = db.get<Comment>('SELECT * FROM eventComments WHERE commentId = ?', commentId)
    if (comment?.eventId !== eventId) throw refuse(404, 'COMMENT_NOT_FOUND', 'It is not there')
    return comment
  }

  function describe({ eventId, commentId, userId, role, text, replyToId, ...comment }: Comment) {
    // A removed comment has an empty text, so replies to it carry no snippet.
    const answered = replyToId ? get(eventId, replyToId).text : ''
    return {
      commentId,
      userId,
      displayName: rooms.nameOf(userId),
      role: role ?? undefined,
      text,
      createdAt: instant(comment.createdAt),
      removed: comment.removed === 1,
      replyToSnippet: answered.slice(0, SNIPPET_LENGTH) || undefined,
    }
  }

  function add(given: NewComment): string {
    const commentId = random.id()
    db.put('eventComments', { commentId, createdAt: clock.now(), removed: 0, ...given })
    return commentId
  }

  /** The sender's client has drawn it already. */
  function spread(eventId: string, emoji: string, sender?: string): void {
    for (const connection of connections.hearing('/notifications', eventTopic(eventId))) {
      if (connection.caller.uid !== sender) connection.send('event:reaction', { eventId, emoji })
    }
  }

  const actorAt = (eventId: string, uid: string) => ({
    /** The newest page, or the one before a cursor. */
    comments(cursor = Number.MAX_SAFE_INTEGER) {
      const { event, isBanned } = events.visit(eventId, uid)
      // Comments of a public event that has ended can be read without entering its room, except by
      // the banned.
      const isOnShow = event.scope === 'public' && event.status === 'ended' && !isBanned
      if (!isOnShow) rooms.enter(event.roomId, uid)
      const found = db.all<Comment>(
        'SELECT * FROM eventComments WHERE eventId = ? AND seq < ? ORDER BY seq DESC LIMIT ?',
        eventId,
        cursor,
        PAGE + 1,
      )
      // The extra row only shows that more follow. With comments 1 to 60, the first page holds 60
      // down to 11 and gives cursor "11"; the second finds ten rows and gives null.
      const page = found.slice(0, PAGE)
      const nextCursor = found.length > PAGE ? String(page.at(-1)?.seq) : null
      return { comments: page.map(describe), nextCursor }
    },

    comment(text: string, replyToId?: string): string {
      const { event, guest, role, standing } = events.enter(eventId, uid)
      if (!event.commentsEnabled || event.status !== 'live') {
        throw refuse(409, 'COMMENTS_OFF', 'Nobody comments here now')
      }
      if (rooms.pauseOf(standing)) throw refuse(403, 'ROOM_RESTRICTED', 'Your posting is paused')
      // Called for its refusal alone: the answered comment must belong to this event, or describe
      // would fail on the reply later.
      if (replyToId) get(eventId, replyToId)
      const shownRole = role ?? (guest.isSpeaker ? 'speaker' : null)
      return add({ eventId, userId: uid, role: shownRole, text, replyToId })
    },

    removeComment(commentId: string): void {
      const { event, role } = events.enter(eventId, uid)
      const { userId, removed } = get(eventId, commentId)
      // Writers may remove their own comments; those of others take a role.
      if (userId !== uid && !role) throw needsHigherRank()
      // The row stays, because replies still look it up.
      db.run("UPDATE eventComments SET removed = 1, text = '' WHERE commentId = ?", commentId)
      // The audit log gets an entry only when somebody else's comment is removed for the first
      // time.
      if (userId === uid || removed) return
      rooms.audit(event.roomId, uid, 'room.event.comment.remove', { targetUid: userId })
    },

    reportComment(commentId: string, reasonId: Reason): void {
      const { roomId } = events.enter(eventId, uid).event
      const reportedUid = get(eventId, commentId).userId
      reports.file({ roomId, reportedUid, reporterUid: uid, kind: 'message', reasonId })
    },

    react(emoji: string): void {
      events.enterLive(eventId, uid)
      spread(eventId, emoji, uid)
    },
  })

  return { add, spread, actorAt }
}

export type Comments = ReturnType<typeof createComments>
