import { expect, test } from 'vitest'
import { careHours, careInstant, estimateCarePrice } from './care-time.ts'
import {
  ageBandLabel,
  avatarRefOf,
  formatDecimal,
  hoursLabel,
  priceLabel,
  ratingLabel,
} from './labels.ts'
import { handoverStep, medicationState, sideOf } from './window-rules.ts'

test.each([
  ['confirmed', '', 'report', 'none'],
  ['completed', '', 'none', 'none'],
  ['completed', 'reported confirmed', 'attested', 'attested'],
  ['in_progress', 'reported', 'waiting', 'confirm'],
  ['in_progress', 'reported overdue', 'unconfirmed', 'confirm'],
  ['completed', 'reported overdue', 'unconfirmed', 'unconfirmed'],
  ['cancelled', 'reported', 'none', 'none'],
] as const)('the handover of a window that is %s and "%s"', (status, facts, seeker, host) => {
  const at = (fact: string) => (facts.includes(fact) ? '2026-01-01T10:00:00Z' : null)
  const handover = {
    arrivalReportedAt: at('reported'),
    arrivalConfirmedAt: at('confirmed'),
    arrivalUnconfirmed: facts.includes('overdue'),
  }
  expect(handoverStep({ status, handover }, 'seeker')).toBe(seeker)
  expect(handoverStep({ status, handover }, 'host')).toBe(host)
})

test("the service's word for a side holds over the ids", () => {
  expect(sideOf({ role: 'seeker', hostUid: 'me' }, 'me')).toBe('seeker')
  expect(sideOf({ role: null, hostUid: 'me' }, 'me')).toBe('host')
  expect(sideOf({ role: null, hostUid: 'other' }, 'me')).toBe('seeker')
})

test('only "takes none" carries a date', () => {
  const dateOf = (medicationStatus: string, medicationStatusAt: string) =>
    medicationState({ medicationStatus, medicationStatusAt }, 0).at
  expect([
    dateOf('none_declared', 'then'),
    dateOf('none_declared', ' '),
    dateOf('listed', 'then'),
  ]).toEqual(['then', null, null])
})

test("a day and a time are read on the device's clock", () => {
  expect(careInstant('2026-03-05', '09:30')).toBe(new Date(2026, 2, 5, 9, 30).toISOString())
  expect([
    careInstant('', '09:30'),
    careInstant('2026-02-31', '09:30'),
    careInstant('2026-03-05', '9:30'),
    careInstant('2026-03-05', '25:00'),
  ]).toEqual([null, null, null, null])
})

test.each([
  ['10:05', 0, 0],
  ['10:10', 0.25, 251],
  ['12:30', 2.5, 2505],
  ['09:00', 0, 0],
  ['late', 0, 0],
])('from 10:00 to %s are %d hours, which cost %d', (end, hours, price) => {
  expect(careHours('2026-03-05T10:00Z', `2026-03-05T${end}Z`)).toBe(hours)
  expect(estimateCarePrice({ price: { kind: 'hourly', amountToman: 1002 } }, hours)).toBe(price)
})

test('labels', () => {
  expect([4, 4.25, 100, Number.NaN].map((value) => formatDecimal(value, 'en'))).toEqual([
    '4',
    '4.3',
    '100',
    '',
  ])
  expect(hoursLabel(2.25, 'fa')).toBe('۲٫۲۵ ساعت')
  expect([ratingLabel(4.8, 12, 'fa'), ratingLabel(0, 0, 'en')]).toEqual([
    '۴٫۸ (۱۲)',
    'No ratings yet',
  ])
  expect(priceLabel({ kind: 'hourly', amountToman: null }, 'en')).toBe('0 Toman per hour')
  expect(['3_5', '0_2', 'constructor'].map((band) => ageBandLabel(band, 'en'))).toEqual([
    '3–5 years',
    '0–2',
    'constructor',
  ])
  expect(['', 'x', 'att:x', 'https://x'].map(avatarRefOf)).toEqual([
    null,
    'att:x',
    'att:x',
    'https://x',
  ])
})
