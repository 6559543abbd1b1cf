/**
 * What a build is, before any deployment has its say. Nothing here may import runtime-config.ts:
 * inside the Android shell this file is read before the deployment's configuration has arrived.
 */
export type Language = 'fa' | 'en'

interface ChannelConfig {
  appDownloadUrl: string
  webViewUpdateUrl: string
}

export interface ServiceAddresses {
  /** The public address of the client itself; the shell reads its configuration there. */
  app: string
  api: string
  auth: string
  uploader: string
  notification: string
  journey: string
  plan: string
  clinic: string
  skills: string
  finance: string
  familybot: string
}

export interface BuildProfile {
  /** Also the deployment's name in push registrations. */
  id: string
  defaultLanguage: Language
  firstBootLanguage: 'default' | 'device'
  calendar: 'jalali' | 'gregory'
  phoneCountries: readonly string[]
  apiBases: ServiceAddresses
  legalUrls: { terms: string; privacy: string }
  channels: Readonly<Record<string, ChannelConfig>>
  clinicSection: boolean
}

export const profile: BuildProfile = {
  id: 'ir',
  defaultLanguage: 'fa',
  firstBootLanguage: 'default',
  calendar: 'jalali',
  phoneCountries: ['IR'],
  apiBases: {
    app: typeof __APP_BASE_URL__ === 'string' ? __APP_BASE_URL__ : '',
    // Deployment values: whoever runs Quorel for the public puts the real hosts here.
    finance: 'https://finance.quorel.example',
    familybot: 'https://assistant.quorel.example',
    api: '',
    auth: '',
    uploader: '',
    notification: '',
    journey: '',
    plan: '',
    clinic: '',
    skills: '',
  },
  legalUrls: { terms: '/legal/terms', privacy: '/legal/privacy' },
  channels: {
    direct: {
      appDownloadUrl: '/android/quorel-family.apk',
      webViewUpdateUrl: 'https://play.google.com/store/apps/details?id=com.google.android.webview',
    },
  },
  clinicSection: typeof __CLINIC_SECTION__ === 'boolean' && __CLINIC_SECTION__,
}

export const channel = 'direct'

/** This build's identity: digits of its revision and the moment it was built. */
export const BUNDLE_VERSION = typeof __BUNDLE_VERSION__ === 'string' ? __BUNDLE_VERSION__ : ''

/** The release, as people name it to support. */
export const APP_VERSION_INFO = {
  version: typeof __APP_VERSION__ === 'string' ? __APP_VERSION__ : '',
}

/** Empty in a build that was given none. */
export const SUPPORT_EMAIL = typeof __SUPPORT_EMAIL__ === 'string' ? __SUPPORT_EMAIL__ : ''

export const DEFAULT_PHONE_COUNTRY = profile.phoneCountries[0] ?? ''

/** With a single country there is nothing to choose. */
export function phoneCountryLocked(countries = profile.phoneCountries): boolean {
  return countries.length === 1
}

export function usesJalali(language: string, calendar: string = profile.calendar): boolean {
  return calendar === 'jalali' && language === 'fa'
}

/** The locale of every Persian date. */
export function faDateLocale(calendar: string = profile.calendar): string {
  return calendar === 'jalali' ? 'fa-IR-u-ca-persian' : 'fa-IR-u-ca-gregory'
}

export function withoutTrailingSlashes(address: string): string {
  let end = address.length
  while (address[end - 1] === '/') end--
  return address.slice(0, end)
}

function resolveAgainst(address: string, base: string): string {
  if (!address || /^https?:\/\//i.test(address)) return address
  return `${withoutTrailingSlashes(base)}${address.startsWith('/') ? '' : '/'}${address}`
}

/** Where the Android shell finds this deployment's configuration. */
export function shellConfigUrl(override = '', app = profile.apiBases.app): string {
  const chosen = override.trim()
  if (chosen) return chosen
  return app ? `${withoutTrailingSlashes(app)}/config.js` : ''
}

/** Null for what is not an absolute address. */
export function hostOf(address: string): string | null {
  try {
    return new URL(address).hostname || null
  } catch {
    return null
  }
}

/** Links to these hosts open inside the app. */
export function appLinkHosts(
  currentHost = globalThis.location?.hostname ?? '',
  app = profile.apiBases.app,
): string[] {
  const own = currentHost && currentHost !== 'localhost' ? [currentHost] : []
  const appHost = hostOf(app)
  return [...new Set(appHost ? [...own, appHost] : own)]
}

function channelConfig(
  channels = profile.channels,
  name: string = channel,
): ChannelConfig | undefined {
  return channels[name]
}

export function appDownloadUrl(
  origin: string,
  channels = profile.channels,
  name: string = channel,
): string {
  return resolveAgainst(channelConfig(channels, name)?.appDownloadUrl ?? '', origin)
}

/** Builds from app stores are updated by the store. */
export function selfUpdates(name: string = channel): boolean {
  return name === 'direct'
}

export function webViewUpdateUrl(channels = profile.channels, name: string = channel): string {
  return channelConfig(channels, name)?.webViewUpdateUrl ?? ''
}
