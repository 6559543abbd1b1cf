import { dateLocale, format, type Instant, isValid } from './formatter.ts'

export const DAY_MS = 86_400_000
const PERSIAN_DIGITS = '۰۱۲۳۴۵۶۷۸۹'

export function localizeDigits(value: number | string, language: string): string {
  const text = String(value)
  if (language !== 'fa') return text
  return text.replace(/[0-9]/g, (digit) => PERSIAN_DIGITS.charAt(Number(digit)))
}

export function formatTime(instant: Instant, language: string, timeZone?: string): string {
  const locale = language === 'fa' ? 'fa' : 'en-GB'
  // "h23" and not `hour12: false`: some engines would write midnight as 24:00.
  return format(instant, locale, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }, timeZone)
}

/** Whether the clocks of a zone show another time than this device, as for a family abroad. */
export function isOtherClock(instant: Instant, timeZone: string): boolean {
  const shown = { day: 'numeric', hour: 'numeric', minute: 'numeric' } as const
  return format(instant, 'en', shown) !== format(instant, 'en', shown, timeZone)
}

/** A day without its year is the nearest of its name, so that no two days can read the same. */
const needsYear = (instant: Instant) => Math.abs(daysFromToday(instant)) > 182

/** A day, with its year where another one could be meant. */
export function formatDayMonth(instant: Instant, language: string, timeZone?: string): string {
  return needsYear(instant)
    ? formatLongDate(instant, language, timeZone)
    : format(instant, dateLocale(language), { day: 'numeric', month: 'long' }, timeZone)
}

/** The first and the last day of a time: where one needs its year, the other would be taken for one of the same. */
export function formatDays(first: Instant, last: Instant, language: string) {
  const form = [first, last].some(needsYear) ? formatLongDate : formatDayMonth
  return { from: form(first, language), to: form(last, language) }
}

export function formatLongDate(instant: Instant, language: string, timeZone?: string): string {
  const options = { year: 'numeric', month: 'long', day: 'numeric' } as const
  return format(instant, dateLocale(language), options, timeZone)
}

export function formatWeekday(instant: Instant, language: string): string {
  return format(instant, language === 'fa' ? 'fa' : 'en', { weekday: 'long' })
}

/** "مهر ۱۴۰۴": formatted together, the platform would put the year of a Persian month first. */
export function monthYearLabel(instant: Instant, language: string): string {
  return `${monthName(instant, language)} ${yearOf(instant, language)}`.trim()
}

export function monthName(instant: Instant, language: string): string {
  return format(instant, dateLocale(language), { month: 'long' })
}

/** The month, with its year unless that is the present one. */
export function formatMonthLabel(instant: Instant, language: string): string {
  return yearOf(instant, language) === yearOf(Date.now(), language)
    ? monthName(instant, language)
    : monthYearLabel(instant, language)
}

const yearOf = (instant: Instant, language: string) =>
  format(instant, dateLocale(language), { year: 'numeric' })

/** Minutes and seconds, such as 1:05; an hour is 60:00. */
export function formatDuration(milliseconds: number, language: string): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  const padded = String(seconds % 60).padStart(2, '0')
  return localizeDigits(`${Math.floor(seconds / 60)}:${padded}`, language)
}

export type DayBucket = 'today' | 'yesterday' | 'weekday' | 'date'

/** How long ago, in the steps in which people speak of it; what lies ahead counts as today. */
export function dayBucket(instant: Instant, now: Date | number = Date.now()): DayBucket {
  if (!isValid(new Date(instant))) return 'date'
  const daysAgo = -daysFromToday(instant, now)
  if (daysAgo <= 0) return 'today'
  if (daysAgo === 1) return 'yesterday'
  return daysAgo <= 6 ? 'weekday' : 'date'
}

/** Calendar days from today, below zero for the past. */
export function daysFromToday(instant: Instant, now: Date | number = Date.now()): number {
  const date = new Date(instant)
  if (!isValid(date)) return 0
  const startOfDay = (day: Date) => new Date(day).setHours(0, 0, 0, 0)
  // Rounded, because a day in which the clocks change has 23 or 25 hours.
  return Math.round((startOfDay(date) - startOfDay(new Date(now))) / DAY_MS)
}
