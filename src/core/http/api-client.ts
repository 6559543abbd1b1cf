import { systemClock } from '../page/clock.ts'
import { session } from '../session/page-session.ts'
import { createHttpClient } from './http-client.ts'

/** Every call to a service goes through here, but for sign-in, uploads and the clinic. */
export const apiClient = createHttpClient(
  (...request) => globalThis.fetch(...request),
  session,
  systemClock,
)
