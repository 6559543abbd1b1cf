import { fieldsOf } from '#lib/readers.ts'
import { authErrorNames, QuorelAuthError, serverMessageOf } from '../session/auth-errors.ts'
import { authRequest } from '../session/page-session.ts'
import {
  type LegalCurrent,
  type LegalVersions,
  legalLanguage,
  legalVersionsOf,
} from './legal-versions.ts'

export class TermsNotAcceptedError extends Error {
  override name = 'TermsNotAcceptedError'
  constructor() {
    super('TERMS_NOT_ACCEPTED')
  }
}

class LegalReadError extends Error {
  override name = 'LegalReadError'
  constructor() {
    super('LEGAL_READ_INCOMPLETE')
  }
}

export function isTermsNotAccepted(error: unknown): boolean {
  return authErrorNames(error, 'TERMS_NOT_ACCEPTED', 400)
}

const isNotFound = (error: unknown): error is QuorelAuthError =>
  error instanceof QuorelAuthError && error.status === 404

const isSafeAddress = (value: unknown): value is string =>
  typeof value === 'string' && /^https:\/\/\S+$/i.test(value)

/** A deployment may have no legal service: then there are no versions to accept. */
export async function fetchLegalCurrent(
  language: string,
): Promise<{ on: false } | { on: true; current: LegalCurrent }> {
  const asked = legalLanguage(language)
  let answer: unknown
  try {
    answer = await authRequest(`/legal/current?lang=${asked}`)
  } catch (error) {
    if (isNotFound(error) && !error.opaqueBody) return { on: false }
    throw error
  }
  const body = fieldsOf(answer)
  const { termsUrl, privacyUrl, lang } = body
  if ([body.termsVersion, body.privacyVersion, termsUrl, privacyUrl].every((it) => it === null)) {
    return { on: false }
  }
  const versions = legalVersionsOf(body)
  if (!versions || !isSafeAddress(termsUrl) || !isSafeAddress(privacyUrl)) {
    throw new LegalReadError()
  }
  const current = {
    ...versions,
    termsUrl,
    privacyUrl,
    lang: typeof lang === 'string' && lang ? lang : asked,
  }
  return { on: true, current }
}

export async function acceptLegal(
  accessToken: string,
  { termsVersion, privacyVersion }: LegalVersions,
): Promise<'accepted' | 'disabled'> {
  try {
    await authRequest('/identity/me/legal-acceptance', {
      method: 'POST',
      bearer: accessToken,
      body: JSON.stringify({ termsVersion, privacyVersion }),
    })
    return 'accepted'
  } catch (error) {
    if (isTermsNotAccepted(error)) throw new TermsNotAcceptedError()
    const isOff =
      isNotFound(error) && serverMessageOf(error.body).startsWith('LEGAL_ACCEPTANCE_DISABLED')
    if (isOff) return 'disabled'
    throw error
  }
}
