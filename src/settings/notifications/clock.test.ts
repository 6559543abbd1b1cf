import { expect, it } from 'vitest'
import { formatClockMinutes, formatQuietHour, parseClockMinutes } from './clock.ts'

it.each([
  ['07:00', -30, '06:30'],
  ['23:45', 30, '00:15'],
  ['23:30', 30, '00:00'],
  ['00:00', -30, '23:30'],
  ['07', 0, '07:00'],
  ['24:30', 0, '00:30'],
])('moves %s by %i minutes to %s', (clock, step, moved) => {
  expect(formatClockMinutes(parseClockMinutes(clock) + step)).toBe(moved)
})

it('keeps the leading zero in Persian digits', () => {
  expect(formatQuietHour(420, 'fa')).toBe('۰۷:۰۰')
})
