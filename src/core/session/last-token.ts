import type { HttpOptions } from '../http/http-client.ts'
import { currentAccessToken } from './page-session.ts'
import { samePersonCheck } from './same-person.ts'

/**
 * Gives the options of a request that must get through though this person may have signed out before: it goes
 * in their name, with their last token, for as long as that one is good.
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
