import { deviceStorage, readStoredRecord } from '../page/storage.ts'
import { type LegalVersions, legalVersionsOf, sameLegalVersions } from './legal-versions.ts'

// ---- Accepted on this page, and sent along with the sign-in ----

let pending: LegalVersions | null = null
let registrationTerms = false

const copyOf = (versions: LegalVersions | null): LegalVersions | null =>
  versions && { termsVersion: versions.termsVersion, privacyVersion: versions.privacyVersion }

export function setPendingLegal(versions: LegalVersions | null): void {
  pending = copyOf(versions)
}

export function getPendingLegal(): LegalVersions | null {
  return copyOf(pending)
}

/** The accepted versions as a request carries them. */
export function pendingLegalBody(): Partial<LegalVersions> {
  return { ...pending }
}

/** A registration that was started on this page goes on only once its terms were accepted. */
export function setRegistrationTermsAccepted(accepted: boolean): void {
  registrationTerms = accepted
}

export function registrationTermsAccepted(): boolean {
  return registrationTerms
}

// ---- Accepted on this device ----

/** The consent stays when somebody signs out: it was given before anybody signed in. */
const CONSENT_KEY = 'quorel.legal.deviceConsent'

/** Raise it when the beta notice says something new: everybody is then asked again. */
const BETA_NOTICE = '1'

export function recordDeviceConsent(current: LegalVersions | null): void {
  const consent = { beta: BETA_NOTICE, versions: copyOf(current) }
  deviceStorage.write(CONSENT_KEY, JSON.stringify(consent))
}

/** Records newer versions that were accepted; a device that never gave its consent still has to. */
export function refreshDeviceConsent(current: LegalVersions): void {
  if (hasDeviceConsent(null)) recordDeviceConsent(current)
}

/** With no versions published, the beta notice alone counts. */
export function hasDeviceConsent(current: LegalVersions | null): boolean {
  const stored = readStoredRecord(deviceStorage, CONSENT_KEY)
  if (stored?.beta !== BETA_NOTICE) return false
  return current === null || sameLegalVersions(legalVersionsOf(stored.versions), current)
}
