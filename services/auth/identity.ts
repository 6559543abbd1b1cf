import type { PersonaCode } from '../ground/accounts.ts'
import {
  countryCode,
  day,
  legalVersions,
  Malformed,
  nullable,
  optional,
  personaCode,
  sixDigits,
  text,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { createCodes } from './codes.ts'
import { checkTermsAccepted, needsAcceptance } from './legal.ts'
import {
  beginPractice,
  checkLicence,
  checkPersonaOffered,
  refuseLockedProfession,
  submitLicence,
  verificationOf,
} from './practice.ts'
import { checkAge } from './sign-in.ts'

const GRACE_MS = 14 * 24 * 60 * 60 * 1000

interface Deletion {
  persona: PersonaCode | 'account'
  scheduledFor: number
}

/** The signed-in account: its names, personas, licence and planned deletions. */
export function createIdentity(ground: Ground): Route[] {
  const { db, clock, random, accounts, settings } = ground
  const codes = createCodes(db, clock, random, 'deletion', 401)

  const accountOf = (uid: string) => {
    const account = accounts.find(uid)
    if (!account) throw new Error(`The token's account ${uid} is missing`)
    return account
  }

  const described = ({ persona, scheduledFor }: Deletion) => ({
    persona,
    scheduledFor: new Date(scheduledFor).toISOString(),
  })

  const deletionsOf = (uid: string) =>
    db.all<Deletion>('SELECT persona, scheduledFor FROM deletions WHERE uid = ?', uid)

  /** Deleting the only persona deletes the account. */
  const deletionTarget = (uid: string, persona: PersonaCode) =>
    accounts.personasOf(uid).length > 1 ? persona : 'account'

  return [
    route('GET', '/identity/me', { bearer: true }, ({ caller }) => {
      const account = accountOf(caller.uid)
      const personas = accounts.personasOf(caller.uid)
      const { termsVersion, privacyVersion, ...shown } = account
      return {
        ...shown,
        apc: caller.apc,
        personas,
        legal: { needsAcceptance: needsAcceptance(ground, account), current: settings.legal },
        practitionerVerification: personas.includes('practitioner')
          ? verificationOf(ground, caller.uid)
          : null,
        practitionerLicenseRequired: settings.licenceRequired,
        pendingDeletions: deletionsOf(caller.uid)
          .filter(({ scheduledFor }) => scheduledFor > clock.now())
          .map(described),
      }
    }),

    route(
      'PATCH',
      '/identity/me',
      {
        bearer: true,
        body: {
          displayName: optional(text()),
          firstName: optional(text()),
          lastName: optional(text()),
          country: optional(countryCode),
          dateOfBirth: optional(day),
          profession: optional(text()),
          avatarUrl: optional(nullable(text(/^att:.+$/, 'must be "att:" and an attachment id'))),
        },
      },
      ({ caller, body }) => {
        const changes = Object.fromEntries(
          Object.entries(body).filter(([, value]) => value !== undefined),
        )
        if (Object.keys(changes).length === 0) throw new Malformed('body', 'changes nothing')
        if (body.dateOfBirth) checkAge(ground, body.dateOfBirth)
        const before = accountOf(caller.uid)
        if (body.profession && body.profession !== before.profession) {
          refuseLockedProfession(ground)
        }
        if (!body.displayName && (body.firstName || body.lastName)) {
          const { firstName, lastName } = { ...before, ...changes }
          changes.displayName = `${firstName} ${lastName}`.trim()
        }
        accounts.change(caller.uid, changes)
      },
    ),

    route(
      'POST',
      '/identity/me/personas',
      {
        bearer: true,
        body: {
          persona: personaCode,
          profession: optional(text()),
          licenseNumber: optional(text()),
          ...legalVersions,
        },
      },
      ({ caller, body }) => {
        const { persona, profession, licenseNumber, termsVersion, privacyVersion } = body
        checkPersonaOffered(ground, persona)
        if (termsVersion && privacyVersion) {
          checkTermsAccepted(ground, body)
          accounts.change(caller.uid, { termsVersion, privacyVersion })
        }
        checkTermsAccepted(ground, accountOf(caller.uid))
        if (persona === 'family') return accounts.hold(caller.uid, persona)
        if (settings.licenceRequired) checkLicence(profession, licenseNumber)
        return beginPractice(ground, caller.uid, profession, licenseNumber)
      },
    ),

    route(
      'PUT',
      '/identity/me/practitioner-license',
      { bearer: true, body: { profession: text(), licenseNumber: text() } },
      ({ caller, body }) => {
        if (!accounts.personasOf(caller.uid).includes('practitioner')) {
          throw new Refusal(403, 'Only practitioners have a number', { code: 'PERSONA_NOT_HELD' })
        }
        submitLicence(ground, caller.uid, body.profession, body.licenseNumber)
      },
    ),

    route('POST', '/identity/me/deletion/otp', { bearer: true }, ({ caller }) => ({
      devCode: codes.send(accountOf(caller.uid).phone),
    })),

    route(
      'POST',
      '/identity/me/personas/:persona/deletion',
      { bearer: true, params: { persona: personaCode }, body: { code: sixDigits } },
      ({ caller, params, body }) => {
        codes.check(accountOf(caller.uid).phone, body.code)
        if (!accounts.personasOf(caller.uid).includes(params.persona)) {
          throw new Refusal(403, 'No such persona', { code: 'PERSONA_NOT_HELD' })
        }
        const persona = deletionTarget(caller.uid, params.persona)
        const scheduledFor = clock.now() + GRACE_MS
        db.put('deletions', { uid: caller.uid, persona, scheduledFor })
        return described({ persona, scheduledFor })
      },
    ),

    route(
      'DELETE',
      '/identity/me/personas/:persona/deletion',
      { bearer: true, params: { persona: personaCode } },
      ({ caller, params }) => {
        const planned = deletionsOf(caller.uid).find(
          ({ persona }) => persona === params.persona || persona === 'account',
        )
        if (!planned) {
          throw new Refusal(404, 'Nothing is planned', { code: 'DELETION_NOT_FOUND' })
        }
        if (planned.scheduledFor <= clock.now()) {
          throw new Refusal(409, 'It has been deleted', { code: 'DELETION_FINALISED' })
        }
        db.run('DELETE FROM deletions WHERE uid = ? AND persona = ?', caller.uid, planned.persona)
      },
    ),
  ]
}
