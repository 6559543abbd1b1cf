import { licenseErrorKey } from '#account/licence/licence.ts'
import { wasRefused } from '#core/http/failure.ts'
import { TermsNotAcceptedError } from '#core/legal/legal-client.ts'
import {
  AgeBelowMinimumError,
  PersonaNotAvailableError,
  practitionerLicenseErrorOf,
  RegistrationExpiredError,
} from '#core/persona/persona-errors.ts'

/** A registration, an account that is completed, or one that gets a further persona. */
export type JoinMode = 'registration' | 'account' | 'add'

type FailureText =
  | ReturnType<typeof licenseErrorKey>
  | 'persona.registrationExpired'
  | 'persona.mayBeReady'
  | 'persona.addNotYet'
  | 'persona.notYet'
  | 'setup2.serverMsg'
  | 'terms.refusedAgain'
  | 'common:write.unsure'

export type JoinFailure =
  | { kind: 'tooYoung'; minAgeYears: number | null }
  /** The terms have to be accepted, and then the same is sent again. */
  | { kind: 'terms' }
  /** Everything else is a text of `auth`, and may change what the screen offers. */
  | { kind: 'said' | 'expired' | 'licence'; text: FailureText }

/** What is said to whoever has left the screen meanwhile. */
export const joinProblem = (failure: JoinFailure): FailureText =>
  'text' in failure ? failure.text : 'setup2.serverMsg'

export function joinFailure(error: unknown, mode: JoinMode): JoinFailure {
  if (error instanceof AgeBelowMinimumError) {
    return { kind: 'tooYoung', minAgeYears: error.minAgeYears }
  }
  if (error instanceof TermsNotAcceptedError) {
    // A signed-in account is asked by the sheet that lies over every page.
    return mode === 'registration' ? { kind: 'terms' } : { kind: 'said', text: 'setup2.serverMsg' }
  }
  const licence = practitionerLicenseErrorOf(error)
  if (licence) return { kind: 'licence', text: licenseErrorKey(licence.code) }
  if (error instanceof RegistrationExpiredError) {
    // A registration that the service does not know may be spent: by an earlier try without an answer,
    // or by this one, which browsers repeat by themselves.
    const isRefused = wasRefused(error)
    return {
      kind: 'expired',
      text: isRefused ? 'persona.mayBeReady' : 'persona.registrationExpired',
    }
  }
  if (error instanceof PersonaNotAvailableError) {
    return { kind: 'said', text: mode === 'add' ? 'persona.addNotYet' : 'persona.notYet' }
  }
  return { kind: 'said', text: wasRefused(error) ? 'setup2.serverMsg' : 'common:write.unsure' }
}
