import { journeyApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { createJourneyClient, type JourneyClient } from './journey-client.ts'

export const journeyApi = createJourneyClient(journeyApiBaseUrl, apiClient, systemClock)

/**
 * The client for work of several calls, which can outlast a sign-out: it calls only for whoever is signed
 * in now, so that nothing of theirs goes out under the token of the next person on this device.
 */
export function ownJourneyApi(): JourneyClient {
  const isSamePerson = samePersonCheck()
  function own(): HttpClient {
    if (!isSamePerson()) throw new Error('journey: whoever began this has signed out')
    return apiClient
  }
  const http: HttpClient = {
    get: async (...call) => own().get(...call),
    post: async (...call) => own().post(...call),
    put: async (...call) => own().put(...call),
    patch: async (...call) => own().patch(...call),
    delete: async (...call) => own().delete(...call),
  }
  return createJourneyClient(journeyApiBaseUrl, http, systemClock)
}
