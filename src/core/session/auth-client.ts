import { pathSegment } from '#lib/path-segment.ts'
import { isRecord } from '#lib/readers.ts'
import { type Clock, systemClock } from '../page/clock.ts'
import { isUnauthorized, QuorelAuthError, QuorelAuthTransportError } from './auth-errors.ts'

export const AUTH_REQUEST_TIMEOUT_MS = 15_000
/** The service spends a refresh token as it answers: to hang up on it would end the session. */
const REFRESH_TIMEOUT_MS = 60_000

export interface LegalVersions {
  termsVersion: string
  privacyVersion: string
}

export interface IssuedTokens {
  access_token: string
  refresh_token: string
  expires_in?: number
}

export interface SignInAnswer extends IssuedTokens {
  apc?: string
  personas?: string[]
  registered?: boolean
}

export interface PersonaRequiredAnswer {
  status: 'persona_required'
  registrationToken: string
  expiresInSeconds?: number
  minAccountAgeYears?: number
  practitionerLicenseRequired?: boolean
}

export interface PractitionerLicense {
  profession: string
  licenseNumber: string
}

export interface RegistrationProfile {
  firstName: string
  lastName: string
  country: string
  dateOfBirth: string
}

export interface RegistrationBody {
  phone: string
  registrationToken: string
  persona: string
  profile: Partial<RegistrationProfile> & {
    preferredLanguage: string
  } & Partial<PractitionerLicense>
}

export interface PendingDeletion {
  /** "account", or a persona code. */
  persona: string
  scheduledFor: string
}

/** The signed-in account; the service may say more than the client reads. */
export interface IdentityMe {
  uid: string
  displayName?: string
  firstName?: string
  lastName?: string
  username?: string
  /** "att:" and an attachment id, or an http(s) address. */
  avatarUrl?: string | null
  phone?: string
  country?: string
  profession?: string
  apc?: string
  personas?: string[]
  legal?: { needsAcceptance?: boolean; current?: unknown }
  practitionerVerification?: {
    required?: boolean
    status?: 'not_submitted' | 'pending' | 'verified' | 'rejected'
    source?: 'license' | 'clinic' | null
    licenseNumber?: string
    rejectionReason?: string
  }
  practitionerLicenseRequired?: boolean
  pendingDeletions?: PendingDeletion[]
}

export interface AccountChanges {
  displayName?: string
  firstName?: string
  lastName?: string
  country?: string
  dateOfBirth?: string
  profession?: string
  avatarUrl?: string | null
}

export type AccountGone = 'account' | 'persona'

export interface AuthRequestOptions extends RequestInit {
  /** An access token; these calls never carry the stored one by themselves. */
  bearer?: string
  /** Pass a 401 on as it is. */
  skipRefresh?: boolean
  timeoutMs?: number
}

const isServerError = (body: unknown) =>
  isRecord(body) && typeof body.statusCode === 'number' && 'message' in body

/**
 * The auth and identity service. A call whose access token is refused is made once more, with a new
 * one; nothing else is ever repeated.
 */
