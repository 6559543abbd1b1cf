import { readStoredRecord, tabStorage } from '../page/storage.ts'
import type { RegistrationProfile } from '../session/auth-client.ts'

const PENDING_KEY = 'quorel_pending_registration'
/** The forms as they were last typed, with their `owner`: a phone number, or an account's id. */
export const REGISTRATION_DRAFT_KEY = 'quorel_registration_draft'
export const TYPED_NUMBER_KEY = 'quorel_login_number'

/** A phone number whose code was right, but which has no account yet. Lives as long as the tab. */
export interface PendingRegistration {
  /** As it was sent with the code. */
  phone: string
  registrationToken: string
  /** Milliseconds since 1970. */
  expiresAt: number
  countryHint: string | null
  minAgeYears?: number
  practitionerLicenseRequired?: true
  profile?: RegistrationProfile
}

export function writePendingRegistration(registration: PendingRegistration): void {
  tabStorage.write(PENDING_KEY, JSON.stringify(registration))
}

export function readPendingRegistration(now = Date.now()): PendingRegistration | null {
  const stored = readStoredRecord(tabStorage, PENDING_KEY)
  if (!stored) return null
  const { registrationToken, expiresAt } = stored
  if (
    typeof registrationToken !== 'string' ||
    !(typeof expiresAt === 'number' && expiresAt > now)
  ) {
    clearPendingRegistration()
    return null
  }
  return stored as unknown as PendingRegistration
}

export function clearPendingRegistration(): void {
  tabStorage.remove(PENDING_KEY)
}

/** Forgets what anybody but this account has typed in this tab on the way in. */
export function forgetOthersRegistration(userId: string | null): void {
  clearPendingRegistration()
  tabStorage.remove(TYPED_NUMBER_KEY)
  const draft = readStoredRecord(tabStorage, REGISTRATION_DRAFT_KEY)
  if (draft?.owner !== userId) tabStorage.remove(REGISTRATION_DRAFT_KEY)
}

function change(changes: Partial<PendingRegistration>): void {
  const registration = readPendingRegistration()
  if (registration) writePendingRegistration({ ...registration, ...changes })
}

/** The youngest age for an account, as a service names it; null for anything else. */
export function minAgeOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isInteger(value) && value > 0 ? value : null
}

export function registrationMinAge(): number | null {
  return minAgeOf(readPendingRegistration()?.minAgeYears)
}

export function setPendingRegistrationProfile(profile: RegistrationProfile): void {
  change({ profile })
}

export function setPendingRegistrationMinAge(minAgeYears: number): void {
  change({ minAgeYears })
}
