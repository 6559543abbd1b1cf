import { apiBaseUrl } from '../config/runtime-config.ts'
import { apiClient } from '../http/api-client.ts'

/** What others may see of the signed-in person; on unless it is false. */
export interface PrivacyPrefs {
  lastSeenVisible?: boolean
  seenVisible?: boolean
}

export interface DeletionStatus {
  /** "scheduled" while the account waits to be deleted. */
  status: string
}

const privacyUrl = `${apiBaseUrl}/chat-v2/privacy`
const deletionUrl = `${apiBaseUrl}/chat-v2/account/deletion`

export const PrivacyApi = {
  async getPrefs(): Promise<PrivacyPrefs> {
    return (await apiClient.get<PrivacyPrefs>(privacyUrl)).data
  },

  /** Answers what is stored now. */
  async setPrefs(prefs: PrivacyPrefs): Promise<PrivacyPrefs> {
    return (await apiClient.put<PrivacyPrefs>(privacyUrl, prefs)).data
  },

  async getDeletionStatus(): Promise<DeletionStatus> {
    return (await apiClient.get<DeletionStatus>(deletionUrl)).data
  },

  async scheduleDeletion(): Promise<unknown> {
    return (await apiClient.post(`${deletionUrl}/schedule`)).data
  },

  async cancelDeletion(): Promise<unknown> {
    return (await apiClient.delete(deletionUrl)).data
  },
}
