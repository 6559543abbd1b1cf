import { BASES, SAME_ORIGIN_BASES } from './config.ts'

/**
 * What the client knows of the real services and nothing here answers yet. A service that is built
 * takes its addresses out.
 */
const NOT_SERVED = [
  `${BASES.authBaseUrl}/family/`,
  `${BASES.authBaseUrl}/practitioner/`,
  `${BASES.apiBaseUrl}/chat-v2/rooms`,
  `${BASES.apiBaseUrl}/chat-v2/events`,
  `${BASES.apiBaseUrl}/chat-v2/support/`,
  `${BASES.apiBaseUrl}/chat-v2/practitioner-assistant`,
  `${BASES.apiBaseUrl}/calls`,
  `${BASES.apiBaseUrl}/users`,
  `${BASES.journeyApiBaseUrl}/v1/`,
  `${BASES.planApiBaseUrl}/v1/`,
  `${BASES.clinicApiBaseUrl}/`,
  `${BASES.skillsApiBaseUrl}/v1/`,
  `${SAME_ORIGIN_BASES.finance}/`,
  `${SAME_ORIGIN_BASES.familybot}/`,
]

export function isKnownButNotServed(path: string): boolean {
  return NOT_SERVED.some((prefix) => path.startsWith(prefix))
}
