import { BASES } from '../ground/config.ts'
import { flag, Malformed, optional } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'

const GRACE_MS = 14 * 24 * 60 * 60 * 1000

const schema = `
  CREATE TABLE chatPrivacy (uid TEXT PRIMARY KEY, lastSeenVisible INTEGER, seenVisible INTEGER) STRICT;
  CREATE TABLE chatDeletions (uid TEXT PRIMARY KEY, scheduledFor INTEGER) STRICT;
`

/** What others may see of a person: everything, until the person hides it. */
export function privacyOf({ db }: Ground, uid: string) {
  const stored = db.get<{ lastSeenVisible: number; seenVisible: number }>(
    'SELECT lastSeenVisible, seenVisible FROM chatPrivacy WHERE uid = ?',
    uid,
  )
  return {
    lastSeenVisible: stored?.lastSeenVisible !== 0,
    seenVisible: stored?.seenVisible !== 0,
  }
}

/** What the chat service keeps about an account: what others may see, and a planned deletion. */
export function createAccount(ground: Ground) {
  const { db, clock } = ground

  const deletionOf = (uid: string) => {
    const planned = db.get<{ scheduledFor: number }>(
      'SELECT scheduledFor FROM chatDeletions WHERE uid = ?',
      uid,
    )
    return planned
      ? { status: 'scheduled', scheduledFor: new Date(planned.scheduledFor).toISOString() }
      : { status: 'none' }
  }

  return {
    base: BASES.apiBaseUrl,
    schema,
    routes: [
      route('GET', '/chat-v2/privacy', { bearer: true }, ({ caller }) =>
        privacyOf(ground, caller.uid),
      ),

      route(
        'PUT',
        '/chat-v2/privacy',
        { bearer: true, body: { lastSeenVisible: optional(flag), seenVisible: optional(flag) } },
        ({ caller: { uid }, body }) => {
          const { lastSeenVisible, seenVisible } = body
          if (lastSeenVisible === undefined && seenVisible === undefined) {
            throw new Malformed('body', 'changes nothing')
          }
          const before = privacyOf(ground, uid)
          db.put('chatPrivacy', {
            uid,
            lastSeenVisible: Number(lastSeenVisible ?? before.lastSeenVisible),
            seenVisible: Number(seenVisible ?? before.seenVisible),
          })
          return privacyOf(ground, uid)
        },
      ),

      route('GET', '/chat-v2/account/deletion', { bearer: true }, ({ caller }) =>
        deletionOf(caller.uid),
      ),

      route('POST', '/chat-v2/account/deletion/schedule', { bearer: true }, ({ caller }) => {
        db.put('chatDeletions', { uid: caller.uid, scheduledFor: clock.now() + GRACE_MS })
        return deletionOf(caller.uid)
      }),

      route('DELETE', '/chat-v2/account/deletion', { bearer: true }, ({ caller }) => {
        db.run('DELETE FROM chatDeletions WHERE uid = ?', caller.uid)
        return deletionOf(caller.uid)
      }),
    ],
  } satisfies Service
}
