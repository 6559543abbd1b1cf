import { useSyncExternalStore } from 'react'
import { authBaseUrl } from '../config/runtime-config.ts'
import { systemClock } from '../page/clock.ts'
import { holdPage } from '../page/hold-page.ts'
import { tabStorage } from '../page/storage.ts'
import { createAuthClient } from './auth-client.ts'
import { pushPersonaKey, tokenApc } from './claims.ts'
import { onSignOut, signOutRegistry } from './on-sign-out.ts'
import { createSession, type SessionPage } from './session.ts'

const thisPage: SessionPage = {
  storage: () => globalThis.localStorage ?? null,
  clock: systemClock,
  locks: globalThis.navigator?.locks,
  hold: holdPage,
  onVisible(listener) {
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'visible') listener()
    })
  },
  onStoredChange(listener) {
    window.addEventListener('storage', (event) => {
      if (event.storageArea === localStorage) listener(event.key)
    })
  },
}

const authClient = createAuthClient(authBaseUrl, (...request) => globalThis.fetch(...request))

export const { authApi, authRequest, onAccountGone } = authClient

/** This page's session. */
export const session = createSession(thisPage, authClient, signOutRegistry)

// Earlier versions kept messages in this database; nobody waits for it to go.
onSignOut('storage', () => void globalThis.indexedDB?.deleteDatabase('quorel-message-cache'))

/** Cleared here, as the journey's files need not have run since the page was last loaded. */
export const JOURNEY_AREA_KEY = 'journey:area'
onSignOut('stores', () => tabStorage.remove(JOURNEY_AREA_KEY))

export const { useAuthStore, refreshAccessToken, currentAccessToken } = session

export function useAccessToken(): string | null {
  return useSyncExternalStore(useAuthStore.subscribe, currentAccessToken)
}

/** A token that names no persona is a family's: the first ones did not. */
export function isFamilyToken(token: string | null = currentAccessToken()): boolean {
  return (tokenApc(token) ?? 'family') === 'family'
}

export function useIsFamilyToken(): boolean {
  return isFamilyToken(useAccessToken())
}

/** The account and persona that push messages to this device should be for. */
export function currentPushPersonaKey(): string | null {
  return pushPersonaKey(useAuthStore.getState().userId, currentAccessToken())
}
