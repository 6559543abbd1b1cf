import { type AboutCentre, aboutCentre } from '#account/family/centre-invitations.ts'
import { trimmedName } from '#lib/direction-overrides.ts'
import { fieldsOf, oneOf, nonBlankTextOrNull as text } from '#lib/readers.ts'

export const centreRequestLimits = {
  declineReasons: ['wrong_number', 'not_now', 'unknown_clinic', 'other'],
  declineNote: 200,
  requestMessage: 500,
} as const

const REQUEST_STATUSES = [
  'pending',
  'accepted',
  'declined',
  'expired',
  'withdrawn',
  'superseded',
] as const

export type DeclineReason = (typeof centreRequestLimits.declineReasons)[number]
export type ClinicRequestStatus = (typeof REQUEST_STATUSES)[number]

export interface CentreConnection extends AboutCentre {
  /** The centre's reference to the child's record. */
  patientRef: string
  state: 'accepted' | 'ended'
  acceptedAt: string
  endedAt: string | null
  endedReason: string | null
}

export interface ClinicRequest extends AboutCentre {
  message: string | null
  status: ClinicRequestStatus
  expiresAt: string
  createdAt: string
  decidedAt: string | null
}

/** A centre that may be asked to connect. */
export interface ClinicListing {
  id: string
  name: string
}

export function normalizeConnection(value: unknown): CentreConnection | null {
  const row = fieldsOf(value)
  const about = aboutCentre(row)
  const [patientRef, acceptedAt] = [text(row.patientRef), text(row.acceptedAt)]
  const state = oneOf(['accepted', 'ended'], row.state)
  if (!about || !patientRef || !state || !acceptedAt) return null
  const [endedAt, endedReason] = [text(row.endedAt), text(row.endedReason)]
  return { ...about, patientRef, state, acceptedAt, endedAt, endedReason }
}

export function normalizeRequest(value: unknown): ClinicRequest | null {
  const row = fieldsOf(value)
  const about = aboutCentre(row)
  const status = oneOf(REQUEST_STATUSES, row.status)
  const [expiresAt, createdAt] = [text(row.expiresAt), text(row.createdAt)]
  if (!about || !status || !expiresAt || !createdAt) return null
  const [message, decidedAt] = [text(row.message), text(row.decidedAt)]
  return { ...about, message, status, expiresAt, createdAt, decidedAt }
}

export function normalizeListing(value: unknown): ClinicListing | null {
  const row = fieldsOf(value)
  const id = text(row.id)
  return id ? { id, name: trimmedName(row.name) ?? id } : null
}
