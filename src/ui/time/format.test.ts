import { expect, onTestFinished, test, vi } from 'vitest'
import { normalizeDigits } from '#lib/digits.ts'
import {
  dayBucket,
  daysFromToday,
  formatDayMonth,
  formatDays,
  formatDuration,
  formatLongDate,
  formatMonthLabel,
  formatTime,
  formatWeekday,
  localizeDigits,
  monthYearLabel,
} from './format.ts'

test('digits become Persian to be read, and Latin to be sent', () => {
  expect(localizeDigits(-20.48, 'fa')).toBe('-۲۰.۴۸')
  expect(localizeDigits(2048, 'de')).toBe('2048')
  expect(normalizeDigits('۰۹۱۲ ٧٨9 a')).toBe('0912 789 a')
})

const MOMENT = '2025-10-06T05:35:00Z'
const MIDNIGHT = '2025-10-05T20:30:00Z'
const ZONE = 'Asia/Tehran'

test.each([
  ['a time', formatTime(MOMENT, 'fa', ZONE), '۰۹:۰۵', formatTime(MOMENT, 'en', ZONE), '09:05'],
  [
    'midnight',
    formatTime(MIDNIGHT, 'fa', ZONE),
    '۰۰:۰۰',
    formatTime(MIDNIGHT, 'en', ZONE),
    '00:00',
  ],
  [
    'a date',
    formatLongDate(MIDNIGHT, 'fa', ZONE),
    '۱۴ مهر ۱۴۰۴',
    formatLongDate(MIDNIGHT, 'en', ZONE),
    'October 6, 2025',
  ],
  ['a weekday', formatWeekday(MOMENT, 'fa'), 'دوشنبه', formatWeekday(MOMENT, 'en'), 'Monday'],
  [
    'a month',
    monthYearLabel(MOMENT, 'fa'),
    'مهر ۱۴۰۴',
    monthYearLabel(MOMENT, 'en'),
    'October 2025',
  ],
  ['a duration', formatDuration(59_999, 'fa'), '۰:۵۹', formatDuration(75 * 60_000, 'en'), '75:00'],
  ['no duration', formatDuration(-5000, 'fa'), '۰:۰۰', formatDuration(61_000, 'en'), '1:01'],
  ['no moment', formatLongDate('soon', 'fa'), '', formatMonthLabel('soon', 'en'), ''],
])('%s', (_, persian, expectedPersian, english, expectedEnglish) => {
  expect([persian, english]).toEqual([expectedPersian, expectedEnglish])
})

const LANGUAGES = ['en', 'fa'] as const

test.each([
  ['the first days of a year', new Date(2026, 0, 2, 12), ['December 30', '۹ دی']],
  ['the last ones', new Date(2025, 11, 27, 12), ['December 24', '۳ دی']],
  ['the Persian new year', new Date(2026, 2, 21, 12), ['March 18', '۲۷ اسفند']],
])('in %s no two days read the same, and a near one has no year', (_, now, near) => {
  vi.useFakeTimers({ now })
  onTestFinished(() => void vi.useRealTimers())
  const dayFromNow = (days: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 12)
  const days = Array.from({ length: 1500 }, (_day, index) => dayFromNow(index - 750))
  for (const language of LANGUAGES) {
    expect(new Set(days.map((day) => formatDayMonth(day, language))).size).toBe(days.length)
  }
  expect(LANGUAGES.map((language) => formatDayMonth(dayFromNow(-3), language))).toEqual(near)
})

test('the end of a time is not taken for a day of the year in which it began', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 12) })
  onTestFinished(() => void vi.useRealTimers())
  const days = (...[first, last]: [Date, Date]) => Object.values(formatDays(first, last, 'en'))
  const last = new Date(2026, 5, 3, 12)
  expect(days(new Date(2025, 5, 1, 12), last)).toEqual(['June 1, 2025', 'June 3, 2026'])
  expect(days(new Date(2026, 5, 1, 12), last)).toEqual(['June 1', 'June 3'])
})

test('a month is named with its year only in another year of the same calendar', () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 10, 12) })
  onTestFinished(() => void vi.useRealTimers())
  const lastDecember = new Date(2025, 11, 30, 12)
  expect(formatMonthLabel(lastDecember, 'fa')).toBe('دی')
  expect(formatMonthLabel(lastDecember, 'en')).toBe('December 2025')
})

const NOW = new Date(2026, 4, 10, 0, 30)

test.each([
  { at: new Date(2026, 4, 12), bucket: 'today', days: 2 },
  { at: new Date(2026, 4, 10, 23), bucket: 'today', days: 0 },
  { at: new Date(2026, 4, 9, 23, 59), bucket: 'yesterday', days: -1 },
  { at: new Date(2026, 4, 9), bucket: 'yesterday', days: -1 },
  { at: new Date(2026, 4, 4), bucket: 'weekday', days: -6 },
  { at: new Date(2026, 4, 3, 23), bucket: 'date', days: -7 },
  { at: 'soon', bucket: 'date', days: 0 },
])('$at is $bucket', ({ at, bucket, days }) => {
  expect(dayBucket(at, NOW)).toBe(bucket)
  expect(daysFromToday(at, NOW)).toBe(days)
})
