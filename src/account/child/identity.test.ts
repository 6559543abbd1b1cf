/*
 * Shows that a correction keeps just the fields that differ from the child on record.
 */
import { expect, test } from 'vitest'
import { identities, isAsTyped, offerCorrection } from './identity.ts'
import { normalisePerson } from './normalise.ts'

const person = normalisePerson({
  id: 'nika',
  firstName: 'Nika',
  lastName: 'Azadi',
  dateOfBirth: '2018-06-16T00:00:00Z',
})

test('only what was typed otherwise is offered as a correction', () => {
  // The record's date carries a time; its first ten characters equal this day.
  const same = { firstName: 'Nika', lastName: 'Azadi', dateOfBirth: '2018-06-16' }
  offerCorrection(person, same)
  expect([isAsTyped(person, same), identities.changesOf('nika')]).toEqual([true, undefined])
  // The space and the direction override are stripped, which leaves "Nikita".
  const corrected = { ...same, firstName: ' \u202eNikita' }
  offerCorrection(person, corrected)
  expect(isAsTyped(person, corrected)).toBe(false)
  expect(identities.changesOf('nika')).toEqual({ firstName: 'Nikita' })
})
