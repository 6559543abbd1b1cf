import { expect, onTestFinished, test, vi } from 'vitest'
import { normalizeDigits } from '#lib/digits.ts'
import {
  dayBucket,
  daysFromToday,
  formatDayMonth,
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
  ['a day', formatDayMonth(MOMENT, 'fa'), '۱۴ مهر', formatDayMonth(MOMENT, 'en'), 'October 6'],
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
