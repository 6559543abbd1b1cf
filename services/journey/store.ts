import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal } from '../ground/router.ts'

/** Instants are kept as they go over the wire. */
export const journeySchema = `
  CREATE TABLE persons (
    id TEXT PRIMARY KEY, firstName TEXT, lastName TEXT, dateOfBirth TEXT, sex TEXT, talks TEXT,
    talksAt TEXT, talksOnPath TEXT, noMedicationAt TEXT, noMedicationBy TEXT, createdAt TEXT
  ) STRICT;
  CREATE TABLE guardians (uid TEXT PRIMARY KEY, personId TEXT) STRICT;
  CREATE TABLE profileItems (
    id TEXT PRIMARY KEY, personId TEXT, sectionKey TEXT, choiceKey TEXT, label TEXT, value TEXT,
    effectiveFrom TEXT, source TEXT, authorUid TEXT
  ) STRICT;
  CREATE TABLE profileItemVersions (
    itemId TEXT, label TEXT, value TEXT, effectiveFrom TEXT, effectiveTo TEXT, recordedBy TEXT
  ) STRICT;
  CREATE TABLE factSuggestions (
    id TEXT PRIMARY KEY, personId TEXT, sectionKey TEXT, label TEXT, value TEXT
  ) STRICT;
  CREATE TABLE medications (
    id TEXT PRIMARY KEY, personId TEXT, name TEXT, strength TEXT, form TEXT, photoRef TEXT,
    state TEXT, startedAt TEXT, endedAt TEXT, asNeeded INTEGER, note TEXT, remindsBy TEXT
  ) STRICT;
  CREATE TABLE medicationSchedules (
    id TEXT PRIMARY KEY, medicationId TEXT, amountPerDose TEXT, frequency TEXT, times TEXT,
    timezone TEXT, effectiveFrom TEXT, supersededAt TEXT
  ) STRICT;
  CREATE TABLE personPhotos (
    id TEXT PRIMARY KEY, personId TEXT, photoRef TEXT, addedAt TEXT, isMain INTEGER,
    orderIndex INTEGER
  ) STRICT;
`

export interface Person {
  id: string
  firstName: string
  lastName: string
  dateOfBirth: string
  sex: 'boy' | 'girl'
  talks: string | null
  talksAt: string | null
  /** What the skills service has found since the family last said it. */
  talksOnPath: string | null
  noMedicationAt: string | null
  noMedicationBy: string | null
  createdAt: string
}

/** The tables whose rows belong to one child. */
type Table = 'profileItems' | 'factSuggestions' | 'medications' | 'personPhotos'

/** The rules of a call whose path names one thing by its id. */
export const BY_ID = { bearer: true, params: { id: text() } } as const

/** The same for "id:verb". */
export const byIdAndVerb = <Verb extends string>(...verbs: Verb[]) => {
  const whole = text(
    new RegExp(`^[^:]+:(${verbs.join('|')})$`),
    `must end in :${verbs.join(', :')}`,
  )
  const act = (value: unknown, name: string) => whole(value, name).split(':') as [string, Verb]
  return { bearer: true, params: { act } } as const
}

export const conflict = (code: string, message: string) => new Refusal(409, message, { code })

/** Also said of another family's things: that they exist is nobody else's business. */
const notFound = () => new Refusal(404, 'There is nothing of this id', { code: 'NOT_FOUND' })

export function createJourneyStore({ db, clock, random }: Ground) {
  const childOf = (uid: string) =>
    db.get<Person>(
      'SELECT persons.* FROM persons JOIN guardians ON personId = id WHERE uid = ?',
      uid,
    )

  return {
    childOf,
    now: () => new Date(clock.now()).toISOString(),

    ownChild(caller: Caller, personId: string): Person {
      const child = childOf(caller.uid)
      if (child?.id !== personId) throw notFound()
      return child
    },

    own<Row extends { personId: string }>(caller: Caller, table: Table, id: string): Row {
      const row = db.get<Row>(`SELECT * FROM ${table} WHERE id = ?`, id)
      if (!row || row.personId !== childOf(caller.uid)?.id) throw notFound()
      return row
    },

    /** The oldest first. */
    all: <Row>(table: Table, personId: string) =>
      db.all<Row>(`SELECT * FROM ${table} WHERE personId = ? ORDER BY rowid`, personId),

    add<Row extends Record<string, string | number | null | undefined>>(table: string, row: Row) {
      const added = { id: random.id(), ...row }
      db.put(table, added)
      return added
    },

    /** The row keeps its place among the others; what is undefined stays as it is. */
    change<Row extends { id: string }>(table: string, row: Row, changes: Partial<Row>): Row {
      const given = Object.entries(changes).filter(([, value]) => value !== undefined)
      for (const [name, value] of given) {
        db.run(`UPDATE ${table} SET ${name} = ? WHERE id = ?`, value, row.id)
      }
      return { ...row, ...Object.fromEntries(given) }
    },

    remove: (table: Table, id: string) => void db.run(`DELETE FROM ${table} WHERE id = ?`, id),

    /** The name of a picture that was uploaded for this child; any other reference is refused. */
    photoName(personId: string, photoRef: string): string {
      const photo = db.get<{ filename: string }>(
        'SELECT filename FROM attachments WHERE id = ? AND conversationId = ? AND completed',
        photoRef,
        `journey:${personId}`,
      )
      if (!photo) throw new Refusal(422, 'This is no photo of this child', { code: 'BAD_PHOTO' })
      return photo.filename
    },
  }
}
