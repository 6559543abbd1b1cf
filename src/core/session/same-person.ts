import { session, useAuthStore } from './page-session.ts'

/**
 * For work that outlasts its screen: tells later whether whoever is signed in now still is. The
 * next person on this device must neither hear of it nor find it in a cache.
 */
export function samePersonCheck(): () => boolean {
  const { userId } = useAuthStore.getState()
  return () => useAuthStore.getState().userId === userId
}

/**
 * For what all tabs share: another one may have signed out, and even in again, without this one having
 * heard of it.
 */
export function isSessionOfDevice(): boolean {
  const { token } = useAuthStore.getState()
  return token !== null && token === session.storedToken()
}
