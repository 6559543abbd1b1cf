import { keepChanges } from '#core/page/kept-changes.ts'
import { type ChildFormValue, NO_CHILD } from './child-form.ts'
import type { Person, PersonChanges } from './records.ts'

/** "YYYY-MM-DD", or empty. */
export const birthDayOf = ({ dateOfBirth }: Person) => dateOfBirth?.slice(0, 10) ?? ''

export const identityOf = (person: Person): ChildFormValue => ({
  ...NO_CHILD,
  firstName: person.firstName,
  lastName: person.lastName,
  dateOfBirth: birthDayOf(person),
  sex: person.sex,
})

/** Whether a child is called so, and was born then. */
export const isAsTyped = (person: Person, { firstName, lastName, dateOfBirth }: PersonChanges) =>
  (firstName === undefined || firstName === person.firstName) &&
  (lastName === undefined || lastName === person.lastName) &&
  (dateOfBirth === undefined || dateOfBirth === birthDayOf(person))

/** Unsaved corrections of who a child is, by child. Their form is in the profile. */
export const identities = keepChanges<ChildFormValue>()

/** Lays over a child what was typed of it, and could not be sent since the child exists already. */
export function offerCorrection(person: Person, typed: PersonChanges): void {
  const { firstName, lastName, dateOfBirth } = { ...identityOf(person), ...typed }
  identities.change(person.id, identityOf(person), { firstName, lastName, dateOfBirth })
}
