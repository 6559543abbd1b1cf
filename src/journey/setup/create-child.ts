import { PersonExistsError } from '#account/child/errors.ts'
import type { JourneyClient } from '#account/child/journey-client.ts'
import type { NewPerson, Person } from '#account/child/records.ts'
import { wasRefused } from '#core/http/failure.ts'
import { hasAll } from '../person.ts'

export interface FoundChild {
  person: Person
  /** The child is not as described, so that what was answered here may not be about this one. */
  isOther: boolean
}

/** A family has one child, whichever try has created it. */
export async function findChild(
  api: Pick<JourneyClient, 'myPersons'>,
  child: NewPerson,
): Promise<FoundChild | null> {
  const [person] = await api.myPersons()
  return person ? { person, isOther: !hasAll(person, child) } : null
}

/** Creates the child, or finds the one of a try whose answer was lost. */
export async function createChild(
  api: Pick<JourneyClient, 'createPerson' | 'myPersons'>,
  child: NewPerson,
): Promise<FoundChild> {
  try {
    const person = await api.createPerson(child)
    if (!person.id) throw new Error('journey: the answer holds no person')
    return { person, isOther: false }
  } catch (error) {
    if (wasRefused(error) && !(error instanceof PersonExistsError)) throw error
    const found = await findChild(api, child)
    if (!found) throw error
    return found
  }
}
