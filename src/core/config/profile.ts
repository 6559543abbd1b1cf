/**
 * What a build is, before any deployment has its say. Nothing here may import runtime-config.ts:
 * inside the Android shell this file is read before the deployment's configuration has arrived.
 */

export type Language = 'fa' | 'en'

interface ChannelConfig {
  appDownloadUrl: string
  webViewUpdateUrl: string
}

interface ServiceAddresses {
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

export const channel: string = 'direct'

/** This build's identity: digits of its revision and the moment it was built. */
export const BUNDLE_VERSION =
  globalThis.document?.querySelector<HTMLMetaElement>('meta[name=bundle-version]')?.content ?? ''

/** The release, as people name it to support. */
export const APP_VERSION_INFO = {
  version: typeof __APP_VERSION__ === 'string' ? __APP_VERSION__ : '',
}

/** Empty in a build that was given none. */
export const SUPPORT_EMAIL = typeof __SUPPORT_EMAIL__ === 'string' ? __SUPPORT_EMAIL__ : ''

export const DEFAULT_PHONE_COUNTRY = profile.phoneCountries[0] ?? ''

/** With a single country there is nothing to choose. */
export const phoneCountryLocked = profile.phoneCountries.length === 1

export function usesJalali(language: string): boolean {
  return profile.calendar === 'jalali' && language === 'fa'
}

/** The locale of every Persian date. */
export const faDateLocale =
  profile.calendar === 'jalali' ? 'fa-IR-u-ca-persian' : 'fa-IR-u-ca-gregory'

export function withoutTrailingSlashes(address: string): string {
  let end = address.length
  while (address[end - 1] === '/') end--
  return address.slice(0, end)
}

/** Where the Android shell finds this deployment's configuration. */
export function shellConfigUrl(): string {
  const { app } = profile.apiBases
  return app && `${withoutTrailingSlashes(app)}/config.js`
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
export function appLinkHosts(): string[] {
  const currentHost = globalThis.location?.hostname
  const own = currentHost && currentHost !== 'localhost' ? [currentHost] : []
  const appHost = hostOf(profile.apiBases.app)
  return [...new Set(appHost ? [...own, appHost] : own)]
}

export function appDownloadUrl(origin: string): string {
  const address = profile.channels[channel]?.appDownloadUrl ?? ''
  if (!address || /^https?:\/\//i.test(address)) return address
  return `${withoutTrailingSlashes(origin)}${address.startsWith('/') ? '' : '/'}${address}`
}

export const webViewUpdateUrl = profile.channels[channel]?.webViewUpdateUrl ?? ''

/** Builds from app stores are updated by the store. */
export const selfUpdates = channel === 'direct'
