import type { PrivacyPrefs } from '#core/account/privacy.ts'

/** What a row says of the switches behind it. */
export const SUMMARY_KEYS = {
  on: 'v1.onWord',
  some: 'v1.someOff',
  off: 'v1.offWord',
  unknown: 'v1.notifUnknown',
} as const

export type Summary = keyof typeof SUMMARY_KEYS

/** A switch that the service does not name is on. */
export function summaryOf(switches: readonly (boolean | undefined)[]): Summary {
  const off = switches.filter((isOn) => isOn === false).length
  if (off === 0) return 'on'
  return off === switches.length ? 'off' : 'some'
}

export function privacySummary(prefs: PrivacyPrefs | undefined): Summary {
  return prefs ? summaryOf([prefs.lastSeenVisible, prefs.seenVisible]) : 'unknown'
}
