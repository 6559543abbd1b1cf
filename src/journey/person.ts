import type { Person, PersonChanges } from '#account/child/records.ts'
import { ageInYears, fromIsoDay } from '#ui/time/calendar.ts'

/** From here on an age is taken for a slip in the date. */
const IMPOSSIBLE_AGE = 130

export const displayNameOf = ({
  preferredName,
  firstName,
}: Pick<Person, 'firstName'> & Partial<Pick<Person, 'preferredName'>>) =>
  preferredName?.trim() || firstName.trim()

/** "YYYY-MM-DD", or empty. */
export const birthDayOf = ({ dateOfBirth }: Person) => dateOfBirth?.slice(0, 10) ?? ''

export function ageFromDateOfBirth(person: Person, now = new Date()): number | null {
  const day = birthDayOf(person)
  return fromIsoDay(day) && ageInYears(day, now)
}

export function personAge(person: Person, now = new Date()): number | null {
  if (person.ageYears !== null) return person.ageYears
  const age = ageFromDateOfBirth(person, now)
  return age !== null && age >= 0 && age < IMPOSSIBLE_AGE ? age : null
}

/** A list in which this child is as it is now, in its place or at the end. */
export const withPerson = (persons: readonly Person[], person: Person): Person[] =>
  persons.some(({ id }) => id === person.id)
    ? persons.map((one) => (one.id === person.id ? person : one))
    : [...persons, person]

/** The wanted values that the person does not have yet. */
export function changesTo(person: Person, wanted: PersonChanges): PersonChanges {
  const { firstName, lastName, dateOfBirth } = wanted
  return {
    ...(firstName && firstName !== person.firstName && { firstName }),
    ...(lastName && lastName !== person.lastName && { lastName }),
    ...(dateOfBirth && dateOfBirth !== birthDayOf(person) && { dateOfBirth }),
  }
}

export const hasAll = (person: Person, wanted: PersonChanges) =>
  Object.keys(changesTo(person, wanted)).length === 0
