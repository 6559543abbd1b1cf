import type { Ground } from '../ground/ground.ts'
import { createSkillsAccess, type Grant } from '../skills/access.ts'

/** Each allows more than the next. */
export const LEVELS = ['confirm', 'log', 'read'] as const

export const connectionsSchema = `
  CREATE TABLE careConnections (
    id TEXT PRIMARY KEY, kind TEXT, uid TEXT, childRef TEXT, childDisplayName TEXT, level TEXT,
    branches TEXT, label TEXT, startedAt INTEGER, endedAt INTEGER, endReason TEXT
  ) STRICT;
  CREATE INDEX careConnectionsByChild ON careConnections (childRef);
`

/** What a family lets a practitioner into. */
export interface Offer {
  childRef: string
  childDisplayName: string
  level: Grant['level']
  /** The empty list is every branch. */
  branches: readonly string[]
  label?: string | null
}

export type EndReason = 'revoked_by_family' | 'left_by_practitioner' | 'clinic_link_ended'

export interface Connection extends Offer {
  id: string
  kind: 'invite' | 'clinic'
  /** The practitioner. */
  uid: string
  startedAt: number
  endedAt: number | null
  endReason: EndReason | null
}

export const isActive = ({ endedAt }: Connection) => endedAt === null

/** Who works with which child. Each change reaches the child's skills profile at once. */
export function createCareConnections(ground: Ground) {
  const { db, clock, random } = ground
  const access = createSkillsAccess(ground)

  /** The newest first. */
  const where = (condition: string, ...values: string[]): Connection[] =>
    db
      .all<Omit<Connection, 'branches'> & { branches: string }>(
        `SELECT * FROM careConnections WHERE ${condition} ORDER BY startedAt DESC, rowid DESC`,
        ...values,
      )
      .map((row) => ({ ...row, branches: JSON.parse(row.branches) }))

  const between = (uid: string, childRef: string) =>
    where('childRef = ? AND uid = ?', childRef, uid)

  /** Whoever is connected both by a code and through a centre may do what either allows. */
  function save(connection: Connection): Connection {
    const { uid, childRef } = connection
    db.put('careConnections', { ...connection, branches: JSON.stringify(connection.branches) })
    const active = between(uid, childRef).filter(isActive)
    const level = LEVELS.find((one) => active.some((each) => each.level === one))
    const seesAll = active.some(({ branches }) => branches.length === 0)
    const branches = seesAll ? null : [...new Set(active.flatMap((each) => each.branches))]
    const label = active.find((each) => each.label)?.label
    if (level) access.grant(childRef, uid, { level, branches, label })
    else access.withdraw(childRef, uid)
    return connection
  }

  return {
    between,
    find: (id: string): Connection | undefined => where('id = ?', id)[0],
    ofPractitioner: (uid: string) => where('uid = ?', uid),
    ofChild: (childRef: string) => where('childRef = ?', childRef),

    begin(
      uid: string,
      offer: Offer,
      { kind = 'invite', startedAt = clock.now() }: Partial<Connection> = {},
    ): Connection {
      return save({
        ...offer,
        id: random.id(),
        kind,
        uid,
        startedAt,
        endedAt: null,
        endReason: null,
      })
    },

    end: (connection: Connection, endReason: EndReason, endedAt = clock.now()) =>
      save({ ...connection, endedAt, endReason }),
  }
}
