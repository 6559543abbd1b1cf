/*
 * Takes appeals from banned people and settles them. A rejected appeal stays stored and counts
 * towards the limit and the cooldown that file checks. An upheld one goes through liftBan, which
 * deletes the person's appeals in that room, so a later ban starts from zero.
 */
import { instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { DAY_MS, type RoomStore, refuse } from './store.ts'

const MOST_APPEALS = 3
/**
 * Runs from the decision, not from the filing.
 */
const COOLDOWN_MS = DAY_MS

export const appealsSchema = `
  CREATE TABLE roomAppeals (
    id TEXT PRIMARY KEY, roomId TEXT, uid TEXT, note TEXT, state TEXT, createdAt INTEGER,
    decidedAt INTEGER, decisionNote TEXT
  ) STRICT;
`

interface Appeal {
  id: string
  roomId: string
  uid: string
  /**
   * There is no upheld state, as such a row is deleted.
   */
  state: 'new' | 'rejected'
  createdAt: number
  decidedAt: number | null
  decisionNote: string | null
}

/** What banned people ask of the service's own review team. Appeals end with their ban. */
export function createAppeals({ db, clock, random }: Ground, rooms: RoomStore) {
  // Oldest first: latestOf and file both take the last one as the newest.
  const of = (roomId: string, uid: string) =>
    db.all<Appeal>(
      'SELECT * FROM roomAppeals WHERE roomId = ? AND uid = ? ORDER BY createdAt',
      roomId,
      uid,
    )

  const waiting = () => db.all<Appeal>("SELECT * FROM roomAppeals WHERE state = 'new'")

  function latestOf(roomId: string, uid: string) {
    const appeal = of(roomId, uid).at(-1)
    if (!appeal) return null
    const { state, createdAt, decidedAt, decisionNote } = appeal
    return { state, createdAt: instant(createdAt), decidedAt: instant(decidedAt), decisionNote }
  }

  /** The person is a member again, as before the ban. */
  function liftBan(roomId: string, uid: string): void {
    db.run('DELETE FROM roomAppeals WHERE roomId = ? AND uid = ?', roomId, uid)
    rooms.changeStanding(roomId, uid, { bannedAt: null, bannedBy: null, banReason: null })
    rooms.admit(roomId, uid)
  }

  function decide(appeal: Appeal, outcome: 'uphold' | 'reject', decisionNote?: string): void {
    const { roomId, uid } = appeal
    // An upheld appeal is written as rejected too, but liftBan deletes it right after. The spread
    // also carries the note, which SELECT * returns though Appeal does not declare it.
    db.put('roomAppeals', { ...appeal, state: 'rejected', decidedAt: clock.now(), decisionNote })
    if (outcome === 'uphold') liftBan(roomId, uid)
    const entry = { byRole: 'company', targetUid: uid } as const
    rooms.audit(roomId, ASSISTANT_UID, `room.appeal.${outcome}`, entry)
  }

  return {
    latestOf,
    liftBan,
    waiting,
    decide,

    file(roomId: string, uid: string, note: string) {
      if (!rooms.visit(roomId, uid).isBanned) throw refuse(409, 'NOT_BANNED', 'You are not banned')
      const earlier = of(roomId, uid)
      const last = earlier.at(-1)
      if (last?.state === 'new') throw refuse(409, 'APPEAL_PENDING', 'One is under review')
      if (earlier.length >= MOST_APPEALS) throw refuse(409, 'APPEAL_LIMIT', 'No more are read')
      // Decided six hours ago, an appeal leaves 18 hours to wait, sent as 64800 seconds.
      const waitMs = last?.decidedAt ? last.decidedAt + COOLDOWN_MS - clock.now() : 0
      if (waitMs > 0) {
        // Rounded up, so that a last fraction of a second is not announced as 0.
        const retryAfterSeconds = Math.ceil(waitMs / 1000)
        throw refuse(429, 'APPEAL_COOLDOWN', 'It is too early for another', { retryAfterSeconds })
      }
      const appeal = { id: random.id(), roomId, uid, note, state: 'new', createdAt: clock.now() }
      db.put('roomAppeals', appeal)
      return latestOf(roomId, uid)
    },
  }
}

export type Appeals = ReturnType<typeof createAppeals>
