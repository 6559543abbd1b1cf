import { type BirthDate, isInFuture, NO_BIRTH_DATE } from '#ui/time/birth-date.ts'
import { fromIsoDay } from '#ui/time/calendar.ts'
import type { NewPerson } from './records.ts'

export interface ChildFormValue extends BirthDate {
  firstName: string
  lastName: string
  sex: NewPerson['sex'] | null
}

export const NO_CHILD: ChildFormValue = { firstName: '', lastName: '', sex: null, ...NO_BIRTH_DATE }

/** The `auth` texts that name what is still missing, in the order of the form. */
export function missingChildFields({ firstName, lastName, dateOfBirth, sex }: ChildFormValue) {
  return [
    firstName.trim() ? null : ('child.firstName' as const),
    lastName.trim() ? null : ('child.lastName' as const),
    fromIsoDay(dateOfBirth) ? null : ('child.birthDate' as const),
    sex ? null : ('child.sex' as const),
  ].filter((key) => key !== null)
}

/** The child as the service takes it; null while the form is not ready for it. */
export function childFormToPerson(value: ChildFormValue): NewPerson | null {
  const { sex, dateOfBirth } = value
  if (!sex || missingChildFields(value).length > 0 || isInFuture(dateOfBirth)) return null
  return {
    firstName: value.firstName.trim(),
    lastName: value.lastName.trim(),
    dateOfBirth,
    sex,
  }
}
