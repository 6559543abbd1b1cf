import { session, useAuthStore } from './page-session.ts'

/**
 * Tells later whether whoever is signed in now still is. Work that outlasts its screen has to ask: the next
 * person on this device must neither hear of it nor find it in a cache.
 */
export function samePersonCheck(): () => boolean {
  const { userId } = useAuthStore.getState()
  return () => useAuthStore.getState().userId === userId
}

/**
 * Whether this tab's session is still the device's. Whoever writes what all tabs share has to ask: another
 * one may have signed out, and even in again, without this one having heard of it.
 */
export function isSessionOfDevice(): boolean {
  const { token } = useAuthStore.getState()
  return token !== null && token === session.storedToken()
}
