/*
 * Turns refusals of the auth service into errors that a screen can tell apart: no such persona,
 * too young, or a license problem. Each reader takes any failure and answers null or false when it
 * is not of its kind, so a caller can try one after another and keep the original failure if none
 * fits.
 */
import { authErrorNames, QuorelAuthError, serverMessageOf } from '../session/auth-errors.ts'
import type { Persona } from './model.ts'
import { minAgeOf, setPendingRegistrationMinAge } from './pending-registration.ts'

export class RegistrationExpiredError extends Error {
  override name = 'RegistrationExpiredError'
  constructor() {
    super('The registration has expired; sign in again')
  }
}

export class PersonaNotAvailableError extends Error {
  override name = 'PersonaNotAvailableError'
  readonly persona: Persona

  constructor(persona: Persona) {
    super(`Auth cannot ${persona === 'guardian' ? 'open' : 'add'} the ${persona} persona here`)
    this.persona = persona
  }
}

export class AgeBelowMinimumError extends Error {
  override name = 'AgeBelowMinimumError'
  /**
   * Null when the refusal gave no positive whole number.
   */
  readonly minAgeYears: number | null

  constructor(minAgeYears: number | null) {
    super('Below the minimum account age')
    this.minAgeYears = minAgeYears
  }
}

const PRACTITIONER_LICENSE_CODES = [
  'PRACTITIONER_LICENSE_REQUIRED',
  'PRACTITIONER_LICENSE_INVALID',
  'PRACTITIONER_PROFESSION_NOT_ELIGIBLE',
  'PRACTITIONER_PROFESSION_LOCKED',
  'PRACTITIONER_LICENSE_NOT_REQUIRED',
  'PRACTITIONER_LICENSE_ALREADY_VERIFIED',
] as const
export type PractitionerLicenseCode = (typeof PRACTITIONER_LICENSE_CODES)[number]

export class PractitionerLicenseError extends Error {
  override name = 'PractitionerLicenseError'
  readonly code: PractitionerLicenseCode

  constructor(code: PractitionerLicenseCode) {
    super(code)
    this.code = code
  }
}

export function isPersonaNotAvailable(error: unknown): boolean {
  if (authErrorNames(error, 'PERSONA_NOT_AVAILABLE')) return true
  // A 404 without the code counts too, but not with an opaque body, such as a plain "Not found"
  // page.
  return error instanceof QuorelAuthError && !error.opaqueBody && error.status === 404
}

/** Reads a refusal for age, and keeps its minimum for the registration under way, whose form checks it. */
export function ageBelowMinimumOf(error: unknown): AgeBelowMinimumError | null {
  if (!authErrorNames(error, 'AGE_BELOW_MINIMUM', 400)) return null
  const body = (error as QuorelAuthError).body as {
    minAgeYears?: unknown
    details?: { minAgeYears?: unknown } | null
  }
  // The field at the top wins over the one in `details`. A text such as "16" gives null and is not
  // converted.
  const minAgeYears = minAgeOf(body.minAgeYears ?? body.details?.minAgeYears)
  // An unknown minimum is not stored, so one learned earlier stays.
  if (minAgeYears !== null) setPendingRegistrationMinAge(minAgeYears)
  return new AgeBelowMinimumError(minAgeYears)
}

/** The service names the reason in `code`, or in front of its message: "CODE: …". */
export function practitionerLicenseErrorOf(error: unknown): PractitionerLicenseError | null {
  // An error that was read before passes through unchanged.
  if (error instanceof PractitionerLicenseError) return error
  if (!authErrorNames(error, 'PRACTITIONER_', 422, 409)) return null
  const body = (error as QuorelAuthError).body as { code?: unknown }
  // The pattern stops at the first character that no code contains: "PRACTITIONER_LICENSE_INVALID:
  // two to eight digits" gives the part before the colon.
  const named =
    typeof body.code === 'string' ? body.code : /^[A-Z][A-Z0-9_]*/.exec(serverMessageOf(body))?.[0]
  // Must match a whole listed code; a new one with the same prefix gives null.
  const code = PRACTITIONER_LICENSE_CODES.find((known) => known === named)
  return code ? new PractitionerLicenseError(code) : null
}
