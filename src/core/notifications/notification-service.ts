import { BUNDLE_VERSION, channel, profile } from '../config/profile.ts'
import { notificationBaseUrl } from '../config/runtime-config.ts'
import { apiClient } from '../http/api-client.ts'
import { errorBodyOf, isFinalStatus, statusOf } from '../http/failure.ts'
import { currentLanguage } from '../language/language.ts'
import { deviceTimeZone } from '../time/time-zones.ts'

/** A deployment may do without notifications; then nothing is asked, and nothing is offered. */
export const notificationServiceConfigured = notificationBaseUrl !== ''

/** Who delivers messages to an Android device. */
export type PushProvider = 'fcm' | 'pushe'

/** Which notifications somebody wants; one that is not named is wanted. */
export type NotificationCategories = Record<string, boolean>

/** A nightly span without sound, in minutes after midnight; it may run over midnight. */
export interface QuietHours {
  enabled: boolean
  startMin: number
  endMin: number
  timezone: string | null
}

interface Preferences {
  categories?: NotificationCategories | null
  quietHours?: (Omit<QuietHours, 'timezone'> & { timezone?: string | null }) | null
}

/** Signing out waits for the answer, but not for long. */
const REMOVAL_TIMEOUT_MS = 3000

const subscriptionsUrl = `${notificationBaseUrl}/v1/subscriptions`

const preferencesUrl = (persona?: string) =>
  `${notificationBaseUrl}/v1/preferences${persona ? `?persona=${encodeURIComponent(persona)}` : ''}`

/** The service refuses a registration over a version that it can't file. */
function validAppVersion(version: string): string | undefined {
  const trimmed = version.trim()
  return /^[!-~]{1,40}$/.test(trimmed) ? trimmed : undefined
}

/** Names a refusal on the console: else a phone that never gets a message would give no hint why. */
function warnWrongDeployment(failure: unknown, what: string): void {
  if (statusOf(failure) !== 400 || errorBodyOf(failure).error !== 'wrong_deployment') return
  console.warn(
    `[push] ${what} registration refused (wrong_deployment): this build is the "${profile.id}" deployment, the notification service at ${notificationBaseUrl} is another stack.`,
  )
}

/** Whoever signs out goes on without it. False when the service refuses, and null when nobody can tell. */
async function removeSubscription(body: object, token?: string): Promise<boolean | null> {
  try {
    await apiClient.delete(subscriptionsUrl, body, {
      timeoutMs: REMOVAL_TIMEOUT_MS,
      skipRefresh: true,
      headers: token ? { Authorization: `Bearer ${token}` } : undefined,
    })
    return true
  } catch (failure) {
    return isFinalStatus(statusOf(failure)) ? false : null
  }
}

function quietHoursOf(preferences: Preferences | undefined): QuietHours | null {
  if (!preferences?.quietHours) return null
  const { enabled, startMin, endMin, timezone = null } = preferences.quietHours
  return { enabled, startMin, endMin, timezone }
}

/** False when the service did not confirm it. */
async function register(what: string, subscription: object, appVersion: string): Promise<boolean> {
  const body = {
    ...subscription,
    appVersion: validAppVersion(appVersion),
    locale: currentLanguage(),
    timezone: deviceTimeZone(),
  }
  try {
    await apiClient.put(subscriptionsUrl, body, { skipRefresh: true })
    return true
  } catch (error) {
    warnWrongDeployment(error, what)
    return false
  }
}

export const notificationsApi = {
  /** The key that browsers subscribe with. */
  async getPushConfig(): Promise<string | null> {
    if (!notificationServiceConfigured) return null
    try {
      const { data } = await apiClient.get<{ vapidPublicKey?: string } | undefined>(
        `${notificationBaseUrl}/v1/config`,
        { skipAuth: true },
      )
      return data?.vapidPublicKey || null
    } catch {
      return null
    }
  },

  async registerDevicePush(
    deviceId: string,
    kind: PushProvider,
    appVersion = '',
  ): Promise<boolean> {
    if (!notificationServiceConfigured || !deviceId) return false
    const subscription = {
      kind,
      token: deviceId,
      platform: 'android',
      app: 'family',
      deployment: profile.id,
      channel,
    }
    return register('device', subscription, appVersion)
  },

  async unregisterDevicePush(
    deviceId: string,
    kind: PushProvider,
    token?: string,
  ): Promise<boolean | null> {
    if (!notificationServiceConfigured || !deviceId) return false
    return removeSubscription({ kind, token: deviceId }, token)
  },

  async registerWebPush({ endpoint, keys }: PushSubscriptionJSON): Promise<boolean> {
    if (!notificationServiceConfigured) return false
    const subscription = {
      endpoint,
      keys: { p256dh: keys?.p256dh, auth: keys?.auth },
      app: 'family',
      platform: 'web',
      channel: 'web',
      deployment: profile.id,
    }
    return register('web push', subscription, BUNDLE_VERSION)
  },

  /** With a `token`, for somebody who has signed out by now. */
  async unregisterWebPush(endpoint: string, token?: string): Promise<boolean | null> {
    return notificationServiceConfigured && removeSubscription({ endpoint }, token)
  },

  async getCategoryPreferences(persona?: string): Promise<NotificationCategories | null> {
    if (!notificationServiceConfigured) return null
    const { data } = await apiClient.get<Preferences>(preferencesUrl(persona))
    return data.categories ?? null
  },

  /** Answers what is stored now. */
  async saveCategoryPreferences(
    categories: NotificationCategories,
    persona?: string,
  ): Promise<NotificationCategories | null> {
    if (!notificationServiceConfigured) return null
    const { data } = await apiClient.put<Preferences>(preferencesUrl(persona), { categories })
    return data.categories ?? null
  },

  async getQuietHours(): Promise<QuietHours | null> {
    if (!notificationServiceConfigured) return null
    return quietHoursOf((await apiClient.get<Preferences>(preferencesUrl())).data)
  },

  /** Answers what is stored now. */
  async saveQuietHours({ enabled, startMin, endMin, timezone }: QuietHours): Promise<QuietHours> {
    if (!notificationServiceConfigured) throw new Error('notification service is not configured')
    // The service knows zones by name, not as offsets.
    const zone = timezone && /^[a-z]/i.test(timezone) ? timezone : deviceTimeZone()
    const quietHours = { enabled, startMin, endMin, timezone: zone }
    const { data } = await apiClient.put<Preferences | undefined>(preferencesUrl(), { quietHours })
    return quietHoursOf(data) ?? quietHours
  },
}
