import { faDateLocale } from '#core/config/profile.ts'

/** A moment: a date, or what the platform reads as one. */
export type Instant = Date | string | number

/** To make a formatter takes a hundred times longer than to use one, and lists need one a row. */
const formatters = new Map<string, Intl.DateTimeFormat>()

/**
 * The formatter of a locale, a shape and a zone. Without a zone the device's counts, which changes with its
 * owner's journeys: a formatter keeps the zone in which it was made.
 */
function formatterFor(
  locale: string,
  options: Intl.DateTimeFormatOptions,
  timeZone?: string,
): Intl.DateTimeFormat {
  const zone = timeZone ?? new Date().getTimezoneOffset()
  const key = `${locale} ${zone} ${JSON.stringify(options)}`
  let formatter = formatters.get(key)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, { ...options, timeZone })
    formatters.set(key, formatter)
  }
  return formatter
}

/** Empty for what is no moment. */
export function format(
  instant: Instant,
  locale: string,
  options: Intl.DateTimeFormatOptions,
  timeZone?: string,
): string {
  const date = new Date(instant)
  return isValid(date) ? formatterFor(locale, options, timeZone).format(date) : ''
}

export const isValid = (date: Date) => !Number.isNaN(date.getTime())

/** The locale of days, months and years; weekdays and clock times do not depend on the calendar. */
export const dateLocale = (language: string) => (language === 'fa' ? faDateLocale : 'en')
