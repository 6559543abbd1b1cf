import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { createJourneyStore, type Person } from '../journey/store.ts'
import { isBlockBetween } from '../people/service.ts'

export const HOUR_MS = 60 * 60 * 1000

/** Instants are kept as they go over the wire, lists and listings as JSON. */
export const lumethSchema = `
  CREATE TABLE peerClock (id INTEGER PRIMARY KEY, aheadMs INTEGER) STRICT;
  CREATE TABLE peerPlaces (
    personId TEXT PRIMARY KEY, neighbourhoodKey TEXT, lat REAL, lng REAL
  ) STRICT;
  CREATE TABLE peerConsents (personId TEXT PRIMARY KEY, uid TEXT, at TEXT) STRICT;
  CREATE TABLE peerLinks (
    id TEXT PRIMARY KEY, fromId TEXT, toId TEXT, status TEXT, at TEXT
  ) STRICT;
  CREATE TABLE hostListings (uid TEXT PRIMARY KEY, listing TEXT) STRICT;
  CREATE TABLE hostVerifications (
    id TEXT PRIMARY KEY, uid TEXT, kind TEXT, documentRefs TEXT, state TEXT, reason TEXT,
    decidedAt TEXT, discretionary INTEGER
  ) STRICT;
  CREATE TABLE careWindows (
    id TEXT PRIMARY KEY, status TEXT, hostUid TEXT, seekerUid TEXT, personId TEXT, startsAt TEXT,
    endsAt TEXT, note TEXT, sections TEXT, priceToman INTEGER, payment TEXT, declineReason TEXT,
    conversationRef TEXT, arrivalReportedAt TEXT, arrivalConfirmedAt TEXT, markedDoneBy TEXT,
    completedAt TEXT, completedBy TEXT
  ) STRICT;
  CREATE TABLE careRatings (
    id TEXT PRIMARY KEY, windowId TEXT, fromUid TEXT, hostUid TEXT, stars INTEGER, text TEXT,
    at TEXT, replyText TEXT, replyAt TEXT
  ) STRICT;
  CREATE TABLE careRatingReports (
    ratingId TEXT, uid TEXT, reason TEXT, PRIMARY KEY (ratingId, uid)
  ) STRICT;
`

export type Side = 'seeker' | 'host'

export interface CareWindow {
  id: string
  status:
    | 'requested'
    | 'accepted'
    | 'awaiting_payment'
    | 'confirmed'
    | 'in_progress'
    | 'completed_pending'
    | 'completed'
    | 'declined'
    | 'cancelled'
    | 'refunded'
    | 'disputed'
  hostUid: string
  seekerUid: string
  personId: string
  startsAt: string
  endsAt: string
  note: string
  /** What the host may read of the profile. */
  sections: string
  /** Null until a host who negotiates has named it. */
  priceToman: number | null
  payment: 'pending' | 'held' | 'released' | 'refunded' | null
  declineReason: string | null
  conversationRef: string | null
  arrivalReportedAt: string | null
  arrivalConfirmedAt: string | null
  /** Who was the first to say that it is done. */
  markedDoneBy: Side | null
  completedAt: string | null
  /** Who had the last word. */
  completedBy: Side | 'system' | null
}

/** Between two families, each named by its child. */
export interface Link {
  id: string
  fromId: string
  toId: string
  status: 'requested' | 'accepted' | 'declined'
  at: string
}

/** Also said of what is somebody else's: that it exists is nobody else's business. */
export const unavailable = (code = 'not_found') => new Refusal(404, 'It is not there', { code })

export const uidOfSide = (window: CareWindow, side: Side) =>
  side === 'host' ? window.hostUid : window.seekerUid

export const isActive = ({ status }: CareWindow) =>
  status === 'confirmed' || status === 'in_progress'

/** To the quarter of an hour. */
export const hoursOf = ({ startsAt, endsAt }: Pick<CareWindow, 'startsAt' | 'endsAt'>) =>
  Math.round(((Date.parse(endsAt) - Date.parse(startsAt)) / HOUR_MS) * 4) / 4

export function createLumethStore(ground: Ground) {
  const { db, clock, accounts } = ground
  const { childOf, ownChild, add, change } = createJourneyStore(ground)

  /** Peer care has a clock of its own, so that days can pass without ending anybody's session. */
  const aheadMs = () => db.get<{ aheadMs: number }>('SELECT aheadMs FROM peerClock')?.aheadMs ?? 0
  const instant = (inMs = 0) => new Date(clock.now() + aheadMs() + inMs).toISOString()

  const consentOf = (personId: string) =>
    db.get<{ uid: string; at: string }>('SELECT * FROM peerConsents WHERE personId = ?', personId)

  const guardiansOf = (personId: string) =>
    db
      .all<{ uid: string }>('SELECT uid FROM guardians WHERE personId = ?', personId)
      .map(({ uid }) => uid)
      .filter((uid) => accounts.personasOf(uid).includes('family'))

  /** A block by either parent keeps the whole family away. */
  const isBlocked = (uids: string[], others: string[]) =>
    uids.some((uid) => others.some((other) => isBlockBetween(ground, uid, other)))

  const linkBetween = (one: string, other: string) =>
    db.get<Link>(
      'SELECT * FROM peerLinks WHERE (fromId = ?1 AND toId = ?2) OR (fromId = ?2 AND toId = ?1)',
      one,
      other,
    )

  return {
    childOf,
    ownChild,
    add,
    change,
    instant,
    consentOf,
    guardiansOf,
    isBlocked,
    linkBetween,
    moveClock: (ms: number) => db.put('peerClock', { id: 1, aheadMs: aheadMs() + ms }),
    nameOf: (uid: string) => accounts.find(uid)?.displayName ?? '',

    child(personId: string): Person {
      const child = db.get<Person>('SELECT * FROM persons WHERE id = ?', personId)
      if (!child) throw unavailable()
      return child
    },

    /** Whether this person may read what the child's family shares with its connections. */
    isConnected(uid: string, personId: string): boolean {
      const own = childOf(uid)?.id ?? ''
      return (
        linkBetween(own, personId)?.status === 'accepted' &&
        [own, personId].every(consentOf) &&
        !isBlocked(guardiansOf(own), guardiansOf(personId))
      )
    },

    /** A host reads about the child from the confirmation until the end. */
    isCardOpen: (window: CareWindow) => isActive(window) && instant() < window.endsAt,

    /** The latest first. */
    windowsWhere: (condition: string, ...values: string[]) =>
      db.all<CareWindow>(
        `SELECT * FROM careWindows WHERE ${condition} ORDER BY startsAt DESC`,
        ...values,
      ),
  }
}
