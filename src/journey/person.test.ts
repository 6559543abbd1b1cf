import { expect, test } from 'vitest'
import { normalisePerson } from '#account/child/normalise.ts'
import { textsIn } from '#core/language/language.ts'
import { ageFromDateOfBirth, displayNameOf, personAge, withPerson } from './person.ts'
import './texts.ts'

const NOW = new Date('2026-06-15T12:00:00Z')

test.each([
  [{ ageYears: 7, dateOfBirth: '2018-01-01' }, '7 years old', 8],
  [{ dateOfBirth: '2018-06-16T00:00:00Z' }, '7 years old', 7],
  [{ ageYears: 2, dateOfBirth: '2024-06-15' }, '2 years old', 2],
  [{ ageYears: 1, dateOfBirth: '2024-06-16' }, '23 months old', 1],
  [{ ageYears: 0, dateOfBirth: '2026-05-15' }, '1 month old', 0],
  [{ ageYears: 1 }, '1 year old', null],
  [{ dateOfBirth: '1895-01-01' }, null, 131],
  [{ dateOfBirth: '2027-01-01' }, null, -1],
  [{ dateOfBirth: '2018-02-30' }, null, null],
  [{}, null, null],
])('%o is shown as %s, and counted as %s', (raw, shown, counted) => {
  const person = normalisePerson(raw)
  const age = personAge(person, NOW)
  const text = age && textsIn('en', 'journey')('profile.personAge', { ...age, n: age.count })
  expect([text, ageFromDateOfBirth(person, NOW)]).toEqual([shown, counted])
})

test.each([
  ['b', ['a', 'b: new', 'c']],
  ['d', ['a', 'b', 'c', 'd: new']],
])('a changed child %s takes no other one out of the list', (id, shown) => {
  const persons = ['a', 'b', 'c'].map((one) => normalisePerson({ id: one, firstName: one }))
  const changed = normalisePerson({ id, firstName: `${id}: new` })
  expect(withPerson(persons, changed).map(displayNameOf)).toEqual(shown)
})
