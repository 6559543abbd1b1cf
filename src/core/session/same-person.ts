import type { HttpOptions } from '../http/http-client.ts'
import { currentAccessToken, session, useAuthStore } from './page-session.ts'

/**
 * For work that outlasts its screen: tells later whether whoever is signed in now still is. The
 * next person on this device must neither hear of it nor find it in a cache.
 */
export function samePersonCheck(): () => boolean {
  const { userId } = useAuthStore.getState()
  return () => useAuthStore.getState().userId === userId
}

/**
 * For what must get through though its owner may have signed out before: it goes in their name, with
 * their last token, for as long as that one is good.
 */
export function speakForThisPerson(): () => HttpOptions {
  const isSamePerson = samePersonCheck()
  let token = currentAccessToken()
  return () => {
    const isSignedIn = isSamePerson()
    if (isSignedIn) token = currentAccessToken()
    return { headers: { Authorization: `Bearer ${token}` }, skipRefresh: !isSignedIn }
  }
}

/**
 * For what all tabs share: another one may have signed out, and even in again, without this one having
 * heard of it.
 */
export function isSessionOfDevice(): boolean {
  const { token } = useAuthStore.getState()
  return token !== null && token === session.storedToken()
}
