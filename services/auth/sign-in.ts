import type { Account, PersonaCode } from '../ground/accounts.ts'
import {
  countryCode,
  day,
  language,
  legalVersions,
  Malformed,
  oneOf,
  optional,
  personaCode,
  phoneNumber,
  record,
  sixDigits,
  text,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { createCodes, RESEND_COOLDOWN_SECONDS } from './codes.ts'
import { checkTermsAccepted } from './legal.ts'
import { beginPractice, checkLicence, checkPersonaOffered } from './practice.ts'

const MIN_ACCOUNT_AGE_YEARS = 18
const REGISTRATION_SECONDS = 15 * 60

export const registrationsSchema = `
  CREATE TABLE registrations (token TEXT PRIMARY KEY, phone TEXT, expiresAt INTEGER) STRICT;
`

/** Everybody who has an account is at least this old on the day they say so. */
export function checkAge({ clock }: Ground, dateOfBirth: string): void {
  const oldEnough = new Date(`${dateOfBirth}T00:00Z`)
  oldEnough.setUTCFullYear(oldEnough.getUTCFullYear() + MIN_ACCOUNT_AGE_YEARS)
  if (oldEnough.getTime() > clock.now()) {
    const extra = { code: 'AGE_BELOW_MINIMUM', minAgeYears: MIN_ACCOUNT_AGE_YEARS }
    throw new Refusal(400, 'Too young for an account', extra)
  }
}

/** Sign-in by a one-time code, registration, and the tokens of a session. */
export function createSignIn(ground: Ground): Route[] {
  const { db, clock, random, accounts, tokens } = ground
  const codes = createCodes(db, clock, random, 'signIn', 429)

  function beginRegistration(phone: string) {
    const token = random.id(40)
    db.put('registrations', { token, phone, expiresAt: clock.now() + REGISTRATION_SECONDS * 1000 })
    return {
      status: 'persona_required',
      registrationToken: token,
      expiresInSeconds: REGISTRATION_SECONDS,
      minAccountAgeYears: MIN_ACCOUNT_AGE_YEARS,
      practitionerLicenseRequired: ground.settings.licenceRequired,
    }
  }

  function openSession(account: Account, wanted: PersonaCode | undefined) {
    const personas = accounts.personasOf(account.uid)
    const apc = wanted && personas.includes(wanted) ? wanted : (personas[0] ?? 'family')
    return {
      ...tokens.issue(account, apc),
      personas,
      /** The account has only just come into being: its owner has not named themselves yet. */
      registered: account.firstName === '',
    }
  }

  return [
    route('POST', '/auth/app/otp/request', { body: { phone: phoneNumber } }, ({ body }) => ({
      devCode: codes.send(body.phone),
      resendCooldownSeconds: RESEND_COOLDOWN_SECONDS,
      countryHint: body.phone.startsWith('+98') ? 'IR' : undefined,
    })),

    route(
      'POST',
      '/auth/app/otp/verify',
      {
        body: {
          phone: phoneNumber,
          code: sixDigits,
          apc: optional(personaCode),
          ...legalVersions,
        },
      },
      ({ body: { phone, code, apc, termsVersion, privacyVersion } }) => {
        codes.check(phone, code)
        const account = accounts.byPhone(phone)
        if (!account) return beginRegistration(phone)
        if (termsVersion && privacyVersion) {
          accounts.change(account.uid, { termsVersion, privacyVersion })
        }
        return openSession(account, apc)
      },
    ),

    route(
      'POST',
      '/auth/app/register',
      {
        body: {
          phone: phoneNumber,
          registrationToken: text(),
          persona: personaCode,
          profile: record({
            firstName: text(),
            lastName: text(),
            country: countryCode,
            dateOfBirth: day,
            preferredLanguage: language,
            profession: optional(text()),
            licenseNumber: optional(text()),
          }),
          ...legalVersions,
        },
      },
      ({ body }) => {
        const { phone, registrationToken, persona, termsVersion, privacyVersion } = body
        const { firstName, lastName, country, dateOfBirth, profession, licenseNumber } =
          body.profile
        if (persona === 'family' && (profession || licenseNumber)) {
          throw new Malformed('profile.profession', 'belongs to practitioners')
        }
        const pending = db.get<{ phone: string; expiresAt: number }>(
          'SELECT * FROM registrations WHERE token = ?',
          registrationToken,
        )
        if (pending?.phone !== phone || pending.expiresAt <= clock.now()) {
          throw new Refusal(401, 'The registration has expired')
        }
        checkPersonaOffered(ground, persona)
        checkTermsAccepted(ground, body)
        checkAge(ground, dateOfBirth)
        const practitioner = persona === 'practitioner'
        if (practitioner && ground.settings.licenceRequired) {
          checkLicence(profession, licenseNumber)
        }

        const names = { firstName, lastName, country, dateOfBirth }
        const accepted = { termsVersion, privacyVersion }
        const account = accounts.create({ phone, personas: [persona], ...names, ...accepted })
        if (practitioner) beginPractice(ground, account.uid, profession, licenseNumber)
        db.run('DELETE FROM registrations WHERE phone = ?', phone)
        return tokens.issue(account, persona)
      },
    ),

    route('POST', '/auth/token/refresh', { body: { refresh_token: text() } }, ({ body }) =>
      tokens.exchange(body.refresh_token),
    ),

    // Signing out twice is no mistake: the client may not have heard the first answer.
    route('POST', '/auth/logout', { body: { refresh_token: text() } }, ({ body }) =>
      tokens.revoke(body.refresh_token),
    ),

    route(
      'POST',
      '/auth/context/switch',
      { bearer: true, body: { apc: oneOf('family', 'practitioner', 'specialist') } },
      ({ caller, body }) => {
        const account = accounts.find(caller.uid)
        const personas = accounts.personasOf(caller.uid)
        if (account && body.apc === 'specialist') {
          if (personas.includes('practitioner')) return tokens.issue(account, body.apc)
          throw new Refusal(403, 'Only practitioners work at clinics', { code: 'PERSONA_NOT_HELD' })
        }
        const apc = personas.find((held) => held === body.apc)
        if (!account || !apc) {
          const extra = { code: 'PERSONA_NOT_AVAILABLE' }
          throw new Refusal(409, 'This account does not hold the persona', extra)
        }
        return tokens.issue(account, apc)
      },
    ),
  ]
}
