import { isAsTyped } from '#account/child/identity.ts'
import type { JourneyClient } from '#account/child/journey-client.ts'
import type { NewPerson, Person } from '#account/child/records.ts'

export interface FoundChild {
  person: Person
  /** The child is not as described, so that what was answered here may not be about this one. */
  isOther: boolean
}

export async function createChild(
  api: Pick<JourneyClient, 'createPerson'>,
  child: NewPerson,
): Promise<FoundChild> {
  const person = await api.createPerson(child)
  if (!person.id) throw new Error('journey: the answer holds no person')
  return { person, isOther: false }
}

/** A family has one child, whichever press or device has created it. */
export async function findChild(
  api: Pick<JourneyClient, 'myPersons'>,
  child: NewPerson,
): Promise<FoundChild | null> {
  const [person] = await api.myPersons()
  return person ? { person, isOther: !isAsTyped(person, child) } : null
}
