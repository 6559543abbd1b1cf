import { deviceTimeZone, isValidTimeZone } from '#core/time/time-zones.ts'
import { localizeDigits } from '#ui/time/format.ts'

const MINUTES_OF_A_DAY = 1440

/** Minutes after midnight; what lies beyond the day goes round it, in either direction. */
export const withinDay = (minutes: number) =>
  ((minutes % MINUTES_OF_A_DAY) + MINUTES_OF_A_DAY) % MINUTES_OF_A_DAY

export function parseClockMinutes(clock: string): number {
  const [hours = 0, minutes = 0] = clock.split(':').map(Number)
  return withinDay(hours * 60 + minutes)
}

/** As the services write a time: "08:30". */
export function formatClockMinutes(minutes: number): string {
  const time = withinDay(minutes)
  return [Math.floor(time / 60), time % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

export const formatQuietHour = (minutes: number, language: string) =>
  localizeDigits(formatClockMinutes(minutes), language)

/** In winter: a zone's summer time has a name of its own. */
const NAMED_AT = Date.UTC(2022, 0, 1)

function timeName(zone: string, language: string): string {
  if (!isValidTimeZone(zone)) return zone
  const words = new Intl.DateTimeFormat(language, { timeZone: zone, timeZoneName: 'long' })
  return words.formatToParts(NAMED_AT).find(({ type }) => type === 'timeZoneName')?.value ?? zone
}

/** What the clocks of a zone go by, such as "Iran Standard Time"; null where this device's go by the same. */
export function otherTimeName(zone: string | null, language: string): string | null {
  const name = zone && timeName(zone, language)
  return name === timeName(deviceTimeZone(), language) ? null : name
}
