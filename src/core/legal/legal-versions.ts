import { fieldsOf } from '#lib/readers.ts'
import type { IdentityMe, LegalVersions } from '../session/auth-client.ts'

export type { LegalVersions }

/** The published terms and privacy policy, each a page on the web. */
export interface LegalCurrent extends LegalVersions {
  termsUrl: string
  privacyUrl: string
  lang: string
}

const isVersion = (value: unknown): value is string =>
  typeof value === 'string' && /^v[1-9][0-9]{0,2}$/.test(value)

export function legalVersionsOf(value: unknown): LegalVersions | null {
  const { termsVersion, privacyVersion } = fieldsOf(value)
  return isVersion(termsVersion) && isVersion(privacyVersion)
    ? { termsVersion, privacyVersion }
    : null
}

export function sameLegalVersions(
  a: LegalVersions | null | undefined,
  b: LegalVersions | null | undefined,
): boolean {
  return !!a && !!b && legalVersionsKey(a) === legalVersionsKey(b)
}

/** Names one pair of versions. */
export function legalVersionsKey({ termsVersion, privacyVersion }: LegalVersions): string {
  return `${termsVersion}|${privacyVersion}`
}

/** What a signed-in account has to accept before it goes on. */
export function legalReacceptVersions(me: Pick<IdentityMe, 'legal'> | undefined) {
  return me?.legal?.needsAcceptance === true ? legalVersionsOf(me.legal.current) : null
}

/** The documents exist in these two languages. */
export function legalLanguage(language: string): 'fa' | 'en' {
  return /^fa([-_]|$)/i.test(language) ? 'fa' : 'en'
}
