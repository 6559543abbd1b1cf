import type { LegalVersions } from '#core/legal/legal-versions.ts'
import { sameLegalVersions } from '#core/legal/legal-versions.ts'
import type { LegalRead } from '#core/legal/use-legal-current.ts'
import { deviceStorage } from '#core/page/storage.ts'

const WELCOME_SEEN_KEY = 'quorel.firstRun.welcomeSeen'

export function welcomeSeen(): boolean {
  return deviceStorage.read(WELCOME_SEEN_KEY) === '1'
}

export function markWelcomeSeen(): void {
  deviceStorage.write(WELCOME_SEEN_KEY, '1')
}

export type SignInStage = 'welcome' | 'consent' | 'signIn'

/** Where somebody stands who opens the page, or comes back to it. */
export function stageOf(
  /** The stage in the history entry, so that a reload stays where it was. */
  remembered: unknown,
  isRegistering: boolean,
  hasSeenWelcome: boolean,
): SignInStage {
  if (isRegistering) return 'signIn'
  if (remembered === 'consent' || remembered === 'signIn') return remembered
  return hasSeenWelcome ? 'signIn' : 'welcome'
}

/** What was accepted since the page was opened. */
export interface Acceptance {
  versions: LegalVersions | null
  /** Accepted while there were no versions. */
  whileOff: boolean
}

/** Without a consent to what is published now, no code can be asked for. */
export function isConsentGiven(
  legal: LegalRead,
  accepted: Acceptance,
  hasDeviceConsent: (versions: LegalVersions | null) => boolean,
): boolean {
  if (legal.status === 'off') return accepted.whileOff || hasDeviceConsent(null)
  if (legal.status !== 'on') return false
  return sameLegalVersions(accepted.versions, legal.current) || hasDeviceConsent(legal.current)
}
