import { addTexts } from '#core/language/language.ts'
import type { PractitionerLicenseCode } from '#core/persona/persona-errors.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import en from '#i18n/auth/licence.en.ts'
import fa from '#i18n/auth/licence.fa.ts'
import { normalizeDigits } from '#lib/digits.ts'

addTexts('auth', { en, fa })

/** The professions whose practitioners have a number in a public register. */
export const LICENSE_PROFESSIONS = [
  'speech_therapist',
  'occupational_therapist',
  'physiotherapist',
  'psychologist',
] as const

export type LicenseProfession = (typeof LICENSE_PROFESSIONS)[number]

export const LICENSE_NUMBER_MAX_DIGITS = 8
/** Room for whoever types the prefix too, and then sees that something is wrong. */
const TYPED_DIGITS_MAX = 16

export function isLicenseProfession(key: unknown): key is LicenseProfession {
  return (LICENSE_PROFESSIONS as readonly unknown[]).includes(key)
}

/**
 * The `auth` text that names the number, after who registers the profession: "your number" alone could be that
 * of a phone.
 */
export function licenseNumberKey(profession: unknown) {
  if (!isLicenseProfession(profession)) return 'license.numberAny'
  return profession === 'psychologist' ? 'license.numberPcoiran' : 'license.numberIrimc'
}

/** What the field keeps of what was typed. */
export function normaliseLicenseNumber(text: string): string {
  return normalizeDigits(text).replace(/\D/g, '').slice(0, TYPED_DIGITS_MAX)
}

export function isValidLicenseNumber(number: string): boolean {
  return /^[0-9]{2,8}$/.test(number)
}

type Verification = NonNullable<IdentityMe['practitionerVerification']>

export interface PractitionerVerification {
  required: boolean
  status: NonNullable<Verification['status']>
  /** What has verified the practitioner: their number, or a clinic. */
  source: 'license' | 'clinic' | null
  licenseNumber: string | null
  rejectionReason: string | null
}

type Account = Pick<IdentityMe, 'practitionerVerification' | 'practitionerLicenseRequired'>

const STATUSES: readonly unknown[] = ['not_submitted', 'pending', 'verified', 'rejected']

const filled = (value: unknown) => (typeof value === 'string' && value.trim()) || null

/** Null when the account says nothing that can be understood. */
export function readPractitionerVerification(
  account: Account | undefined,
): PractitionerVerification | null {
  const told = account?.practitionerVerification
  if (!told?.status || !STATUSES.includes(told.status)) return null
  return {
    required: told.required === true,
    status: told.status,
    source: told.source === 'license' || told.source === 'clinic' ? told.source : null,
    licenseNumber: filled(told.licenseNumber),
    rejectionReason: filled(told.rejectionReason),
  }
}

/** How a verification that is still needed stands; null when nothing is outstanding. */
export function pendingVerificationStatus(account: Account | undefined) {
  const verification = readPractitionerVerification(account)
  if (!verification?.required || verification.status === 'verified') return null
  return verification.status
}

export function isLicenseVerified(verification: PractitionerVerification | null): boolean {
  return verification?.status === 'verified' && verification.source === 'license'
}

export function isLicenseRequired(account: Account | undefined): boolean {
  return (
    readPractitionerVerification(account)?.required === true ||
    account?.practitionerLicenseRequired === true
  )
}

/** The `auth` text of a refusal. */
export function licenseErrorKey(code: PractitionerLicenseCode) {
  switch (code) {
    case 'PRACTITIONER_LICENSE_REQUIRED':
      return 'license.error.required'
    case 'PRACTITIONER_LICENSE_INVALID':
      return 'license.error.invalid'
    case 'PRACTITIONER_PROFESSION_NOT_ELIGIBLE':
      return 'license.error.notEligible'
    default:
      return 'license.error.locked'
  }
}
