/*
 * Turns failures of the clinic session and of the clinic service into a small set of reasons and
 * codes. A token that cannot be had becomes a ClinicSessionError with a reason, and an answer that
 * refuses becomes a ClinicError through clinicErrorFor. toClinicError brings whatever else was
 * thrown into the same form, so callers need to look at nothing but the code.
 */
import { madeFrom } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { QuorelAuthError, serverMessageOf } from '#core/session/auth-errors.ts'
import { lookUp } from '#lib/look-up.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'

type ClinicSessionReason = 'signed_out' | 'not_available' | 'not_held' | 'offline' | 'unknown'

/** No token for the clinic service could be had. */
export class ClinicSessionError extends Error {
  override name = 'ClinicSessionError'
  readonly reason: ClinicSessionReason

  constructor(reason: ClinicSessionReason) {
    super(`clinic session: ${reason}`)
    this.reason = reason
  }
}

export function clinicSessionFailureReason(failure: unknown): ClinicSessionReason {
  if (failure instanceof ClinicSessionError) return failure.reason
  // Whatever is not an answer from the auth service counts as a lost connection, which can be
  // tried again.
  if (!(failure instanceof QuorelAuthError)) return 'offline'
  const { status, body, opaqueBody } = failure
  // Searches within the message, since the code may be followed by more text, as in
  // "PERSONA_NOT_HELD: no".
  const names = (code: string) => serverMessageOf(body).includes(code)
  if (status === 404 || (status === 400 && names('CONTEXT_SWITCH_NOT_ALLOWED')))
    return 'not_available'
  if (status === 403 && names('PERSONA_NOT_HELD')) return 'not_held'
  // A body that could not be read probably came from something in between, so even a 403 is then
  // no verdict on the person.
  return opaqueBody || status >= 500 ? 'offline' : 'unknown'
}

/**
 * Maps the service's codes to the ones used here; the two clinic context codes fall together.
 */
const CLINIC_SERVER_CODES = {
  SESSION_REPORT_REQUIRED: 'REPORT_REQUIRED',
  ALREADY_DELIVERED: 'ALREADY_DELIVERED',
  BOOKING_NOT_ACTIVE: 'BOOKING_NOT_ACTIVE',
  BOOKING_NOT_FOUND: 'NOT_FOUND',
  PERMISSION_DENIED: 'PERMISSION_DENIED',
  CLINIC_INACTIVE: 'CLINIC_INACTIVE',
  CLINIC_CONTEXT_INVALID: 'CLINIC_CONTEXT_REQUIRED',
  CLINIC_CONTEXT_REQUIRED: 'CLINIC_CONTEXT_REQUIRED',
} as const

export type ClinicErrorCode =
  | (typeof CLINIC_SERVER_CODES)[keyof typeof CLINIC_SERVER_CODES]
  | 'OFFLINE'
  | 'SESSION_UNAVAILABLE'
  | 'UNKNOWN'

/**
 * Used only when the body names no known code. A 409 alone thus reads as BOOKING_NOT_ACTIVE, but
 * with BOOKING_NOT_FOUND in the body as NOT_FOUND.
 */
const BY_STATUS: Record<number, ClinicErrorCode> = {
  0: 'OFFLINE',
  403: 'PERMISSION_DENIED',
  404: 'NOT_FOUND',
  409: 'BOOKING_NOT_ACTIVE',
  422: 'REPORT_REQUIRED',
}

export class ClinicError extends Error {
  override name = 'ClinicError'
  readonly code: ClinicErrorCode
  /** Null when no answer was read. */
  readonly status: number | null

  constructor(code: ClinicErrorCode, status: number | null = null) {
    super(`clinic: ${code}`)
    this.code = code
    this.status = status
  }
}

export function clinicErrorFor(status: number, body: unknown): ClinicError {
  const named = lookUp(CLINIC_SERVER_CODES, textOf(fieldsOf(body).code))
  // The named code comes first, then the status table, then the range: 502 gives OFFLINE, 418
  // gives UNKNOWN.
  return madeFrom(
    new HttpError('The clinic service refused', { status, data: body }),
    new ClinicError(named ?? BY_STATUS[status] ?? (status >= 500 ? 'OFFLINE' : 'UNKNOWN'), status),
  )
}

/**
 * Can be applied twice without harm, as a ClinicError comes back unchanged. Any unknown failure, a
 * programming error included, reads as OFFLINE.
 */
export function toClinicError(failure: unknown): ClinicError {
  if (failure instanceof ClinicError) return failure
  const isRefused = failure instanceof ClinicSessionError && failure.reason !== 'offline'
  return madeFrom(failure, new ClinicError(isRefused ? 'SESSION_UNAVAILABLE' : 'OFFLINE'))
}
