import type { BirthDateParts } from './BirthDatePicker.tsx'
import { BIRTH_YEAR_SPAN, currentYearFor, dayPartsFor, fromIsoDay, toIsoDay } from './calendar.ts'

/** A birth date while it is being chosen. */
export interface BirthDate {
  /** "YYYY-MM-DD"; empty until it is complete. */
  dateOfBirth: string
  parts: BirthDateParts
}

export const NO_BIRTH_DATE: BirthDate = {
  dateOfBirth: '',
  parts: { year: null, month: null, day: null },
}

/**
 * The chosen parts as the fields of this language show them: the language, and the calendar with
 * it, may have changed since they were chosen.
 */
export function birthDateParts(
  { dateOfBirth, parts }: BirthDate,
  language: string,
): BirthDateParts {
  const date = fromIsoDay(dateOfBirth)
  if (date) return dayPartsFor(date, language)
  const yearsAgo = currentYearFor(language) - (parts.year ?? 0)
  const isOffered = yearsAgo >= 0 && yearsAgo <= BIRTH_YEAR_SPAN
  return isOffered ? parts : { ...parts, year: null }
}

export function isInFuture(dateOfBirth: string): boolean {
  return fromIsoDay(dateOfBirth) !== null && dateOfBirth > toIsoDay(new Date())
}
