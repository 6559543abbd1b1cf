/*
 * Keeps what a person's phones and browsers need for push messages: their registrations, the
 * categories switched on or off for each persona, and one set of quiet hours. Routes write these
 * tables, and `preferencesOf` turns the stored rows into the answer for both reading and changing
 * preferences. Sending goes another way: `sendPush` puts a row in the queue for each registration,
 * and `takePushes` empties that queue, both reached here through the driver. Nothing in the
 * sending path consults categories or quiet hours.
 */
import { createECDH, createHash } from 'node:crypto'
import { BASES } from '../ground/config.ts'
import {
  flag,
  language,
  Malformed,
  nullable,
  oneOf,
  optional,
  personaCode,
  record,
  text,
  timeZone,
  wholeNumber,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { type Push, sendPush, takePushes } from './push.ts'
import { seedPreferences } from './seed/preferences.ts'

const DEPLOYMENT = 'ir'
const MINUTES_OF_A_DAY = 1440

/**
 * The list does three jobs: it names the keys that a change may contain, decides what
 * `preferencesOf` reports, and fixes the order of that report.
 */
const CATEGORIES = [
  'chat',
  'rooms',
  'general_reminders',
  'care_tasks',
  'care_task_updates',
  'clinic',
]

/**
 * A category without an entry here belongs to both personas.
 */
const ONLY_FOR: Record<string, string> = {
  care_tasks: 'family',
  care_task_updates: 'practitioner',
  clinic: 'practitioner',
}

/**
 * Without an entry the persona is compared with itself, so 'chat' is offered to everyone. For
 * 'clinic' and 'family' the comparison is 'practitioner' === 'family', which is false.
 */
const isOffered = (category: string, apc: string) => (ONLY_FOR[category] ?? apc) === apc

/**
 * Choices are kept per person and persona, but quiet hours per person alone. `pushes.subscription`
 * holds an id from `pushSubscriptions`, and the integer key of `pushes`, which SQLite assigns,
 * gives the order in which messages are handed out. STRICT tables know no booleans, so flags are
 * stored as 1 and 0.
 */
const schema = `
  CREATE TABLE pushSubscriptions (id TEXT PRIMARY KEY, uid TEXT, apc TEXT) STRICT;
  CREATE TABLE pushes (id INTEGER PRIMARY KEY, subscription TEXT, push TEXT) STRICT;
  CREATE TABLE categories (
    uid TEXT, apc TEXT, category TEXT, isOn INTEGER, PRIMARY KEY (uid, apc, category)
  ) STRICT;
  CREATE TABLE quietHours (
    uid TEXT PRIMARY KEY, enabled INTEGER, startMin INTEGER, endMin INTEGER, timezone TEXT
  ) STRICT;
`

/** No push ever leaves this machine, but a browser subscribes only with a real key. */
function publicKey(): string {
  const pair = createECDH('prime256v1')
  // A SHA-256 digest has 32 bytes, the length of a private key on this curve. As the text is
  // fixed, every call gives the same public key, and a browser's subscription still fits after a
  // restart.
  pair.setPrivateKey(createHash('sha256').update('quorel on this machine').digest())
  return pair.getPublicKey('base64url')
}

/**
 * All three are optional because the fields are checked one by one; which of them belong together
 * is decided in `subscriptionId`.
 */
const address = {
  kind: optional(oneOf('fcm', 'pushe')),
  token: optional(text()),
  endpoint: optional(text(/^https:\/\/\S+$/, 'must be an https address')),
}

/** A phone is known by provider and token, a browser by its endpoint. */
function subscriptionId(given: { kind?: string; token?: string; endpoint?: string }): string {
  const { kind, token, endpoint } = given
  if (endpoint && !kind && !token) return endpoint
  // The blank keeps provider and token apart, as in 'fcm abc'. Such an id cannot equal an
  // endpoint, which starts with https.
  if (kind && token && !endpoint) return `${kind} ${token}`
  throw new Malformed('endpoint', 'or else kind and token must be given, and never both')
}

export function createNotifications({ db }: Ground) {
  function preferencesOf(uid: string, apc: string) {
    const chosen = db.all<{ category: string; isOn: number }>(
      'SELECT category, isOn FROM categories WHERE uid = ? AND apc = ?',
      uid,
      apc,
    )
    // Starting from the offered list, not from the rows, makes a category appear before anybody
    // has chosen it.
    const offered = CATEGORIES.filter((id) => isOffered(id, apc))
    const hours = db.get<{ enabled: number; startMin: number; endMin: number; timezone: string }>(
      'SELECT enabled, startMin, endMin, timezone FROM quietHours WHERE uid = ?',
      uid,
    )
    return {
      categories: Object.fromEntries(
        offered.map((id) => [id, chosen.find(({ category }) => category === id)?.isOn !== 0]),
      ),
      quietHours: hours && { ...hours, enabled: hours.enabled === 1 },
    }
  }

  return {
    base: BASES.notificationBaseUrl,
    schema,
    seed: seedPreferences,
    routes: [
      route('GET', '/v1/config', {}, () => ({ vapidPublicKey: publicKey() })),

      route(
        'PUT',
        '/v1/subscriptions',
        {
          bearer: true,
          body: {
            ...address,
            keys: optional(record({ p256dh: text(), auth: text() })),
            app: oneOf('family'),
            platform: oneOf('android', 'web'),
            channel: oneOf('direct', 'web'),
            deployment: text(),
            appVersion: optional(
              text(/^[!-~]{1,40}$/, 'must be 1 to 40 characters without blanks'),
            ),
            locale: language,
            timezone: timeZone,
          },
        },
        ({ caller, body }) => {
          const id = subscriptionId(body)
          const web = body.platform === 'web'
          // A browser must send an endpoint, its keys and the channel 'web' together. A phone with
          // kind, token and channel 'direct' passes because all the comparisons are false on both
          // sides.
          if (web !== Boolean(body.endpoint && body.keys) || web !== (body.channel === 'web')) {
            throw new Malformed('platform', 'does not fit the other fields')
          }
          if (body.deployment !== DEPLOYMENT) {
            throw new Refusal(400, 'This is another stack', { error: 'wrong_deployment' })
          }
          // The id is the primary key, so a device belongs to one person and one persona at a
          // time.
          db.put('pushSubscriptions', { id, uid: caller.uid, apc: caller.apc })
        },
      ),

      route('DELETE', '/v1/subscriptions', { bearer: true, body: address }, ({ caller, body }) => {
        const id = subscriptionId(body)
        // The uid in the condition keeps callers from removing a registration that is not theirs;
        // a miss changes nothing and raises no error.
        db.run('DELETE FROM pushSubscriptions WHERE id = ? AND uid = ?', id, caller.uid)
      }),

      route(
        'GET',
        '/v1/preferences',
        { bearer: true, query: { persona: optional(personaCode) } },
        ({ caller, query }) => preferencesOf(caller.uid, query.persona ?? caller.apc),
      ),

      route(
        'PUT',
        '/v1/preferences',
        {
          bearer: true,
          query: { persona: optional(personaCode) },
          body: {
            categories: optional(
              record(Object.fromEntries(CATEGORIES.map((id) => [id, optional(flag)]))),
            ),
            quietHours: optional(
              record({
                enabled: flag,
                startMin: wholeNumber(0, MINUTES_OF_A_DAY),
                endMin: wholeNumber(0, MINUTES_OF_A_DAY),
                timezone: nullable(timeZone),
              }),
            ),
          },
        },
        ({ caller: { uid, ...caller }, query, body: { categories, quietHours } }) => {
          const apc = query.persona ?? caller.apc
          // Both sides are true when neither is given and false when both are, so equality means a
          // refusal. An empty `categories` object counts as given.
          if (!categories === !quietHours) {
            throw new Malformed('categories', 'or quietHours must be given, and not both')
          }
          if (Boolean(categories) !== Boolean(query.persona)) {
            throw new Malformed('persona', 'belongs to categories, and quiet hours have none')
          }
          const chosen = Object.entries(categories ?? {}).filter(([, on]) => on !== undefined)
          // The whole request is checked before the first write. A family sending 'chat' and
          // 'clinic' is refused with `categories.clinic`, and 'chat' stays as it was.
          const foreign = chosen.find(([category]) => !isOffered(category, apc))
          if (foreign) throw new Malformed(`categories.${foreign[0]}`, 'is for the other persona')
          for (const [category, on] of chosen) {
            db.put('categories', { uid, apc, category, isOn: on ? 1 : 0 })
          }
          if (quietHours) {
            // The start may lie after the end, as in the seeded 1320 to 390, which runs from 22:00
            // over midnight to 06:30.
            const { enabled, ...hours } = quietHours
            db.put('quietHours', { uid, enabled: enabled ? 1 : 0, ...hours })
          }
          return preferencesOf(uid, apc)
        },
      ),
    ],
    // `quietHoursOf` passes 'family' only to satisfy the signature, since quiet hours do not
    // depend on the persona.
    driver: ({ person }) => ({
      quietHoursOf: (phone: string) => preferencesOf(person(phone).uid, 'family').quietHours,

      /** The registrations of a person's phones and browsers for push messages. */
      pushSubscriptions: (phone: string) =>
        db
          .all<{ id: string }>('SELECT id FROM pushSubscriptions WHERE uid = ?', person(phone).uid)
          .map(({ id }) => id),

      /** Sends a push as any service would. */
      sendPush: (phone: string, push: Push) => sendPush({ db }, person(phone).uid, push),

      /** What was sent to one of `pushSubscriptions` since it was last asked for. */
      takePushes: (subscription: string) => takePushes({ db }, subscription),
    }),
  } satisfies Service
}
