import type { EventFacts, PublicEvent } from '../api/event-records.ts'

const EVENT_SOON_WINDOW_MS = 3_600_000

/** A room's own view of an event knows nothing of seats and prices. */
type AnyEvent = Partial<PublicEvent>
type Timed = Pick<EventFacts, 'status' | 'startAt'>

/** Null where there is no limit. */
export function eventSeatsLeft(event: AnyEvent): number | null {
  const { capacity, registrationCount = 0, seatsTaken = 0 } = event
  if (!capacity || capacity <= 0) return null
  return Math.max(0, capacity - Math.max(registrationCount, seatsTaken))
}

/** Somebody has gone to the bank for a seat, and may have paid. */
export const holdsEventSeat = ({ holdExpiresAt }: AnyEvent, now = Date.now()): boolean =>
  Date.parse(holdExpiresAt ?? '') > now

export const isEventFull = (event: AnyEvent, now = Date.now()): boolean =>
  !holdsEventSeat(event, now) && eventSeatsLeft(event) === 0

/** The price in tomans; 0 for a free event. */
export function eventPriceOf({ access, priceToman }: AnyEvent): number {
  return access === 'paid' ? (priceToman ?? 0) : 0
}

export function isPaidEvent(event: AnyEvent): boolean {
  return eventPriceOf(event) > 0
}

export function eventPrimaryAction(event: AnyEvent, now = Date.now()) {
  if (event.status === 'live' || event.status === 'scheduled') {
    if (event.registered) return event.status === 'live' ? 'joinLive' : 'registered'
    return isEventFull(event, now) ? 'full' : 'register'
  }
  const recording = event.recording?.status
  if (recording === 'ready') return 'watchRecording'
  return recording === 'recording' || recording === 'processing' ? 'recordingProcessing' : 'none'
}

const startOf = (event: Timed) => Date.parse(event.startAt) || 0

export function groupEventsBySection<Event extends Timed>(events: readonly Event[]) {
  const newestFirst = (one: Event, other: Event) => startOf(other) - startOf(one)
  return {
    live: events.filter(({ status }) => status === 'live').sort(newestFirst),
    upcoming: events
      .filter(({ status }) => status === 'scheduled')
      .sort((one, other) => newestFirst(other, one)),
    past: events
      .filter(({ status }) => status !== 'live' && status !== 'scheduled')
      .sort(newestFirst),
  }
}

export function eventStatusChip({ status, startAt }: Timed, now = Date.now()) {
  if (status === 'cancelled' || status === 'ended' || status === 'live') return status
  return Date.parse(startAt) - now <= EVENT_SOON_WINDOW_MS ? 'soon' : 'upcoming'
}

/** The text of each chip, and its tone as a `Badge`. */
export const EVENT_CHIPS = {
  upcoming: { key: 'eventDetails.chipUpcoming', tone: 'info' },
  soon: { key: 'eventDetails.chipSoon', tone: 'honey' },
  live: { key: 'eventDetails.chipLive', tone: 'error' },
  ended: { key: 'eventDetails.chipEnded', tone: 'neutral' },
  cancelled: { key: 'eventDetails.chipCancelled', tone: 'neutral' },
} as const