export function createAuthClient(
  baseUrl: string,
  fetch: typeof globalThis.fetch,
  clock: Clock = systemClock,
) {
  const goneListeners = new Set<(gone: AccountGone) => void>()
  let replaceToken: ((refused: string) => Promise<string | null>) | undefined

  const reportIfGone = (body: unknown) => {
    const text = JSON.stringify(body)
    const gone = text.includes('ACCOUNT_DELETED')
      ? 'account'
      : text.includes('PERSONA_DELETED') && 'persona'
    if (gone) for (const listener of goneListeners) listener(gone)
  }

  async function authRequest<Answer = unknown>(
    path: string,
    { skipRefresh, ...options }: AuthRequestOptions = {},
  ): Promise<Answer> {
    try {
      return await requestOnce(path, options)
    } catch (error) {
      if (!options.bearer || skipRefresh || !isUnauthorized(error)) throw error
      const bearer = await replaceToken?.(options.bearer)
      if (!bearer) throw error
      return requestOnce(path, { ...options, bearer })
    }
  }

  async function requestOnce<Answer>(
    path: string,
    { bearer, timeoutMs = AUTH_REQUEST_TIMEOUT_MS, ...options }: AuthRequestOptions,
  ): Promise<Answer> {
    const headers = new Headers({ 'Content-Type': 'application/json' })
    if (bearer) headers.set('Authorization', `Bearer ${bearer}`)
    new Headers(options.headers).forEach((value, name) => {
      headers.set(name, value)
    })

    const abort = new AbortController()
    const timer = clock.setTimeout(() => abort.abort(), timeoutMs)
    let response: Response
    let text: string
    try {
      response = await fetch(`${baseUrl}${path}`, { ...options, headers, signal: abort.signal })
      text = await response.text()
    } catch (error) {
      if (!abort.signal.aborted) throw error
      throw new QuorelAuthTransportError('timeout', `Auth request timed out (${path})`)
    } finally {
      clock.clearTimeout(timer)
    }

    const { status } = response
    let body: unknown = {}
    let readable = true
    try {
      if (text) body = JSON.parse(text)
    } catch {
      readable = false
    }
    if (!response.ok) {
      const own = readable && isServerError(body)
      if (own && status === 403) reportIfGone(body)
      throw new QuorelAuthError(status, readable ? body : { raw: text.slice(0, 200) }, !own)
    }
    if (!readable) {
      throw new QuorelAuthTransportError(
        'bad_body',
        `Auth answered ${status} without JSON (${path})`,
      )
    }
    return body as Answer
  }

  const send = <Answer = unknown>(method: string, path: string, body: unknown, bearer?: string) =>
    authRequest<Answer>(path, { method, body: JSON.stringify(body), bearer })

  const deletionPath = (personaCode: string) =>
    `/identity/me/personas/${pathSegment(personaCode)}/deletion`

  const authApi = {
    requestAppOtp: (phone: string) =>
      send<{ countryHint?: string; resendCooldownSeconds?: number; devCode?: string }>(
        'POST',
        '/auth/app/otp/request',
        { phone },
      ),
    verifyAppOtp: (
      phone: string,
      code: string,
      apc: string | undefined,
      extra: Partial<LegalVersions> = {},
    ) =>
      send<SignInAnswer | PersonaRequiredAnswer>('POST', '/auth/app/otp/verify', {
        phone,
        code,
        apc,
        ...extra,
      }),
    registerApp: (body: RegistrationBody, extra: Partial<LegalVersions> = {}) =>
      send<SignInAnswer>('POST', '/auth/app/register', { ...body, ...extra }),
    refresh: (refreshToken: string) =>
      authRequest<Partial<IssuedTokens>>('/auth/token/refresh', {
        method: 'POST',
        body: JSON.stringify({ refresh_token: refreshToken }),
        timeoutMs: REFRESH_TIMEOUT_MS,
      }),
    logout: (refreshToken: string) => send('POST', '/auth/logout', { refresh_token: refreshToken }),
    async getMe(token: string) {
      const me = await authRequest<IdentityMe>('/identity/me', { bearer: token })
      // An account without a name would be set up anew.
      if (Object.keys(me).length === 0) {
        throw new QuorelAuthTransportError('bad_body', 'Auth answered with an empty account')
      }
      return me
    },
    updateMe: (token: string, changes: AccountChanges) =>
      send('PATCH', '/identity/me', changes, token),
    attachPersona: (
      token: string,
      persona: string,
      profession?: string,
      extra: Partial<LegalVersions> = {},
      licenseNumber?: string,
    ) =>
      send(
        'POST',
        '/identity/me/personas',
        {
          persona,
          profession: profession || undefined,
          licenseNumber: licenseNumber || undefined,
          ...extra,
        },
        token,
      ),
    submitPractitionerLicense: (token: string, license: PractitionerLicense) =>
      send('PUT', '/identity/me/practitioner-license', license, token),
    switchContext: (token: string, apc: string) =>
      authRequest<IssuedTokens>('/auth/context/switch', {
        method: 'POST',
        body: JSON.stringify({ apc }),
        bearer: token,
        // Its caller holds the lock that a refresh would wait for.
        skipRefresh: true,
      }),
    requestDeletionOtp: (token: string) =>
      authRequest<{ devCode?: string }>('/identity/me/deletion/otp', {
        method: 'POST',
        bearer: token,
      }),
    schedulePersonaDeletion: async (token: string, personaCode: string, code: string) =>
      authRequest<PendingDeletion>(deletionPath(personaCode), {
        method: 'POST',
        body: JSON.stringify({ code }),
        bearer: token,
        // Here a 401 means a wrong code, and a repeat would use up another try.
        skipRefresh: true,
      }),
    cancelPersonaDeletion: async (token: string, personaCode: string) =>
      authRequest(deletionPath(personaCode), { method: 'DELETE', bearer: token }),
  }

  /** Called when the service says that the account, or one persona of it, was deleted. */
  function onAccountGone(listener: (gone: AccountGone) => void): () => void {
    goneListeners.add(listener)
    return () => {
      goneListeners.delete(listener)
    }
  }

  /** Has the session replace refused tokens: it is made of this client, and so comes after it. */
  function replaceRefusedTokens(replace: typeof replaceToken): void {
    replaceToken = replace
  }

  return { authRequest, authApi, onAccountGone, replaceRefusedTokens }
}

export type AuthClient = ReturnType<typeof createAuthClient>
