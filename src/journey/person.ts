import { birthDayOf } from '#account/child/identity.ts'
import type { Person } from '#account/child/records.ts'
import { ageInYears, fromIsoDay } from '#ui/time/calendar.ts'

/** From here on an age is taken for a slip in the date. */
const IMPOSSIBLE_AGE = 130

export const displayNameOf = ({
  preferredName,
  firstName,
}: Pick<Person, 'firstName'> & Partial<Pick<Person, 'preferredName'>>) =>
  preferredName?.trim() || firstName.trim()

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
