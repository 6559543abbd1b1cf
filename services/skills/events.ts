import type { Ground } from '../ground/ground.ts'

export const eventsSchema = `
  CREATE TABLE skillsEvents (
    seq INTEGER PRIMARY KEY, profileId TEXT, at INTEGER, type TEXT, actorUid TEXT, actorRole TEXT,
    actorLabel TEXT, nodeKey TEXT, finding TEXT, andBelow INTEGER, detail TEXT, retracted INTEGER
  ) STRICT;
  CREATE INDEX skillsEventsByProfile ON skillsEvents (profileId);
`

export type Status =
  | 'not_due'
  | 'unknown'
  | 'not_yet'
  | 'emerging'
  | 'reported'
  | 'achieved'
  | 'lost'
  | 'not_applicable'

export interface Actor {
  uid: string | null
  role: 'guardian' | 'practitioner' | 'system'
  label?: string | null
}

export interface SkillsEvent {
  seq: number
  profileId: string
  at: number
  type:
    | 'triage_answered'
    | 'follow_up_answered'
    | 'baseline_answered'
    | 'assessed'
    | 'practice_logged'
    | 'note_added'
  actorUid: string | null
  actorRole: Actor['role']
  actorLabel: string | null
  nodeKey: string
  /** "seen" is confirmed or only reported, by who saw it. */
  finding: Status | 'seen' | null
  /** The steps below it of which nothing is known count as seen. */
  andBelow: number
  /** The answer, the practice or the note. */
  detail: string | null
  retracted: number
}

type Happening = Pick<SkillsEvent, 'type' | 'nodeKey'> &
  Partial<Pick<SkillsEvent, 'finding' | 'andBelow' | 'detail'>>

/** All that was ever said of a child. Nothing else is kept, so taking back restores what was before. */
export function createEvents({ db, clock }: Ground) {
  return {
    /** The oldest first. */
    of: (profileId: string) =>
      db.all<SkillsEvent>('SELECT * FROM skillsEvents WHERE profileId = ? ORDER BY seq', profileId),

    record(profileId: string, actor: Actor, happening: Happening, at = clock.now()): SkillsEvent {
      const { type, nodeKey, finding = null, andBelow = 0, detail = null } = happening
      const { uid, role, label = null } = actor
      return db.get(
        'INSERT INTO skillsEvents VALUES (NULL, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0) RETURNING *',
        ...[profileId, at, type, uid, role, label, nodeKey, finding, andBelow, detail],
      ) as SkillsEvent
    },

    retract: (seq: number) =>
      void db.run('UPDATE skillsEvents SET retracted = 1 WHERE seq = ?', seq),
  }
}
