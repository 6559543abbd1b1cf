import { fromIsoDay } from '#ui/time/calendar.ts'
import type { HostProfile } from '../api/records.ts'

const HOUR_MS = 3_600_000

/** A day ("YYYY-MM-DD") and a time ("HH:MM") on this device's clock, as the service takes them. */
export function careInstant(day: string, time: string): string | null {
  const date = fromIsoDay(day)
  const [, hour, minute] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? []
  if (!date || !hour) return null
  date.setHours(Number(hour), Number(minute), 0, 0)
  return date.toISOString()
}

/** The hours of care, to the nearest quarter; 0 for what is no span of time. */
export function careHours(startsAt: string, endsAt: string): number {
  const hours = (Date.parse(endsAt) - Date.parse(startsAt)) / HOUR_MS
  return hours > 0 ? Math.round(hours * 4) / 4 : 0
}

/** Null where the host names the price. */
export function estimateCarePrice(
  { price }: Pick<HostProfile, 'price'>,
  hours: number,
): number | null {
  if (price.kind === 'negotiable') return null
  return price.kind === 'hourly' ? Math.round((price.amountToman ?? 0) * hours) : 0
}

export const isPastInstant = (instant: string): boolean => Date.parse(instant) < Date.now()
