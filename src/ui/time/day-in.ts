import { format, type Instant } from './formatter.ts'

/** The calendar day of a moment, such as "2026-03-21", on the clocks of a zone or else of the device. */
export function dayIn(instant: Instant, timeZone?: string): string {
  const digits = { year: 'numeric', month: '2-digit', day: '2-digit' } as const
  return format(instant, 'en-US', digits, timeZone).replace(/^(\d+)\/(\d+)\/(\d+)$/, '$3-$1-$2')
}
