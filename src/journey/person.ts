import { spokenAge } from '#account/child/age.ts'
import { birthDayOf } from '#account/child/identity.ts'
import type { Person } from '#account/child/records.ts'
import { ageInMonths, ageInYears, fromIsoDay } from '#ui/time/calendar.ts'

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

/** The values of the text that says an age. The service counts years alone. */
export function personAge(person: Person, now = new Date()) {
  const { ageYears } = person
  const day = birthDayOf(person)
  const months = fromIsoDay(day) && ageInMonths(day, now)
  const years = months === null ? -1 : Math.floor(months / 12)
  if (months !== null && years === (ageYears ?? years) && years >= 0 && years < IMPOSSIBLE_AGE) {
    return spokenAge(months)
  }
  return ageYears === null ? null : { count: ageYears, context: '' }
}

/** A list in which this child is as it is now, in its place or at the end. */
export const withPerson = (persons: readonly Person[], person: Person): Person[] =>
  persons.some(({ id }) => id === person.id)
    ? persons.map((one) => (one.id === person.id ? person : one))
    : [...persons, person]
