export const MINUTE_MS = 60_000
export const DAY_MS = 24 * 60 * MINUTE_MS
export const TEHRAN = 'Asia/Tehran'

const formats = new Map<string, Intl.DateTimeFormat>()

/** What clocks in the zone show, as "2014-03-21T08:00:00". */
function wallClock(instant: number, timeZone: string): string {
  const format =
    formats.get(timeZone) ??
    new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' })
  formats.set(timeZone, format)
  return format.format(instant).replace(' ', 'T')
}

export const iso = (instant: number) => new Date(instant).toISOString()

export const dayIn = (instant: number, zone: string) => wallClock(instant, zone).slice(0, 10)

export const addDays = (day: string, days: number) =>
  iso(Date.parse(day) + days * DAY_MS).slice(0, 10)

/** When clocks in the zone show this time, such as "16:30", on this day. */
export function instantOf(day: string, time: string, zone: string): number {
  const shown = Date.parse(`${day}T${time}Z`)
  const corrected = (guess: number) => guess + shown - Date.parse(`${wallClock(guess, zone)}Z`)
  // The first correction may have crossed a change of the clocks.
  return corrected(corrected(shown))
}
