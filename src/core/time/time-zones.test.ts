import { afterEach, expect, it, vi } from 'vitest'
import { deviceTimeZone, isValidTimeZone, localDayRange } from './time-zones.ts'

afterEach(() => {
  vi.restoreAllMocks()
})

it.each([
  ['an ordinary day', 'Asia/Tehran', '2024-05-10T22:00Z', '2024-05-10T20:30Z', '2024-05-11T20:30Z'],
  ['the last of a year', 'UTC', '2024-12-31T12:00Z', '2024-12-31T00:00Z', '2025-01-01T00:00Z'],
  ['23 hours', 'Europe/Berlin', '2024-03-31T12:00Z', '2024-03-30T23:00Z', '2024-03-31T22:00Z'],
  ['25 hours', 'America/New_York', '2024-11-03T12:00Z', '2024-11-03T04:00Z', '2024-11-04T05:00Z'],
  [
    'no midnight',
    'America/Santiago',
    '2024-09-08T12:00Z',
    '2024-09-08T04:00Z',
    '2024-09-09T03:00Z',
  ],
  ['no midnight', 'America/Havana', '2024-03-10T12:00Z', '2024-03-10T05:00Z', '2024-03-11T04:00Z'],
  [
    'no next midnight',
    'America/Havana',
    '2024-03-09T12:00Z',
    '2024-03-09T05:00Z',
    '2024-03-10T05:00Z',
  ],
  ['two midnights', 'Asia/Amman', '2021-10-29T12:00Z', '2021-10-28T21:00Z', '2021-10-29T22:00Z'],
  [
    'a late hour set back',
    'Asia/Beirut',
    '2024-10-26T20:30Z',
    '2024-10-25T21:00Z',
    '2024-10-26T22:00Z',
  ],
])('finds the bounds of a day: %s (%s)', (_, zone, instant, from, to) => {
  const range = { from: new Date(from), to: new Date(to) }
  expect(localDayRange(new Date(instant), zone)).toEqual(range)
})

it.each([
  ['Europe/Berlin', true],
  ['Tehran Standard', false],
  ['+03:30', false],
  ['', false],
  [undefined, false],
])('accepts only names that the platform can format with: %s', (name, isValid) => {
  expect(isValidTimeZone(name)).toBe(isValid)
})

it.each(['+03:30', 'Tehran Standard', undefined])('replaces a device zone like %s', (timeZone) => {
  const options = { ...new Intl.DateTimeFormat().resolvedOptions(), timeZone } as never
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(options)
  expect(deviceTimeZone()).toBe('Asia/Tehran')
})
