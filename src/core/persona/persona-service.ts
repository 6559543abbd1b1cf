import { madeFrom } from '../http/failure.ts'
import { pendingLegalBody } from '../legal/consent.ts'
import { isTermsNotAccepted, TermsNotAcceptedError } from '../legal/legal-client.ts'
import type { PractitionerLicense, SignInAnswer } from '../session/auth-client.ts'
import { isUnauthorized } from '../session/auth-errors.ts'
import { refreshRecord } from '../session/claims.ts'
import { authApi, currentAccessToken, session } from '../session/page-session.ts'
import { tokenAfterRefusal } from '../session/refused-token.ts'
import { samePersonCheck } from '../session/same-person.ts'
import { rememberLastApc } from './last-persona.ts'
import { apcForPersona, type Persona } from './model.ts'
import { clearPendingRegistration, readPendingRegistration } from './pending-registration.ts'
import {
  ageBelowMinimumOf,
  isPersonaNotAvailable,
  PersonaNotAvailableError,
  practitionerLicenseErrorOf,
  RegistrationExpiredError,
} from './persona-errors.ts'
import { applySignIn } from './sign-in.ts'

interface NewPersona extends Partial<PractitionerLicense> {
  persona: Persona
}

/** Gives the newest token of whoever is signed in now, however late, and fails once they have gone. */
function ownSession(): () => string {
  const isSamePerson = samePersonCheck()
  return () => {
    const token = isSamePerson() && currentAccessToken()
    if (!token) throw new Error('No session to act on')
    return token
  }
}

/** What the service has against a persona, in our own errors, and else the failure as it is. */
function refusalOf(failure: unknown, persona: Persona): unknown {
  const refusal =
    (isTermsNotAccepted(failure) && new TermsNotAcceptedError()) ||
    ageBelowMinimumOf(failure) ||
    practitionerLicenseErrorOf(failure) ||
    (isPersonaNotAvailable(failure) && new PersonaNotAvailableError(persona))
  return refusal ? madeFrom(failure, refusal) : failure
}

/** Gives the account a further persona. */
async function add(
  { persona, profession, licenseNumber }: NewPersona,
  ownToken = ownSession(),
): Promise<void> {
  const license = persona === 'practitioner' ? licenseNumber : undefined
  try {
    await authApi.attachPersona(ownToken(), apcForPersona(persona), profession, {}, license)
  } catch (error) {
    throw refusalOf(error, persona)
  }
}

/** Adds what an account still lacks for a persona. */
async function completeRegistration({
  held,
  birthDate,
  ...persona
}: NewPersona & { held: boolean; birthDate?: string }): Promise<void> {
  const ownToken = ownSession()
  if (birthDate) {
    try {
      await authApi.updateMe(ownToken(), { dateOfBirth: birthDate })
    } catch (error) {
      throw refusalOf(error, persona.persona)
    }
  }
  if (!held) await add(persona, ownToken)
}

/** Makes this session, in all tabs, one of the other persona. */
async function switchTo(persona: Persona): Promise<void> {
  const apc = apcForPersona(persona)
  const ownToken = ownSession()
  let token = ownToken()
  // A refresh at the same time would spend the token that is being replaced.
  const ask = () =>
    session.withRefreshLock(async () => {
      token = ownToken()
      const tokens = await authApi.switchContext(token, apc)
      session.applyRefreshedSession(
        tokens.access_token,
        refreshRecord(tokens.refresh_token, tokens.expires_in, Date.now()),
      )
    })
  try {
    await ask().catch(async (error: unknown) => {
      // Outside the lock, which the refresh takes too.
      if (!isUnauthorized(error) || !(await tokenAfterRefusal(session, token))) throw error
      await ask()
    })
  } catch (error) {
    throw refusalOf(error, persona)
  }
  rememberLastApc(apc)
}

/** Opens the account of the pending registration, and signs in. */
async function register({
  persona,
  profession,
  licenseNumber,
  language,
}: NewPersona & { language: string }): Promise<void> {
  const pending = readPendingRegistration()
  if (!pending) throw new RegistrationExpiredError()

  let answer: SignInAnswer
  try {
    answer = await authApi.registerApp(
      {
        phone: pending.phone,
        registrationToken: pending.registrationToken,
        persona: apcForPersona(persona),
        profile: {
          ...pending.profile,
          preferredLanguage: language,
          ...(persona === 'practitioner' && {
            profession: profession || undefined,
            licenseNumber: licenseNumber || undefined,
          }),
        },
      },
      pendingLegalBody(),
    )
  } catch (error) {
    if (isUnauthorized(error)) {
      clearPendingRegistration()
      throw madeFrom(error, new RegistrationExpiredError())
    }
    throw refusalOf(error, persona)
  }
  applySignIn(answer)
  clearPendingRegistration()
  if (answer.apc) rememberLastApc(answer.apc)
}

const personaService = { add, completeRegistration, switchTo, register }

export const getPersonaService = () => personaService
