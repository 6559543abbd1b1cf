import type { Ground } from '../ground/ground.ts'
import type { Caller } from '../ground/router.ts'
import { createPersons } from '../journey/persons.ts'
import { createJourneyStore, type Person } from '../journey/store.ts'

/** The real service hears of a new child through a queue. */
const PROFILE_DELAY_MS = 2000
const PREFIX = 'journey:'

export const accessSchema = `
  CREATE TABLE skillsProfiles (id TEXT PRIMARY KEY, personId TEXT UNIQUE) STRICT;
  CREATE TABLE skillsGrants (
    childRef TEXT, uid TEXT, level TEXT, branches TEXT, label TEXT, PRIMARY KEY (childRef, uid)
  ) STRICT;
`

export interface Grant {
  level: 'confirm' | 'log' | 'read'
  /** Null is every branch, and the empty list is none. */
  branches: readonly string[] | null
  /** What the family calls them in the entries they write. */
  label?: string | null
}

export type Rights =
  { role: 'guardian'; level: null; branches: null } | ({ role: 'practitioner' } & Grant)

export interface Profile {
  id: string
  childRef: string
  child: Person
}

export const childRefOf = (personId: string) => PREFIX + personId

export const isGranted = ({ branches }: Pick<Grant, 'branches'>, branch: string) =>
  branches === null || branches.includes(branch)

/** Which child has a profile, and who may see it. Children are named by "journey:" and their id. */
export function createSkillsAccess(ground: Ground) {
  const { db, clock, random } = ground
  const { childOf } = createJourneyStore(ground)

  const personOf = (childRef: string) =>
    childRef.startsWith(PREFIX)
      ? db.get<Person>('SELECT * FROM persons WHERE id = ?', childRef.slice(PREFIX.length))
      : undefined

  const idOf = (child: Person) =>
    db.get<{ id: string }>('SELECT id FROM skillsProfiles WHERE personId = ?', child.id)?.id

  /** Makes the profile at once where it is still to come; throws when there is no such child. */
  function profileOf(childRef: string): Profile {
    const child = personOf(childRef)
    if (!child) throw new Error(`There is no child ${childRef}`)
    let id = idOf(child)
    if (!id) {
      id = random.id()
      db.put('skillsProfiles', { id, personId: child.id })
    }
    return { id, childRef, child }
  }

  /** As a client finds it: a child who was entered a moment ago has none yet. */
  function findProfile(childRef: string): Profile | undefined {
    const child = personOf(childRef)
    if (!child) return undefined
    const isDue = Date.parse(child.createdAt) + PROFILE_DELAY_MS <= clock.now()
    return isDue || idOf(child) ? profileOf(childRef) : undefined
  }

  function profileById(id: string): Profile | undefined {
    const child = db.get<Person>(
      'SELECT persons.* FROM persons JOIN skillsProfiles p ON personId = persons.id WHERE p.id = ?',
      id,
    )
    return child && { id, childRef: childRefOf(child.id), child }
  }

  function grantOf(childRef: string, uid: string): Grant | undefined {
    const row = db.get<Omit<Grant, 'branches'> & { branches: string }>(
      'SELECT level, branches, label FROM skillsGrants WHERE childRef = ? AND uid = ?',
      childRef,
      uid,
    )
    return row && { ...row, branches: JSON.parse(row.branches) }
  }

  /** Each persona has its own: a therapist who is a mother too does not find her child at work. */
  function childRefsOf({ uid, apc }: Caller): string[] {
    if (apc === 'practitioner') {
      return db
        .all<{ childRef: string }>(
          'SELECT childRef FROM skillsGrants WHERE uid = ? ORDER BY rowid',
          uid,
        )
        .map(({ childRef }) => childRef)
    }
    const child = childOf(uid)
    return child ? [childRefOf(child.id)] : []
  }

  function rightsOf(caller: Caller, childRef: string): Rights | undefined {
    if (caller.apc === 'practitioner') {
      const grant = grantOf(childRef, caller.uid)
      return grant && { role: 'practitioner', ...grant }
    }
    const isGuardian = childRefsOf(caller).includes(childRef)
    return isGuardian ? { role: 'guardian', level: null, branches: null } : undefined
  }

  return {
    personOf,
    profileOf,
    findProfile,
    profileById,
    grantOf,
    childRefsOf,
    rightsOf,

    /** Replaces what this practitioner was granted before. */
    grant(childRef: string, uid: string, { level, branches, label = null }: Grant): void {
      profileOf(childRef)
      db.put('skillsGrants', { childRef, uid, level, branches: JSON.stringify(branches), label })
    },

    withdraw(childRef: string, uid: string): void {
      db.run('DELETE FROM skillsGrants WHERE childRef = ? AND uid = ?', childRef, uid)
    },

    /** For seeds and drivers: a child whose profile is there at once. It may have no guardians. */
    addChild(
      child: Pick<Person, 'firstName' | 'lastName' | 'dateOfBirth' | 'sex'>,
      guardianUids: string[] = [],
    ): Profile {
      return profileOf(childRefOf(createPersons(ground).create(child, guardianUids).id))
    },
  }
}
