/*
 * Records whether a practitioner has agreed to the assistant, and serves that answer over HTTP.
 * Both routes first turn the caller into a uid, which refuses anyone acting as another persona,
 * and then read or replace the one row kept for that uid. The setter is exported as well, so
 * consent can be changed without a request.
 */
import { Malformed, oneOf, optional } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, type Route, route } from '../ground/router.ts'

const VERSION = 'practitioner-ai-v1'

export const practitionerConsentSchema = `
  CREATE TABLE practitionerConsents (uid TEXT PRIMARY KEY, status TEXT, consentVersion TEXT) STRICT;
`

interface Consent {
  status: 'PENDING' | 'ACCEPTED' | 'WITHDRAWN'
  consentVersion: string | null
}

/**
 * Without a row the status reads as PENDING; the setter below stores only the other two.
 */
const consentOf = ({ db }: Ground, uid: string): Consent =>
  db.get<Consent>('SELECT status, consentVersion FROM practitionerConsents WHERE uid = ?', uid) ?? {
    status: 'PENDING',
    consentVersion: null,
  }

export const hasPractitionerAccepted = (ground: Ground, uid: string) =>
  consentOf(ground, uid).status === 'ACCEPTED'

/**
 * The whole row is replaced, so a withdrawal also clears the version accepted before.
 */
export function setPractitionerConsent({ db }: Ground, uid: string, isAccepted: boolean): void {
  db.put('practitionerConsents', {
    uid,
    status: isAccepted ? 'ACCEPTED' : 'WITHDRAWN',
    consentVersion: isAccepted ? VERSION : null,
  })
}

/** Apart from a family's consent, also where one person is both. */
export function createPractitionerConsent(ground: Ground): Route[] {
  const path = '/practitioner/me/consent'

  function practitionerOf({ uid, apc }: Caller): string {
    if (apc !== 'practitioner') {
      throw new Refusal(403, 'This assistant serves practitioners', { code: 'practitioner_only' })
    }
    return uid
  }

  return [
    route('GET', path, { bearer: true }, ({ caller }) => consentOf(ground, practitionerOf(caller))),

    route(
      'PUT',
      path,
      {
        bearer: true,
        body: { action: oneOf('accept', 'withdraw'), consent_version: optional(oneOf(VERSION)) },
      },
      ({ caller, body }) => {
        const uid = practitionerOf(caller)
        const isAccepted = body.action === 'accept'
        // Both sides must agree: "accept" with a version gives true and true and passes, while
        // "withdraw" with one, or "accept" without, differs and is refused.
        if (isAccepted !== (body.consent_version !== undefined)) {
          throw new Malformed('consent_version', 'belongs to "accept", and only there')
        }
        setPractitionerConsent(ground, uid, isAccepted)
        return consentOf(ground, uid)
      },
    ),
  ]
}
