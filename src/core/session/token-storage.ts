import {
  type KeyValueStorage,
  readStoredRecord,
  storedValues,
  withMemory,
} from '../page/storage.ts'
import type { RefreshRecord, SessionUser } from './claims.ts'
import { TOKEN_KEY } from './token-key.ts'

export const AUTH_STORAGE_KEYS = {
  AUTH_TOKEN: TOKEN_KEY,
  /** Written by no version any more, but removed wherever one is found. */
  REFRESH_TOKEN: 'quorel_refresh_token',
  USER: 'quorel_user',
} as const

/** What else belongs to the signed-in user and goes with the session. */
const USER_SCOPED_KEYS = [
  'quorel_contact_names_v1',
  'quorel_removed_groups',
  'quorel_clinic_session_v1',
  'quorel_event_recording_ok',
  'quorel_room_welcomed',
  'quorel_community_rules_seen',
  'quorel_practitioner_clients_places',
  'quorel_call_abandoned',
] as const

export interface StoredSession {
  user: SessionUser
  userId: string
  refreshToken: RefreshRecord
  serverProof: string
  identityExist: boolean
  settings: Record<string, unknown>
}

/**
 * The session on the device, shared by every tab. Where the device keeps nothing, the session lives
 * in this tab's memory.
 */
export function createTokenStorage(storage: () => KeyValueStorage | null) {
  const { read, write, remove } = withMemory(storedValues(storage))

  return {
    getToken: () => read(AUTH_STORAGE_KEYS.AUTH_TOKEN),

    getUser: () => readStoredRecord({ read }, AUTH_STORAGE_KEYS.USER) as StoredSession | null,

    /**
     * The record first, the token last: other tabs wake up when the token changes, and must then
     * find the refresh token that belongs to it. The other way round one of them could keep a spent
     * refresh token, and the next refresh would sign everybody out.
     */
    save(token: string, session: StoredSession) {
      write(AUTH_STORAGE_KEYS.USER, JSON.stringify(session))
      write(AUTH_STORAGE_KEYS.AUTH_TOKEN, token)
    },

    clearAuth() {
      for (const key of Object.values(AUTH_STORAGE_KEYS)) remove(key)
    },

    clearUserScoped() {
      for (const key of USER_SCOPED_KEYS) remove(key)
    },
  }
}
