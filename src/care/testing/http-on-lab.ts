import { createHttpClient } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import type { Lab } from '../../../services/lab.ts'

/** The way to the services of somebody whose token is always fresh, however far the clock leaps. */
export function httpOnLab(lab: Lab, clock: Clock, phone: string, apc: 'family' | 'practitioner') {
  const storedToken = () => lab.driver.signIn(phone, apc).access_token
  const session = { storedToken, refreshAccessToken: async () => storedToken() }
  return createHttpClient(lab.fetch, session, clock)
}
