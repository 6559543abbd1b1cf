import { requiredRecord } from '#lib/readers.ts'
import type { Language } from '../config/profile.ts'
import { familybotApiBaseUrl } from '../config/runtime-config.ts'
import { apiClient } from '../http/api-client.ts'
import type { HttpAnswer } from '../http/http-client.ts'
import { isFamilyToken } from '../session/page-session.ts'

export class NotFamilySessionError extends Error {
  override name = 'NotFamilySessionError'
  constructor() {
    super('family-bot façade: not a family session')
  }
}

export interface AssistantConsent {
  /** "ACCEPTED" when the family has agreed to the assistant. */
  status: string
}

export interface AssistantPreferences {
  /** Absent while the family has not chosen. */
  locale?: Language
}

/** When the assistant asks how the day goes. Times are written as "08:30". */
export interface CompanionSettings {
  available: boolean
  enabled: boolean
  morning: string
  evening: string
  defaults: { morning: string; evening: string }
  timezone: string
}

/** The assistant serves families: for another persona nothing is sent. */
async function asFamily<Data>(call: () => Promise<HttpAnswer<Data>>): Promise<Data> {
  if (!isFamilyToken()) throw new NotFamilySessionError()
  return (await call()).data
}

const me = `${familybotApiBaseUrl}/me`

/** What the assistant knows and may do of the signed-in family. */
export const AssistantProfileApi = {
  getConsent: () => asFamily(() => apiClient.get<AssistantConsent>(`${me}/consent`)),

  setConsent: (action: string, locale?: string) =>
    asFamily(() =>
      apiClient.put<AssistantConsent>(
        `${me}/consent`,
        action === 'accept' && locale ? { action, locale } : { action },
      ),
    ),

  getPreferences: () => asFamily(() => apiClient.get<AssistantPreferences>(`${me}/preferences`)),

  setPreferences: (locale: Language) =>
    asFamily(() => apiClient.put<AssistantPreferences>(`${me}/preferences`, { locale })),

  getCompanionSettings: () =>
    asFamily(() => apiClient.get<CompanionSettings>(`${me}/companion`)).then(requiredRecord),

  /** Only what is given changes. */
  updateCompanionSettings: (settings: Partial<CompanionSettings>) =>
    asFamily(() => apiClient.put<CompanionSettings>(`${me}/companion`, settings)).then(
      requiredRecord,
    ),
}
