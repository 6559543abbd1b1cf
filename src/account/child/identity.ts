import { keepChanges } from '#core/page/kept-changes.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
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

type Typed = Partial<Omit<ChildFormValue, 'sex'>>

const FIELDS = ['firstName', 'lastName', 'dateOfBirth'] as const

/** What was typed, as it is read back. */
export const changesIn = (typed: Typed): PersonChanges =>
  Object.fromEntries(
    FIELDS.filter((field) => field in typed).map((field) => [
      field,
      withoutDirectionOverrides(typed[field] ?? '').trim(),
    ]),
  )

export function isAsTyped(person: Person, typed: Typed): boolean {
  const now = identityOf(person)
  return Object.entries(changesIn(typed)).every(
    ([field, text]) => now[field as 'firstName'] === text,
  )
}

/** Unsaved corrections of who a child is, by child. Their form is in the profile. */
export const identities = keepChanges<ChildFormValue>()

/** Lays over a child what was typed of it, and could not be sent since the child exists already. */
export const offerCorrection = (person: Person, typed: Typed) =>
  identities.change(person.id, identityOf(person), changesIn(typed))
