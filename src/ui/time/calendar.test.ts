import { expect, test } from 'vitest'
import {
  ageInYears,
  currentYearFor,
  dayOfMonthFor,
  dayPartsFor,
  daysInMonthFor,
  fromIsoDay,
  isBelowMinimumAge,
  jalaliToDate,
  monthGrid,
  monthNames,
  stepMonthGrid,
  toIsoDay,
  weekdayHeaders,
} from './calendar.ts'

const noon = (isoDay: string) => fromIsoDay(isoDay) as Date

test('after the last day of a leap year comes the first of Farvardin', () => {
  const lastDay = jalaliToDate(1403, 12, 30, 'fa')
  expect(lastDay && toIsoDay(lastDay)).toBe('2025-03-20')
  expect(dayPartsFor(noon('2025-03-21'), 'fa')).toEqual({ year: 1404, month: 1, day: 1 })
  expect(jalaliToDate(1404, 12, 30, 'fa')).toBeNull()

  const esfand = monthGrid(noon('2025-03-20'), 'fa')
  expect(esfand.days.map((day) => dayOfMonthFor(day, 'fa'))).toEqual(
    Array.from({ length: 30 }, (_, index) => index + 1),
  )
  const farvardin = stepMonthGrid(esfand, 1, 'fa')
  expect(toIsoDay(farvardin.first)).toBe('2025-03-21')
  expect(stepMonthGrid(farvardin, -1, 'fa')).toEqual(esfand)
})

test('every day since 1926 has the Persian date that the platform writes', () => {
  const platform = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  })
  const different: string[] = []
  for (const date = new Date(1926, 0, 1, 12); date.getFullYear() < 2080; ) {
    const { year, month, day } = dayPartsFor(date, 'fa')
    const back = jalaliToDate(year, month, day, 'fa')
    const isSame =
      platform.format(date).startsWith(`${month}/${day}/${year}`) &&
      back?.getTime() === date.getTime()
    if (!isSame) different.push(toIsoDay(date))
    date.setDate(date.getDate() + 1)
  }
  expect(different).toEqual([])
})

test('Gregorian months, for who reads English', () => {
  const january = monthGrid(noon('2024-01-31'), 'en')
  expect([toIsoDay(january.first), january.days.length]).toEqual(['2024-01-01', 31])
  expect(toIsoDay(stepMonthGrid(january, -1, 'en').first)).toBe('2023-12-01')
  expect(daysInMonthFor(2024, 2, 'en')).toBe(29)
  expect(jalaliToDate(2026, 4, 31, 'en')).toBeNull()
  expect(jalaliToDate(2026, 4, 1.5, 'en')).toBeNull()
  expect(currentYearFor('en', noon('2026-03-20'))).toBe(2026)
  expect(currentYearFor('fa', noon('2026-03-20'))).toBe(1404)
})

test('months and weekdays are named in order', () => {
  expect([monthNames('fa')[0], monthNames('fa')[11]]).toEqual(['فروردین', 'اسفند'])
  expect([monthNames('en')[0], monthNames('en')[11]]).toEqual(['January', 'December'])
  expect(weekdayHeaders(1, 'en').join(' ')).toBe('Mon Tue Wed Thu Fri Sat Sun')
  expect(weekdayHeaders(6, 'fa')[0]).toBe('شنبه')
})

test.each(['2026-02-29', '2026-2-1', '', 'soon', '0000-01-01'])('%j is no day', (text) => {
  expect(fromIsoDay(text)).toBeNull()
})

test.each([
  { born: '2010-06-15', now: '2020-06-14T23:00:00Z', age: 9, isTooYoung: true },
  { born: '2010-06-15', now: '2020-06-15T00:00:00Z', age: 10, isTooYoung: false },
  { born: '2030-01-01', now: '2020-06-15T00:00:00Z', age: -10, isTooYoung: true },
  { born: '2010-6-15', now: '2020-06-15T00:00:00Z', age: null, isTooYoung: false },
])('born $born, at $now: $age', ({ born, now, age, isTooYoung }) => {
  expect(ageInYears(born, new Date(now))).toBe(age)
  expect(isBelowMinimumAge(born, 10, new Date(now))).toBe(isTooYoung)
  expect(isBelowMinimumAge(born, null, new Date(now))).toBe(false)
})
