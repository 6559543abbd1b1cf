import { dayIn } from '#ui/time/day-in.ts'
import { formatTime, formatWeekday, isOtherClock } from '#ui/time/format.ts'

/**
 * A moment by this device's clock, where the clocks of its zone show another: "15:30", or "Tuesday 21:30"
 * on another day. Else empty.
 */
export function ownTime(instant: string, language: string, zone: string): string {
  if (!isOtherClock(instant, zone)) return ''
  const time = formatTime(instant, language)
  const isSameDay = dayIn(instant) === dayIn(instant, zone)
  return isSameDay ? time : `${formatWeekday(instant, language)} ${time}`
}
