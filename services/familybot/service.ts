/*
 * Serves the families' assistant: their consent, their language and the times of their daily
 * messages. Each route gets the uid through a check of the persona, and a missing row is read as a
 * full set of defaults, so nothing has to be created beforehand. Writes replace whole rows, which
 * is why each one starts from the record as it stands. The practitioners' consent routes and table
 * are joined in here, but keep their own rows.
 */
import { SAME_ORIGIN_BASES } from '../ground/config.ts'
import { flag, language, Malformed, oneOf, optional, text, timeZone } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import {
  createPractitionerConsent,
  practitionerConsentSchema,
  setPractitionerConsent,
} from './practitioner-consent.ts'
import { seedCompanions } from './seed/companions.ts'

const DEFAULT_TIMES = { morning: '08:30', evening: '20:30' }

/**
 * Hours run from 00 to 23 and need both digits: 07:05 passes, 7:05 and 24:00 do not.
 */
const timeOfDay = text(/^([01]\d|2[0-3]):[0-5]\d$/, 'must be a time such as 08:30')

const schema = `
  CREATE TABLE assistantProfiles (uid TEXT PRIMARY KEY, consent TEXT, locale TEXT) STRICT;
  CREATE TABLE companions (
    uid TEXT PRIMARY KEY, enabled INTEGER, morning TEXT, evening TEXT, timezone TEXT
  ) STRICT;
`

interface Profile {
  uid: string
  consent: string | null
  locale: string | null
}

interface Companion {
  uid: string
  /**
   * Stored as 1 or 0, and turned into a boolean only when the companion is described.
   */
  enabled: number
  morning: string
  evening: string
  timezone: string
}

const ACCEPTED = 'ACCEPTED'

/**
 * Somebody without a profile, or with one whose consent is null or revoked, has not accepted.
 */
export function hasAcceptedAssistant({ db }: Ground, uid: string): boolean {
  const profile = db.get<Profile>('SELECT * FROM assistantProfiles WHERE uid = ?', uid)
  return profile?.consent === ACCEPTED
}

/** What the assistant of the families knows and may do of each of them. */
export function createFamilybot(ground: Ground) {
  const { db } = ground

  // Looks at the persona of the session, so a person who holds both personas is still refused here
  // while acting as a practitioner.
  const familyOf = ({ uid, apc }: Caller): string => {
    if (apc !== 'family') {
      throw new Refusal(403, 'This assistant serves families', { code: 'family_only' })
    }
    return uid
  }

  const profileOf = (uid: string): Profile =>
    db.get<Profile>('SELECT * FROM assistantProfiles WHERE uid = ?', uid) ?? {
      uid,
      consent: null,
      locale: null,
    }

  // Until something is saved, the companion counts as enabled at the default times, in Tehran's
  // time zone.
  const companionOf = (uid: string): Companion =>
    db.get<Companion>('SELECT * FROM companions WHERE uid = ?', uid) ?? {
      uid,
      enabled: 1,
      ...DEFAULT_TIMES,
      timezone: 'Asia/Tehran',
    }

  const consentOf = (uid: string) => ({ status: profileOf(uid).consent ?? 'PENDING' })
  // A null locale becomes undefined, which JSON leaves out of the answer.
  const preferencesOf = (uid: string) => ({ locale: profileOf(uid).locale ?? undefined })
  const describedCompanion = (uid: string) => {
    const { enabled, morning, evening, timezone } = companionOf(uid)
    return {
      available: true,
      enabled: enabled === 1,
      morning,
      evening,
      defaults: DEFAULT_TIMES,
      timezone,
    }
  }

  return {
    base: SAME_ORIGIN_BASES.familybot,
    schema: schema + practitionerConsentSchema,
    seed: seedCompanions,
    routes: [
      ...createPractitionerConsent(ground),

      route('GET', '/me/consent', { bearer: true }, ({ caller }) => consentOf(familyOf(caller))),

      route(
        'PUT',
        '/me/consent',
        { bearer: true, body: { action: oneOf('accept', 'revoke'), locale: optional(language) } },
        ({ caller, body: { action, locale } }) => {
          const uid = familyOf(caller)
          // A language may come along with an acceptance only; "revoke" with a locale is refused
          // before anything is written.
          if (locale && action !== 'accept') throw new Malformed('locale', 'belongs to "accept"')
          const before = profileOf(uid)
          const consent = action === 'accept' ? ACCEPTED : 'REVOKED'
          // Put replaces the row, so the old locale has to be carried over. Revoking after
          // accepting with a locale therefore keeps that locale.
          db.put('assistantProfiles', { ...before, consent, locale: locale ?? before.locale })
          return consentOf(uid)
        },
      ),

      route('GET', '/me/preferences', { bearer: true }, ({ caller }) =>
        preferencesOf(familyOf(caller)),
      ),

      route(
        'PUT',
        '/me/preferences',
        { bearer: true, body: { locale: language } },
        ({ caller, body }) => {
          const uid = familyOf(caller)
          // Spreading the profile first preserves the consent. If the language is chosen before
          // any consent, the new row holds a null consent, which still reads as PENDING.
          db.put('assistantProfiles', { ...profileOf(uid), ...body })
          return preferencesOf(uid)
        },
      ),

      route('GET', '/me/companion', { bearer: true }, ({ caller }) =>
        describedCompanion(familyOf(caller)),
      ),

      route(
        'PUT',
        '/me/companion',
        {
          bearer: true,
          body: {
            enabled: optional(flag),
            morning: optional(timeOfDay),
            evening: optional(timeOfDay),
            timezone: timeZone,
          },
        },
        ({ caller, body }) => {
          const uid = familyOf(caller)
          const { enabled, morning, evening, timezone } = body
          const before = companionOf(uid)
          // Only undefined falls back for enabled, so false is kept and stored as 0. The time zone
          // is required in the body and always replaces the old one; a body with nothing else
          // leaves the times and the switch as they were, or writes the defaults down if there was
          // no row.
          db.put('companions', {
            uid,
            enabled: enabled === undefined ? before.enabled : Number(enabled),
            morning: morning ?? before.morning,
            evening: evening ?? before.evening,
            timezone,
          })
          return describedCompanion(uid)
        },
      ),
    ],
    // The driver names people by phone number, so both parts look up the uid first and then use
    // the same functions as the routes, without the check of the persona.
    driver: ({ person }) => ({
      companionOf: (phone: string) => describedCompanion(person(phone).uid),
      setPractitionerConsent: (phone: string, isAccepted: boolean) =>
        setPractitionerConsent(ground, person(phone).uid, isAccepted),
    }),
  } satisfies Service
}
