export const DEFAULT_TIME_ZONE = 'Asia/Tehran'

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

/** Formatters are slow to make, and the same few zones come again and again. */
const formatters = new Map<string, Intl.DateTimeFormat>()

/** Fails for a zone that the platform does not know. */
function zonedFormatter(zone: string): Intl.DateTimeFormat {
  let formatter = formatters.get(zone)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
    })
    formatters.set(zone, formatter)
  }
  return formatter
}

/** An IANA name such as "Europe/Berlin"; bare offsets such as "+03:30" do not count. */
export function isValidTimeZone(name: unknown): name is string {
  if (typeof name !== 'string' || !/^[A-Za-z].{0,63}$/.test(name)) return false
  try {
    zonedFormatter(name)
    return true
  } catch {
    return false
  }
}

export function deviceTimeZone(): string {
  try {
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions()
    return isValidTimeZone(timeZone) ? timeZone : DEFAULT_TIME_ZONE
  } catch {
    // Some devices are set to a zone that their own browser does not know.
    return DEFAULT_TIME_ZONE
  }
}

/** What the clocks in a zone show, written as if it were UTC. */
function wallClock(instant: number, zone: string): number {
  const shown = { year: 1970, month: 1, day: 1, hour: 0, minute: 0, second: 0 }
  for (const { type, value } of zonedFormatter(zone).formatToParts(instant)) {
    if (type in shown) shown[type as keyof typeof shown] = Number(value)
  }
  const { year, month, day, hour, minute, second } = shown
  // Some engines write midnight as 24.
  return Date.UTC(year, month - 1, day, hour % 24, minute, second)
}

function zoneOffsetMinutes(instant: number, zone: string): number {
  return Math.round((wallClock(instant, zone) - instant) / MINUTE_MS)
}

/**
 * The first instant of a local day, given as its midnight in UTC. Where clocks change around
 * midnight, a day can begin at one o'clock or see midnight twice. So the offsets of the day before
 * and of the day after are both tried, and the earlier instant wins if it lies in the day.
 */
function startOfLocalDay(midnight: number, zone: string): Date {
  const startBy = (near: number) => midnight - zoneOffsetMinutes(near, zone) * MINUTE_MS
  const starts = [startBy(midnight - DAY_MS), startBy(midnight + DAY_MS)]
  const earlier = Math.min(...starts)
  return new Date(wallClock(earlier, zone) >= midnight ? earlier : Math.max(...starts))
}

/** The local day that contains the instant: `to` is the first instant of the next one. */
export function localDayRange(instant: Date, zone: string): { from: Date; to: Date } {
  const midnight = Math.floor(wallClock(instant.getTime(), zone) / DAY_MS) * DAY_MS
  return {
    from: startOfLocalDay(midnight, zone),
    to: startOfLocalDay(midnight + DAY_MS, zone),
  }
}
