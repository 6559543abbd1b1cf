/*
 * Checks the rules of the listing form and the wording of a host's page on plain values, with no
 * service behind them. The tables put the edge cases side by side: equal hours, an amount of 0,
 * digits and separators of two scripts, and decisions made on the same day.
 */
import { expect, test } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { normaliseHost, normaliseVerification } from '../api/normalise.ts'
import { childrenAgesPhrase, hostFacts } from './facts.ts'
import {
  HOST_LISTING_DEFAULTS as EMPTY,
  hostFieldSection,
  parseFormNumber,
  validateHostListing,
  withHandleChoice,
} from './listing.ts'
import { standingOf } from './verifications.ts'

// Equal hours are refused like reversed ones, and both problems can be reported at once, hours
// first. A free price needs no amount, while an hourly one of 0 or null is refused.
test.each([
  ['16:00', '20:00', 'free', null, []],
  ['16:00', '16:00', 'hourly', 1000, ['invalidHours']],
  ['08:00', '09:00', 'hourly', 0, ['invalidPrice']],
  ['20:00', '08:00', 'hourly', null, ['invalidHours', 'invalidPrice']],
] as const)('a listing from %s to %s, %s at %s', (from, to, kind, amountToman, problems) => {
  const availability = { ...EMPTY.availability, from, to }
  expect(validateHostListing({ ...EMPTY, availability, price: { kind, amountToman } })).toEqual(
    problems,
  )
})

// `field` wins over `message.field`, so the third row gives null although its message names
// `price`. The name `constructor` exists on every plain object and must not be found as a section.
test.each([
  [{ field: 'availability.to' }, 'availability'],
  [{ message: { field: 'education' } }, 'experience'],
  [{ field: 'constructor', message: { field: 'price' } }, null],
  ['Bad Gateway', null],
])('the refusal %j points at %s', (data, section) => {
  const answer = { status: 422, data, headers: new Headers() }
  expect(hostFieldSection(new HttpError('refused', answer))).toBe(section)
})

// A comma or slash counts as a thousands sign only before exactly three digits: "1,200" is 1200,
// but "6,5" is 6.5. A full stop is always a decimal sign, so "2.125" stays 2.125.
test.each([
  [120, ['۱۲۰', '\u200f۱۲۰ \u200e']],
  [-1, ['-1', '-۱']],
  [12, ['12.', '۱۲/']],
  [6.5, ['۶٫۵', '6.5', '6,5', '۶/۵', '۶،۵']],
  [2.125, ['2.125', '۲٫۱۲۵']],
  [1200, ['1,200', '۱٬۲۰۰', '۱۲۰۰']],
  [1200.5, ['۱٬۲۰۰٫۵']],
  [1_200_000, ['1,200,000']],
  [null, ['', ' \u200f']],
])('%d is read of %j', (number, typed) => {
  expect(typed.map(parseFormNumber)).toEqual(typed.map(() => number))
})

// Only one separator becomes a decimal point, so "1/2/3" turns into "1.2/3", which is no number.
test('what is no number stays as it was typed', () => {
  const typed = ['۱۲۰ متر', '-', '1/2/3', 'Infinity']
  expect(typed.map(parseFormNumber)).toEqual(typed)
})

test('a need moves between the lists and out of both, and unknown ones stay', () => {
  const form = { ...EMPTY, canHandle: ['seizures', 'signing'] }
  const moved = withHandleChoice(form, 'seizures', 'cannotHandle')
  expect(moved).toMatchObject({ canHandle: ['signing'], cannotHandle: ['seizures'] })
  expect(withHandleChoice(moved, 'seizures', 'cannotHandle').cannotHandle).toEqual([])
})

// On equal dates the one that comes first in the list is kept, so `late` wins over `as late`. The
// later decision on `identity` must not count for `credential`.
test('the latest verification of a kind is the one decided last', () => {
  const all = [
    { id: 'waiting', kind: 'credential', state: 'pending' },
    { id: 'early', kind: 'credential', state: 'rejected', decidedAt: '2026-01-01' },
    { id: 'late', kind: 'credential', state: 'verified', decidedAt: '2026-02-01' },
    { id: 'as late', kind: 'credential', state: 'rejected', decidedAt: '2026-02-01' },
    { id: 'other', kind: 'identity', state: 'rejected', decidedAt: '2026-03-01' },
  ].map(normaliseVerification)
  expect(standingOf(all, 'credential')).toMatchObject({
    pending: { id: 'waiting' },
    latest: { id: 'late' },
  })
  expect(standingOf(all, 'identity').pending).toBeNull()
})

test.each([
  [[], 'en', 'No other children'],
  [[4], 'en', 'one child, 4'],
  [[12, 3, 5], 'en', 'children aged 3, 5 and 12'],
  [[7, 3], 'fa', 'کودکان ۳ و ۷ ساله'],
])('other children of %j in %s', (ages, language, phrase) => {
  expect(childrenAgesPhrase(ages, language)).toBe(phrase)
})

// The hours are left out because only the start is given; half a range is not shown.
test('what a host has not said is left out, but a ground floor is not', () => {
  const home = { floor: 0, yard: true }
  const host = normaliseHost({ home, availability: { days: ['mon', 'sat'], from: '16:00' } }, 'uid')
  expect(hostFacts(host, 'en')).toEqual({
    who: 'No other children',
    home: 'Floor 0 · Yard',
    when: 'Mon, Sat',
    experience: '',
  })
})
