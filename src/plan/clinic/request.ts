/*
 * Sends a request to the clinic service with a clinic access token and returns the parsed body.
 * Each call takes its token from `tokens`, makes sure before and after the exchange that the same
 * person is still signed in, and on a 401 renews the token and tries once more. A network failure,
 * a timeout or a web page in place of an answer becomes OFFLINE, and other refusals go through
 * `clinicErrorFor`.
 */
import { isWebPage } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import { ClinicError, clinicErrorFor } from './errors.ts'
import type { ClinicSessionTokens } from './session-tokens.ts'

const CLINIC_REQUEST_TIMEOUT_MS = 15_000

interface ClinicRequestOptions {
  method?: 'GET' | 'POST'
  clinicId?: string
  query?: Record<string, string>
  body?: unknown
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    // An empty or non-JSON body counts as null, so a failed status still reaches `clinicErrorFor`
    // with its number.
    return null
  }
}

/** For the clinic service. The shared HTTP client would send the main token, and renew that one. */
export function createClinicRequest(
  base: string,
  tokens: ClinicSessionTokens,
  fetch: typeof globalThis.fetch,
  clock: Clock,
) {
  async function clinicFetch(path: string, token: string, options: ClinicRequestOptions) {
    const { method = 'GET', clinicId, query, body } = options
    const abort = new AbortController()
    // Runs until the body is read: that can stall as well as the head.
    const timer = clock.setTimeout(() => abort.abort(), CLINIC_REQUEST_TIMEOUT_MS)
    try {
      const address = new URL(`${base}${path}`)
      address.search = String(new URLSearchParams(query))
      const response = await fetch(address.href, {
        method,
        headers: {
          Authorization: `Bearer ${token}`,
          ...(clinicId && { 'x-clinic-id': clinicId }),
          ...(body !== undefined && { 'Content-Type': 'application/json' }),
        },
        body: JSON.stringify(body),
        signal: abort.signal,
      })
      const text = await response.text()
      // The catch below turns this into OFFLINE, while a web page that comes with a failed status
      // keeps that status.
      if (response.ok && isWebPage(text)) throw new Error('A web page answered')
      return { ok: response.ok, status: response.status, body: parsed(text) }
    } catch {
      throw new ClinicError('OFFLINE')
    } finally {
      clock.clearTimeout(timer)
    }
  }

  return async function clinicRequest(path: string, options: ClinicRequestOptions = {}) {
    if (!base) throw new ClinicError('SESSION_UNAVAILABLE')
    const checkOwner = tokens.ownerCheck()
    async function exchange(token: string) {
      // The token was waited for, so the person may have changed before anything is sent.
      checkOwner()
      const answer = await clinicFetch(path, token, options)
      // What one person began is neither repeated nor carried on with the next one's token.
      checkOwner()
      return answer
    }
    let answer = await exchange(await tokens.accessToken())
    // A second 401 isn't retried and ends as an error below.
    if (answer.status === 401) answer = await exchange(await tokens.renew())
    if (!answer.ok) throw clinicErrorFor(answer.status, answer.body)
    return answer.body
  }
}
