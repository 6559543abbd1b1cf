/*
 * Defines what a booking and a practitioner's access look like, reads both out of untyped replies,
 * and holds the rules for what may be done with a booking. The normalizers return null for a row
 * that lacks what the screens cannot do without, and fill in defaults for the rest. The rules
 * below them work on normalized bookings only and take the time as an argument where they need it.
 */
import { nameOrNull } from '#lib/direction-overrides.ts'
import { fieldsOf, listOf, oneOf, nonBlankTextOrNull as text } from '#lib/readers.ts'

const LOCATION_TYPES = ['in_clinic', 'off_site', 'online'] as const
const EXECUTION_STATUSES = [
  'scheduled',
  'in_progress',
  'completed',
  'cancelled',
  'no_show',
  'incomplete',
] as const

export const MAX_REPORT_TEXT = 8000
export const MIN_INCOMPLETE_REASON = 2
export const MAX_INCOMPLETE_REASON = 1000

export interface ClinicBooking {
  id: string
  patientId: string
  patientName: string
  /** False for a guest of the clinic. */
  patientRegistered: boolean
  /**
   * Empty when the reply names no service; the day's list then leaves that part out.
   */
  serviceName: string
  practitionerUid: string
  /**
   * Kept as the text received. It is not checked to be a date, so users of it have to parse it
   * themselves.
   */
  startsAt: string
  endsAt: string
  locationType: (typeof LOCATION_TYPES)[number] | null
  executionStatus: (typeof EXECUTION_STATUSES)[number]
  groupSessionId: string | null
}

export interface ClinicMembership {
  clinicId: string
  status: 'active' | 'suspended'
  clinicActive: boolean
  /** The clinic's name, not the person's. */
  displayName: string | null
}

export interface ClinicAccess {
  /** The practitioner's id at the clinic service. */
  uid: string
  memberships: ClinicMembership[]
}

/**
 * Null for a blank name too, so callers can drop it or put in a default.
 */
const name = (value: unknown) => text(nameOrNull(value))

export function normalizeBooking(value: unknown): ClinicBooking | null {
  const row = fieldsOf(value)
  const [id, startsAt, endsAt] = [text(row.id), text(row.startsAt), text(row.endsAt)]
  const executionStatus = oneOf(EXECUTION_STATUSES, row.executionStatus)
  // A status outside the list, such as 'paused', loses the whole booking, since no screen would
  // know what to offer for it.
  if (!id || !startsAt || !endsAt || !executionStatus) return null
  const patient = fieldsOf(row.patient)
  // Only the name parts that exist are joined, so a single name gets no stray space, and none at
  // all gives an empty text. A patient counts as registered unless the reply says false outright.
  return {
    id,
    patientId: text(row.patientId) ?? '',
    patientName: listOf([patient.firstName, patient.lastName], name).join(' '),
    patientRegistered: patient.registered !== false,
    serviceName: name(fieldsOf(row.service).name) ?? '',
    practitionerUid: text(row.practitionerUid) ?? '',
    startsAt,
    endsAt,
    locationType: oneOf(LOCATION_TYPES, row.locationType),
    executionStatus,
    groupSessionId: text(row.groupSessionId),
  }
}

function normalizeMembership(value: unknown): ClinicMembership | null {
  const row = fieldsOf(value)
  const clinicId = text(row.clinicId)
  if (!clinicId) return null
  // Only an explicit 'suspended' or false takes access away; a missing field leaves the membership
  // active.
  return {
    clinicId,
    status: row.status === 'suspended' ? 'suspended' : 'active',
    clinicActive: row.clinicActive !== false,
    displayName: name(row.displayName),
  }
}

export function normalizeAccess(value: unknown): ClinicAccess {
  const { uid, memberships } = fieldsOf(value)
  return { uid: text(uid) ?? '', memberships: listOf(memberships, normalizeMembership) }
}

/**
 * Scheduled bookings alone can become overdue, from the very instant they end. An end that cannot
 * be parsed never does, because comparing NaN is false.
 */
export function shownBookingStatus({ executionStatus, endsAt }: ClinicBooking, now: number) {
  return executionStatus === 'scheduled' && Date.parse(endsAt) <= now ? 'overdue' : executionStatus
}

export const isBookingOpenable = ({ executionStatus }: ClinicBooking) =>
  executionStatus === 'scheduled' || executionStatus === 'in_progress'

/**
 * Stricter than isBookingOpenable: a guest's scheduled booking can be opened but not started.
 * Being overdue does not matter here.
 */
export const canStartBooking = (booking: ClinicBooking) =>
  booking.executionStatus === 'scheduled' && booking.patientRegistered

/** Whether a session needs no notes here: its report is written in the clinic's own software. */
export const isReportExempt = (booking: ClinicBooking, needsArtefact: boolean) =>
  booking.groupSessionId !== null || needsArtefact
