/*
 * Shows the signed-in account and changes its details, personas and licence number. Reading
 * gathers the account row together with its personas, legal state, licence verdict and pending
 * deletions. The routes that write run their checks before the change they guard, and the rules on
 * age, terms and practice come from neighbouring modules. Taking on a persona is the longest path:
 * the persona must be offered, the terms accepted and the persona not already held, and a
 * practitioner may need a licence too.
 */
import {
  countryCode,
  day,
  legalVersions,
  Malformed,
  nullable,
  optional,
  personaCode,
  text,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { pendingDeletionsOf } from './deletion.ts'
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

/** The signed-in account: its names, personas, licence and planned deletions. */
export function createIdentity(ground: Ground): Route[] {
  const { accounts, settings } = ground

  // The uid comes from an accepted token, so a missing account is an internal error and not
  // something to tell the client as a refusal.
  const accountOf = (uid: string) => {
    const account = accounts.find(uid)
    if (!account) throw new Error(`The token's account ${uid} is missing`)
    return account
  }

  return [
    route('GET', '/identity/me', { bearer: true }, ({ caller }) => {
      const account = accountOf(caller.uid)
      const personas = accounts.personasOf(caller.uid)
      // Keeps the accepted versions out of the answer; the client gets `needsAcceptance` instead,
      // worked out from the whole `account`.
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
        pendingDeletions: pendingDeletionsOf(ground, caller.uid),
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
        // Drops fields that were not sent but keeps null, so `avatarUrl: null` counts as a change
        // while a missing `avatarUrl` leaves the picture alone.
        const changes = Object.fromEntries(
          Object.entries(body).filter(([, value]) => value !== undefined),
        )
        if (Object.keys(changes).length === 0) throw new Malformed('body', 'changes nothing')
        // This and the profession check run before `accounts.change`, so a refused request changes
        // none of its fields.
        if (body.dateOfBirth) checkAge(ground, body.dateOfBirth)
        const before = accountOf(caller.uid)
        // Sending the present profession again is no change and passes even where professions are
        // locked.
        if (body.profession && body.profession !== before.profession) {
          refuseLockedProfession(ground)
        }
        // Keeps the shown name in step with its parts unless the client sends one itself. The
        // merge fills in the part that was not sent: for "Ann Lee", a new last name "Ray" gives
        // "Ann Ray".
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
        // An acceptance may come along with the request and is stored at once, so that the check
        // on the account below sees it. It stays stored even if a later step refuses the persona.
        // One version without the other is ignored.
        if (termsVersion && privacyVersion) {
          checkTermsAccepted(ground, body)
          accounts.change(caller.uid, { termsVersion, privacyVersion })
        }
        // Reads the account afresh, so it covers both an acceptance made just now and an earlier
        // one.
        checkTermsAccepted(ground, accountOf(caller.uid))
        // Whoever takes back a planned deletion asks for the persona anew.
        const isLeaving = pendingDeletionsOf(ground, caller.uid).some(
          (planned) => planned.persona === persona,
        )
        // A persona already held is a conflict, except while a deletion of that same persona is
        // pending.
        if (accounts.personasOf(caller.uid).includes(persona) && !isLeaving) {
          throw new Refusal(409, 'The account has this persona', { code: 'PERSONA_HELD' })
        }
        // The family persona needs no profession or licence and is complete with this step.
        if (persona === 'family') return accounts.hold(caller.uid, persona)
        // Where no licence is required, the profession and number may be missing and go on to
        // `beginPractice` as they are.
        if (settings.licenceRequired) checkLicence(profession, licenseNumber)
        return beginPractice(ground, caller.uid, profession, licenseNumber)
      },
    ),

    route(
      'PUT',
      '/identity/me/practitioner-license',
      { bearer: true, body: { profession: text(), licenseNumber: text() } },
      ({ caller, body }) => {
        // Only replaces the number of an existing practitioner; the persona itself has to be taken
        // on by the route above.
        if (!accounts.personasOf(caller.uid).includes('practitioner')) {
          throw new Refusal(403, 'Only practitioners have a number', { code: 'PERSONA_NOT_HELD' })
        }
        submitLicence(ground, caller.uid, body.profession, body.licenseNumber)
      },
    ),
  ]
}
