import { BASES } from '../ground/config.ts'
import { day, oneOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'

interface Person {
  id: string
  uid: string
  firstName: string
  lastName: string
  dateOfBirth: string
  sex: 'boy' | 'girl'
}

const schema = `
  CREATE TABLE persons (
    id TEXT PRIMARY KEY, uid TEXT, firstName TEXT, lastName TEXT, dateOfBirth TEXT, sex TEXT
  ) STRICT;
`

/** The children that the families accompany. */
export function createJourney({ db, random }: Ground) {
  const personsOf = (uid: string) => db.all<Person>('SELECT * FROM persons WHERE uid = ?', uid)

  return {
    base: BASES.journeyApiBaseUrl,
    schema,
    unfinished: ['/v1/'],
    routes: [
      route(
        'POST',
        '/v1/persons',
        {
          bearer: true,
          body: {
            firstName: text(),
            lastName: text(),
            dateOfBirth: day,
            sex: oneOf('boy', 'girl'),
          },
        },
        ({ caller, body }) => {
          const isSame = (other: Person) =>
            other.firstName === body.firstName && other.dateOfBirth === body.dateOfBirth
          if (personsOf(caller.uid).some(isSame)) {
            throw new Refusal(409, 'This child is known already', { code: 'PERSON_EXISTS' })
          }
          const person = { id: random.id(), ...body }
          db.put('persons', { uid: caller.uid, ...person })
          return person
        },
      ),
    ],
  } satisfies Service
}
