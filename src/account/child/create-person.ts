import { journeyApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'

export interface NewPerson {
  firstName: string
  lastName: string
  /** "YYYY-MM-DD". */
  dateOfBirth: string
  sex: 'boy' | 'girl'
}

/** The family has this child already. */
export class PersonExistsError extends Error {
  override name = 'PersonExistsError'
}

/** Adds a child to the signed-in family; the answer is the child's id. */
export async function createPerson(person: NewPerson): Promise<string> {
  try {
    const address = `${journeyApiBaseUrl}/v1/persons`
    const { data } = await apiClient.post<{ id?: unknown }>(address, person)
    return String(data?.id ?? '')
  } catch (error) {
    if (statusOf(error) === 409) throw new PersonExistsError()
    throw error
  }
}
