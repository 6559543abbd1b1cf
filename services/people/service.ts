/*
 * Finds people by name or id, tells who is online, and records blocks and reports. Requests read
 * and write the tables, while socket events keep presence and blocks up to date on open screens.
 * `watch` and the presence handlers meet in the topics of a connection: subscribing adds a topic,
 * and a change of presence goes to the connections that hear it. Blocking has one path, `block`,
 * used by the socket event and by a report that asks for it. `isBlockBetween` and `personOf` are
 * exported so that other services can apply the same rules.
 */
import { privacyOf } from '../account/service.ts'
import type { Account } from '../ground/accounts.ts'
import { BASES } from '../ground/config.ts'
import type { Connection } from '../ground/connections.ts'
import { flag, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { searchable } from '../ground/search-text.ts'
import type { Service } from '../ground/service.ts'
import { signal } from '../ground/sockets.ts'
import { seedBlocks } from './seed/blocks.ts'

const SHORTEST_QUERY = 3
const MOST_RESULTS = 20

/** The assistant writes and is written to like a person, but nobody can sign in as it. */
export const ASSISTANT_UID = 'fbot_quorel'

/**
 * A block has a direction, from `uid` to `blockedUid`, and exists once per pair. Reports have no
 * key, so the same person can be reported again.
 */
const schema = `
  CREATE TABLE blocks (
    uid TEXT, blockedUid TEXT, origin TEXT, PRIMARY KEY (uid, blockedUid)
  ) STRICT;
  CREATE TABLE reports (
    uid TEXT, reportedUid TEXT, conversationId TEXT, reason TEXT, text TEXT, createdAt INTEGER
  ) STRICT;
  CREATE TABLE lastSeen (uid TEXT PRIMARY KEY, at INTEGER) STRICT;
`

type Person = Pick<Account, 'uid' | 'username' | 'displayName' | 'avatarUrl'>

/**
 * The assistant is answered from constants, without a look at the accounts. Any other unknown uid
 * gives undefined, which callers must handle.
 */
export function personOf({ accounts }: Ground, uid: string): Person | undefined {
  if (uid !== ASSISTANT_UID) return accounts.find(uid)
  return { uid, username: 'quorel', displayName: 'Quorel', avatarUrl: null }
}

/**
 * True whichever of the two did the blocking. The numbered parameters let each uid be bound once
 * and used twice.
 */
export const isBlockBetween = ({ db }: Ground, one: string, other: string): boolean =>
  db.get(
    'SELECT 1 FROM blocks WHERE (uid = ?1 AND blockedUid = ?2) OR (uid = ?2 AND blockedUid = ?1)',
    one,
    other,
  ) !== undefined

/**
 * A display name that merely repeats the username is sent as null: 'sara' and 'sara' give the name
 * null, 'sara' and 'Sara N.' give 'Sara N.'.
 */
const described = ({ uid, username, displayName }: Person) => ({
  userId: uid,
  username,
  name: displayName === username ? null : displayName,
})

/**
 * Subscribing, unsubscribing and `watch` must build the same key, or updates would miss their
 * listeners.
 */
const topicOf = (uid: string) => `presence ${uid}`

/** Finding people, and who is there, blocked or reported. */
export function createPeople(ground: Ground) {
  const { db, clock, accounts, connections } = ground
  const unknownPerson = () => new Refusal(404, 'Nobody has this id or name', { code: 'NOT_FOUND' })

  // `lastSeenAt` is null both for someone who has not been seen yet and for someone who hides it,
  // so the answer does not tell the two apart. The privacy setting has no effect on `online`.
  function presenceOf(uid: string) {
    const seen = db.get<{ at: number }>('SELECT at FROM lastSeen WHERE uid = ?', uid)
    const isShown = seen && privacyOf(ground, uid).lastSeenVisible
    return {
      online: connections.countOf(uid) > 0,
      lastSeenAt: isShown ? new Date(seen.at).toISOString() : null,
    }
  }

  /** The first socket of a person brings them online, and the last takes them away. */
  function watch(socket: Connection, isOpen: boolean): void {
    const { uid } = socket.caller
    if (isOpen && socket.namespace === '/notifications') socket.send('notification:connected', {})
    // The count must already include a socket that opens and no longer include one that closes. A
    // second socket makes it 2 instead of 1, and closing one of two leaves 1 instead of 0; neither
    // changes presence, so nothing is sent.
    if (connections.countOf(uid) !== (isOpen ? 1 : 0)) return
    // Stored before the loop, because `presenceOf` reads it back for the update.
    if (!isOpen) db.put('lastSeen', { uid, at: clock.now() })
    for (const connection of connections.hearing('/notifications', topicOf(uid))) {
      connection.send('presence:update', { userId: uid, ...presenceOf(uid) })
    }
  }

  // Goes to the chat sockets of the person who blocks or unblocks, so that their other screens
  // follow. The blocked person gets no event from here.
  function tell(uid: string, event: string, blockedUserId: string): void {
    for (const connection of connections.of('/chat-v2', uid))
      connection.send(event, { blockedUserId })
  }

  // Blocking oneself gets the same 404 as an unknown id. The check comes before the write, so a
  // refusal leaves neither a row nor an event.
  function block(uid: string, blockedUid: string, origin: string): void {
    if (uid === blockedUid || !accounts.find(blockedUid)) throw unknownPerson()
    db.put('blocks', { uid, blockedUid, origin })
    tell(uid, 'chat:user-blocked', blockedUid)
  }

  const userId = { userId: text() }

  return {
    base: BASES.apiBaseUrl,
    schema,
    seed: seedBlocks,
    watch,
    routes: [
      route(
        'GET',
        '/chat-v2/people/search',
        { bearer: true, query: { q: text() } },
        ({ caller, query }) => {
          // The length is measured after `searchable` has worked on the text, because that form is
          // what gets compared. Too short a query is answered with an empty list, not an error.
          const wanted = searchable(query.q)
          if (wanted.length < SHORTEST_QUERY) return { results: [] }
          // Names are matched in memory because `searchable` is a function of this program that
          // the query does not have.
          const found = db
            .all<Account>('SELECT * FROM accounts WHERE uid != ? ORDER BY displayName', caller.uid)
            .filter(({ username, displayName }) =>
              [username, displayName].some((name) => searchable(name).includes(wanted)),
            )
            .filter(({ uid }) => accounts.personasOf(uid).length > 0)
            .filter(({ uid }) => !isBlockBetween(ground, uid, caller.uid))
          // Cutting comes last, so people removed by the filters do not use up any of the 20
          // places.
          return { results: found.slice(0, MOST_RESULTS).map(described) }
        },
      ),

      route(
        'GET',
        '/chat-v2/people/:idOrName',
        { bearer: true, params: { idOrName: text() } },
        ({ params: { idOrName } }) => {
          // An id is tried first, then an exact username; unlike the search, this does not pass
          // the name through `searchable`.
          const found =
            personOf(ground, idOrName) ??
            db.get<Account>('SELECT * FROM accounts WHERE username = ?', idOrName)
          if (!found) throw unknownPerson()
          return described(found)
        },
      ),

      // Only what finds friends of friends reads this, and that is not here.
      route(
        'POST',
        '/chat-v2/relationships',
        { bearer: true, body: { otherUid: text(), relation: oneOf('friend') } },
        ({ body }) => {
          // A known person, the assistant included, is accepted and nothing is stored.
          if (!personOf(ground, body.otherUid)) throw unknownPerson()
        },
      ),

      route('GET', '/chat-v2/presence/:userId', { bearer: true, params: userId }, ({ params }) => {
        if (!accounts.find(params.userId)) throw unknownPerson()
        return presenceOf(params.userId)
      }),

      route('GET', '/chat-v2/blocks', { bearer: true }, ({ caller }) => ({
        blocked: db
          .all<{ blockedUid: string; origin: string }>(
            'SELECT blockedUid, origin FROM blocks WHERE uid = ? ORDER BY rowid DESC',
            caller.uid,
          )
          .map(({ blockedUid, origin }) => ({
            userId: blockedUid,
            displayName: personOf(ground, blockedUid)?.displayName,
            origin,
          })),
      })),

      route(
        'GET',
        '/chat-v2/blocks/status/:userId',
        { bearer: true, params: userId },
        ({ caller, params }) => ({
          blockedByMe:
            db.get(
              'SELECT 1 FROM blocks WHERE uid = ? AND blockedUid = ?',
              caller.uid,
              params.userId,
            ) !== undefined,
        }),
      ),

      route(
        'POST',
        '/chat-v2/reports',
        {
          bearer: true,
          body: {
            reportedUserId: text(),
            conversationId: text(),
            reason: oneOf('spam', 'harassment', 'inappropriate', 'impersonation', 'other'),
            text: optional(text()),
            alsoBlock: flag,
          },
        },
        ({ caller: { uid }, body }) => {
          // `alsoBlock` has no column and `reportedUserId` has another name there, so both are
          // taken out before the rest is stored as it came.
          const { reportedUserId, alsoBlock, ...report } = body
          if (!accounts.find(reportedUserId)) throw unknownPerson()
          db.put('reports', { uid, reportedUid: reportedUserId, ...report, createdAt: clock.now() })
          if (alsoBlock) block(uid, reportedUserId, 'chat')
        },
      ),
    ],

    handlers: [
      signal('/notifications', 'presence:subscribe', userId, ({ connection, body }) => {
        const topic = topicOf(body.userId)
        // Counts the subscriptions of this socket to the person: two screens make 2, and the topic
        // must outlive the first of them to leave.
        connection.topics.set(topic, (connection.topics.get(topic) ?? 0) + 1)
        return { ok: true, ...presenceOf(body.userId) }
      }),

      // Two screens may watch the same person over one socket.
      signal('/notifications', 'presence:unsubscribe', userId, ({ connection, body }) => {
        const topic = topicOf(body.userId)
        // From 2 the first call leaves 1 and keeps the topic, the second leaves 0 and deletes it.
        // Without a subscription the count is taken as 1, so the deletion does nothing.
        const left = (connection.topics.get(topic) ?? 1) - 1
        if (left > 0) connection.topics.set(topic, left)
        else connection.topics.delete(topic)
        return { ok: true }
      }),

      signal(
        '/chat-v2',
        'chat:block-user',
        { blockedUserId: text(), origin: oneOf('chat', 'room') },
        ({ caller, body }) => block(caller.uid, body.blockedUserId, body.origin),
      ),

      signal(
        '/chat-v2',
        'chat:unblock-user',
        {
          blockedUserId: optional(text()),
          conversationId: optional(text()),
          userId: optional(text()),
        },
        ({ caller: { uid }, body }) => {
          const blockedUid = body.blockedUserId ?? body.userId
          if (!blockedUid) throw unknownPerson()
          // With a conversation the unblocking is handed to the keepers of that room. It returns
          // before the personal block is touched or any event is sent from here.
          if (body.conversationId) {
            ground.roomKeepers.unblock(body.conversationId, uid, blockedUid)
            return { ok: true }
          }
          // Removes the caller's own direction only. If the other person has blocked too,
          // `isBlockBetween` stays true.
          db.run('DELETE FROM blocks WHERE uid = ? AND blockedUid = ?', uid, blockedUid)
          tell(uid, 'chat:user-unblocked', blockedUid)
          return { ok: true }
        },
      ),
    ],

    // `leave` writes the time without a socket closing, so no `presence:update` goes out.
    driver: ({ person }) => ({
      /** Somebody was there until just now. */
      leave: (phone: string) => db.put('lastSeen', { uid: person(phone).uid, at: clock.now() }),
    }),
  } satisfies Service
}
