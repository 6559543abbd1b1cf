import {
  CalendarDate,
  GregorianCalendar,
  PersianCalendar,
  toCalendar,
} from '@internationalized/date'
import { usesJalali } from '#core/config/profile.ts'
import { monthName } from './format.ts'
import { format } from './formatter.ts'

// Days are dates at noon: no change of the clocks moves noon to another day.
// On the wire a day is its Gregorian date, "2026-03-21", in whatever calendar it was chosen.

export interface DayParts {
  year: number
  /** 1 to 12. */
  month: number
  day: number
}

export interface MonthGrid {
  first: Date
  days: Date[]
}

/** How many years below the present one a birth date can be chosen from. */
export const BIRTH_YEAR_SPAN = 100

const gregorian = new GregorianCalendar()
const persian = new PersianCalendar()

const calendarOf = (language: string) => (usesJalali(language) ? persian : gregorian)

function addDays(date: Date, days: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 12)
}

/** The year, month and day that people who read this language call the date. */
export function dayPartsFor(date: Date, language: string): DayParts {
  const gregorianDay = new CalendarDate(date.getFullYear(), date.getMonth() + 1, date.getDate())
  const { year, month, day } = toCalendar(gregorianDay, calendarOf(language))
  return { year, month, day }
}

export function dayOfMonthFor(date: Date, language: string): number {
  return dayPartsFor(date, language).day
}

export function currentYearFor(language: string, now = new Date()): number {
  return dayPartsFor(now, language).year
}

export function daysInMonthFor(year: number, month: number, language: string): number {
  const calendar = calendarOf(language)
  return calendar.getDaysInMonth(new CalendarDate(calendar, year, month, 1))
}

/** The day with these parts in the language's calendar; null where there is none, as 31 Mehr. */
export function jalaliToDate(
  year: number,
  month: number,
  day: number,
  language: string,
): Date | null {
  if (![year, month, day].every(Number.isInteger)) return null
  if (month < 1 || month > 12 || day < 1 || day > daysInMonthFor(year, month, language)) return null
  const shown = new CalendarDate(calendarOf(language), year, month, day)
  const date = toCalendar(shown, gregorian)
  return new Date(date.year, date.month - 1, date.day, 12)
}

/** The month around a date. */
export function monthGrid(date: Date, language: string): MonthGrid {
  const { year, month, day } = dayPartsFor(date, language)
  const first = addDays(date, 1 - day)
  const days = Array.from({ length: daysInMonthFor(year, month, language) }, (_, index) =>
    addDays(first, index),
  )
  return { first, days }
}

/** The month after the grid's, or before it. */
export function stepMonthGrid(grid: MonthGrid, direction: 1 | -1, language: string): MonthGrid {
  const step = direction === 1 ? grid.days.length : -1
  return monthGrid(addDays(grid.first, step), language)
}

export function monthNames(language: string): string[] {
  const { year } = dayPartsFor(new Date(), language)
  return Array.from({ length: 12 }, (_, index) => {
    const first = jalaliToDate(year, index + 1, 1, language)
    return first ? monthName(first, language) : ''
  })
}

/** Short names of the weekdays; the week starts with a day from 0, Sunday, to 6. */
export function weekdayHeaders(weekStart: number, language: string): string[] {
  const locale = language === 'fa' ? 'fa' : 'en'
  const firstSunday = new Date(2026, 0, 4, 12)
  return Array.from({ length: 7 }, (_, index) =>
    format(addDays(firstSunday, weekStart + index), locale, { weekday: 'short' }),
  )
}

export function toIsoDay(date: Date): string {
  const twoDigits = (part: number) => String(part).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

const ISO_DAY = /^(\d{4})-(\d{2})-(\d{2})$/

/** Null for what is no day. */
export function fromIsoDay(text: string): Date | null {
  const [, year, month, day] = (ISO_DAY.exec(text) ?? []).map(Number)
  if (!year || !month || !day) return null
  const date = new Date(year, month - 1, day, 12)
  return toIsoDay(date) === text ? date : null
}

/** Whole months by the calendar of UTC, as the service counts them; null for what is no day. */
export function ageInMonths(birthDate: string, now = new Date()): number | null {
  const [, year, month, day] = (ISO_DAY.exec(birthDate) ?? []).map(Number)
  if (year === undefined || month === undefined || day === undefined) return null
  const months = (now.getUTCFullYear() - year) * 12 + now.getUTCMonth() + 1 - month
  return now.getUTCDate() < day ? months - 1 : months
}

export function ageInYears(birthDate: string, now = new Date()): number | null {
  const months = ageInMonths(birthDate, now)
  return months === null ? null : Math.floor(months / 12)
}

export function isBelowMinimumAge(
  birthDate: string,
  minimumYears: number | null,
  now = new Date(),
): boolean {
  const age = ageInYears(birthDate, now)
  return minimumYears !== null && age !== null && age < minimumYears
}
