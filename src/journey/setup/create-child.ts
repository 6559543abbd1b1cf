import { PersonExistsError } from '#account/child/errors.ts'
import type { JourneyClient } from '#account/child/journey-client.ts'
import type { NewPerson, Person } from '#account/child/records.ts'
import { wasRefused } from '#core/http/failure.ts'
import { hasAll } from '../person.ts'

/**
 * Also finds the child of a try whose answer was lost. `isOther`: the family has one already that is
 * not as described, so that what was answered here may not be about that child.
 */
export async function createChild(
  api: Pick<JourneyClient, 'createPerson' | 'myPersons'>,
  child: NewPerson,
): Promise<{ person: Person; isOther: boolean }> {
  try {
    const person = await api.createPerson(child)
    if (!person.id) throw new Error('journey: the answer holds no person')
    return { person, isOther: false }
  } catch (error) {
    if (wasRefused(error) && !(error instanceof PersonExistsError)) throw error
    const [person] = await api.myPersons()
    if (!person) throw error
    return { person, isOther: !hasAll(person, child) }
  }
}
