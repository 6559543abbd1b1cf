import { expect, test } from 'vitest'
import { childFormToPerson, missingChildFields, NO_CHILD } from '#account/child/child-form.ts'
import type { PendingRegistration } from '#core/persona/pending-registration.ts'
import { birthDateParts } from '#ui/time/birth-date.ts'
import { toIsoDay } from '#ui/time/calendar.ts'
import { faultsOf, fieldsOfAccount, fieldsOfRegistration } from './account-fields.ts'

const pending = (changes: Partial<PendingRegistration>) =>
  fieldsOfRegistration({
    phone: '+447400123456',
    registrationToken: 'x',
    expiresAt: 0,
    countryHint: null,
    ...changes,
  })

test('the country is what is known best: chosen, guessed by the service, or dialled', () => {
  const profile = { firstName: 'a', lastName: 'b', country: 'DE', dateOfBirth: '1990-01-01' }
  const known = [{ profile, countryHint: 'TR' }, { countryHint: 'TR' }, {}, { phone: '+0' }]
  expect(known.map((changes) => pending(changes).country)).toEqual(['DE', 'TR', 'GB', 'IR'])

  const me = { uid: 'u', username: 'qu_8', firstName: 'QU_8', lastName: 'Azadi', country: 'XX' }
  expect(fieldsOfAccount({ ...me, phone: '+491' }, false)).toMatchObject({
    firstName: '',
    lastName: 'Azadi',
    country: 'DE',
  })
  expect(fieldsOfAccount(undefined, false).country).toBeNull()
  expect(fieldsOfAccount(undefined, true).country).toBe('IR')
})

const daysFromNow = (days: number) => toIsoDay(new Date(Date.now() + days * 86_400_000))

test('everything that is missing is said at once; only the future is no birthday', () => {
  const empty = { ...pending({}), country: null, firstName: ' ' }
  expect(faultsOf(empty, true)).toEqual({
    firstName: 'reqFirst',
    lastName: 'reqLast',
    country: 'reqCountry',
    dateOfBirth: 'reqBirth',
  })
  const born = (dateOfBirth: string) => faultsOf({ ...empty, dateOfBirth }, true).dateOfBirth
  expect([born(daysFromNow(0)), born(daysFromNow(1))]).toEqual([undefined, 'birthFuture'])
  expect(faultsOf(empty, false).dateOfBirth).toBeUndefined()
})

test('a half-chosen date keeps what the other calendar has too', () => {
  const half = { dateOfBirth: '', parts: { year: 1398, month: 7, day: null } }
  expect(birthDateParts(half, 'fa')).toEqual(half.parts)
  expect(birthDateParts(half, 'en')).toEqual({ year: null, month: 7, day: null })
})

test('a child is sent once it is complete and born', () => {
  const child = { ...NO_CHILD, firstName: ' Nika ', lastName: 'Azadi', sex: 'girl' } as const
  expect(missingChildFields({ ...NO_CHILD, dateOfBirth: '2019-02-30' })).toHaveLength(4)
  expect(childFormToPerson({ ...child, dateOfBirth: daysFromNow(1) })).toBeNull()
  expect(childFormToPerson({ ...child, dateOfBirth: daysFromNow(0) })).toEqual({
    firstName: 'Nika',
    lastName: 'Azadi',
    dateOfBirth: daysFromNow(0),
    sex: 'girl',
  })
})
