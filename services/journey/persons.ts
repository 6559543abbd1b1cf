/*
 * Creates children, links them to their guardians and lets a guardian read and correct the record.
 * The routes check that the account has no child yet and that the birth date is possible; `create`
 * itself checks neither, so other callers must see to that. Answers go through `describe`, which
 * works out the age from the store's present time rather than storing it.
 */
import { day, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID, conflict, createJourneyStore, type Person } from './store.ts'

/** Somewhere on earth it is tomorrow already. */
const FURTHEST_ZONE_MS = 14 * 60 * 60 * 1000

type NewPerson = Pick<Person, 'firstName' | 'lastName' | 'dateOfBirth' | 'sex'>

/**
 * An answer in `talksOnPath` wins over the family's own. With `talks` at few_words and
 * `talksOnPath` at sentences, the result is sentences, recorded by skills. With neither, the
 * recorder is undefined.
 */
export const abilitiesOf = ({ talks, talksAt, talksOnPath }: Person) => ({
  talks: talksOnPath ?? talks,
  helpNeeded: null,
  recordedAt: talksAt,
  talksRecordedBy: talksOnPath ? 'skills' : talks ? 'family' : undefined,
})

/**
 * Compares the part after the year as text: born 2018-06-10, a child is 5 on 2024-06-09 and 6 the
 * day after. A time behind today's date does no harm, as the longer text sorts after the bare day.
 * The floor of 0 covers a birth date that is still tomorrow here.
 */
export function ageOf(dateOfBirth: string, today: string): number {
  const years = Number.parseInt(today, 10) - Number.parseInt(dateOfBirth, 10)
  return Math.max(0, today.slice(5) < dateOfBirth.slice(5) ? years - 1 : years)
}

/** The children: one for an account, and several guardians for a child. */
export function createPersons(ground: Ground) {
  const { db, clock } = ground
  const store = createJourneyStore(ground)

  function describe({ id, firstName, lastName, dateOfBirth, sex }: NewPerson & { id: string }) {
    const ageYears = ageOf(dateOfBirth, store.now())
    return { id, firstName, lastName, preferredName: null, dateOfBirth, ageYears, sex }
  }

  function checkBorn(dateOfBirth: string | undefined): void {
    // A bare day parses as midnight UTC, so tomorrow's date is accepted from 10:00 UTC on. A patch
    // without a birth date passes.
    if (dateOfBirth && Date.parse(dateOfBirth) > clock.now() + FURTHEST_ZONE_MS) {
      throw new Refusal(422, 'This day has not come yet', { code: 'BORN_IN_FUTURE' })
    }
  }

  function create(person: NewPerson & { talks?: string; talksAt?: string }, guardians: string[]) {
    const created = store.add('persons', { ...person, createdAt: store.now() })
    for (const uid of guardians) db.put('guardians', { uid, personId: created.id })
    return describe(created)
  }

  const routes = [
    route('GET', '/v1/persons/me', { bearer: true }, ({ caller }) => {
      const child = store.childOf(caller.uid)
      return { persons: child ? [{ ...describe(child), capacity: 'guardian' }] : [] }
    }),

    route(
      'POST',
      '/v1/persons',
      {
        bearer: true,
        body: { firstName: text(), lastName: text(), dateOfBirth: day, sex: oneOf('boy', 'girl') },
      },
      ({ caller, body }) => {
        if (store.childOf(caller.uid)) throw conflict('PERSON_EXISTS', 'There is a child already')
        checkBorn(body.dateOfBirth)
        return create(body, [caller.uid])
      },
    ),

    route(
      'PATCH',
      '/v1/persons/:id',
      {
        ...BY_ID,
        body: {
          firstName: optional(text()),
          lastName: optional(text()),
          dateOfBirth: optional(day),
          talks: optional(oneOf('sentences', 'few_words', 'no_words')),
        },
      },
      ({ caller, params, body }) => {
        const before = store.ownChild(caller, params.id)
        checkBorn(body.dateOfBirth)
        // Both values stay undefined when the patch does not mention talking. When it does,
        // `talksOnPath` becomes null, or `abilitiesOf` would go on preferring it to the family's
        // new answer.
        const talksAt = body.talks && store.now()
        const talksOnPath = body.talks ? null : undefined
        const person = store.change('persons', before, { ...body, talksAt, talksOnPath })
        return { ...describe(person), abilities: abilitiesOf(person) }
      },
    ),
  ]

  return { routes, create }
}
