/*
 * Talks to the clinic service: who the practitioner is there, today's bookings, and starting,
 * reporting on or closing one booking. Every method goes through one request function that is
 * given the clinic session's tokens, and replies are read through normalizers before anything else
 * sees them. The page uses the single clinicApi built below, while createClinicApi takes its
 * address, tokens, fetch and clock from outside. loadClinicAccess has to come first, since it
 * yields the uid, clinic id and time zone that reading the day's bookings needs.
 */
import { clinicApiBaseUrl } from '#core/config/runtime-config.ts'
import { systemClock } from '#core/page/clock.ts'
import { deviceStorage } from '#core/page/storage.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { authApi, session } from '#core/session/page-session.ts'
import { deviceTimeZone, isValidTimeZone, localDayRange } from '#core/time/time-zones.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, flagOf, listOf, nonBlankTextOrNull as text } from '#lib/readers.ts'
import { ClinicError, toClinicError } from './errors.ts'
import {
  type ClinicBooking,
  type ClinicMembership,
  normalizeAccess,
  normalizeBooking,
} from './records.ts'
import { createClinicRequest } from './request.ts'
import { type ClinicSessionTokens, createClinicSessionTokens } from './session-tokens.ts'

/**
 * The day is cut in the clinic's zone and sent as two instants. The status 'booked' filtered on
 * here is a different field from the executionStatus that normalizeBooking reads.
 */
function todaysBookingsQuery(practitionerUid: string, now: Date, timezone: string): string {
  const { from, to } = localDayRange(now, timezone)
  return JSON.stringify({
    filters: [
      { field: 'startsAt', op: 'between', value: [from, to] },
      { field: 'practitionerUid', op: 'eq', value: practitionerUid },
      { field: 'status', op: 'eq', value: 'booked' },
    ],
    sort: [{ field: 'startsAt', dir: 'asc' }],
    limit: 100,
  })
}

/**
 * A reply that is no usable booking must fail: a success status with an empty object ends as
 * UNKNOWN and is not passed on as a half-filled booking.
 */
function bookingIn(reply: unknown): ClinicBooking {
  const booking = normalizeBooking(reply)
  if (!booking) throw new ClinicError('UNKNOWN')
  return booking
}

export function createClinicApi(
  base: string,
  tokens: ClinicSessionTokens,
  fetch: typeof globalThis.fetch,
  clock = systemClock,
) {
  const request = createClinicRequest(base, tokens, fetch, clock)
  const pathOf = (bookingId: string) => `/v1/bookings/${pathSegment(bookingId)}`
  // All changes to a booking share this shape: a POST to the booking's path followed by the verb.
  const act = (clinicId: string, bookingId: string, verb: string, body: object) =>
    request(`${pathOf(bookingId)}/${verb}`, { method: 'POST', clinicId, body })

  return {
    isConfigured: () => base !== '',

    // Sent without a clinic id, as this reply is what tells which clinics there are.
    access: async () => normalizeAccess(await request('/v1/me/authz')),

    async clinicTimezone(clinicId: string): Promise<string> {
      const { settings } = fieldsOf(await request('/v1/clinic', { clinicId }))
      const { timezone } = fieldsOf(settings)
      // Only a zone that was answered but is unusable, such as 'Asia/Nowhere', gives way to the
      // device's. A failed request rejects before this line.
      return isValidTimeZone(timezone) ? timezone : deviceTimeZone()
    },

    async todaysBookings(
      clinicId: string,
      uid: string,
      timezone: string,
      now = new Date(clock.now()),
    ) {
      const query = { query: todaysBookingsQuery(uid, now, timezone) }
      const { items } = fieldsOf(await request('/v1/bookings', { clinicId, query }))
      // Sorted by instant, because texts with different offsets do not sort by time:
      // "2026-03-11T09:00+03:30" is 05:30Z and belongs before "2026-03-11T06:00Z", though it is
      // the greater text.
      return listOf(items, normalizeBooking).sort(
        (a, b) => Date.parse(a.startsAt) - Date.parse(b.startsAt),
      )
    },

    booking: async (clinicId: string, bookingId: string) =>
      bookingIn(await request(pathOf(bookingId), { clinicId })),

    // Asks the booking's workflow whether an artefact is required; isReportExempt takes the answer
    // as its second argument.
    async requiresArtefact(clinicId: string, bookingId: string): Promise<boolean> {
      try {
        const { workflow } = fieldsOf(await request(`${pathOf(bookingId)}/workflow`, { clinicId }))
        return flagOf(fieldsOf(workflow).requiresArtifactCompletion)
      } catch (failure) {
        // A booking without a workflow requires nothing. Any other failure is passed on, since
        // false would then be a guess and would demand notes that may not be needed.
        if (toClinicError(failure).code === 'NOT_FOUND') return false
        throw failure
      }
    },

    start: async (clinicId: string, bookingId: string) =>
      bookingIn(await act(clinicId, bookingId, 'start', {})),

    async deliver(clinicId: string, bookingId: string, notes: string, outcomeNotes: string) {
      // A blank text becomes undefined, which JSON leaves out, so the service is not handed an
      // empty note.
      const body = {
        notes: notes.trim() || undefined,
        outcomeNotes: outcomeNotes.trim() || undefined,
      }
      const { id, deliveredAt } = fieldsOf(
        await act(clinicId, bookingId, 'delivered-session', body),
      )
      // The report has been accepted by now, so a sparse reply must not turn into a failure that
      // invites a second save. A missing time is filled from the clock.
      return {
        id: text(id) ?? '',
        deliveredAt: text(deliveredAt) ?? new Date(clock.now()).toISOString(),
      }
    },

    closeIncomplete: async (clinicId: string, bookingId: string, reason: string) =>
      bookingIn(await act(clinicId, bookingId, 'incomplete', { reason: reason.trim() })),
  }
}

const clinicSessionTokens = createClinicSessionTokens(
  { ...session, authApi, onSignOut },
  deviceStorage,
  systemClock,
)

/**
 * The wrapper looks up the global fetch at each call and calls it as a plain function; browsers
 * reject a fetch that is called as a method of some other object.
 */
export const clinicApi = createClinicApi(clinicApiBaseUrl, clinicSessionTokens, (...request) =>
  fetch(...request),
)

export interface ClinicAccessSummary {
  uid: string
  /**
   * The type guarantees at least one clinic, so the first can be taken without a check.
   */
  clinics: [ClinicMembership, ...ClinicMembership[]]
  /** That of the first clinic. */
  timezone: string
}

/** Null for whoever works at no clinic; fails where that, or the clinic's zone, could not be found out. */
export async function loadClinicAccess(api = clinicApi): Promise<ClinicAccessSummary | null> {
  if (!api.isConfigured()) return null
  const access = await api.access().catch((failure) => {
    // Only OFFLINE leaves the question open and is worth a retry. A refusal, such as a 403, counts
    // as working at no clinic.
    if (toClinicError(failure).code === 'OFFLINE') throw failure
    return null
  })
  // A suspended membership and an inactive clinic are both passed over, so the first one left need
  // not be the first one listed.
  const [first, ...others] = (access?.memberships ?? []).filter(
    (one) => one.status === 'active' && one.clinicActive,
  )
  if (!access || !first) return null
  // In a guessed zone, every session of the day would stand at another hour.
  const timezone = await api.clinicTimezone(first.clinicId)
  return { uid: access.uid, clinics: [first, ...others], timezone }
}
