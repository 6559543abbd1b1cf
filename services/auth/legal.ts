/*
 * Compares the versions of the terms and privacy texts that someone accepted with the published
 * ones, and serves the routes to read and accept them. `settings.legal` steers all of it: when it
 * is null, nothing is published, nobody needs to accept and the acceptance route answers 404.
 */
import type { Account, LegalVersions } from '../ground/accounts.ts'
import { language, legalVersion } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'

/**
 * The same keys as `LegalVersions`, but each may be missing or null, so that both a request body
 * and an account that never accepted fit.
 */
type Accepted = { [Version in keyof LegalVersions]?: string | null }

/**
 * Both versions must match exactly. A missing or null one never equals a published version, so it
 * counts as not accepted.
 */
const isCurrent = (accepted: Accepted, current: LegalVersions) =>
  accepted.termsVersion === current.termsVersion &&
  accepted.privacyVersion === current.privacyVersion

/** Refuses an acceptance that is missing or of other versions than the published ones. */
export function checkTermsAccepted({ settings }: Ground, accepted: Accepted): void {
  // Passes everyone while nothing is published.
  if (settings.legal && !isCurrent(accepted, settings.legal)) {
    throw new Refusal(400, 'Accept the published versions', { code: 'TERMS_NOT_ACCEPTED' })
  }
}

/**
 * Answers the question that `checkTermsAccepted` enforces, for showing it to the client without
 * refusing the request.
 */
export function needsAcceptance({ settings }: Ground, account: Account): boolean {
  return settings.legal !== null && !isCurrent(account, settings.legal)
}

export function createLegal(ground: Ground): Route[] {
  const { settings, accounts } = ground
  const addressOf = (lang: string, text: string, version: string) =>
    `https://legal.quorel.example/${lang}/${text}/${version}`

  return [
    route('GET', '/legal/current', { query: { lang: language } }, ({ query }) => {
      const { lang } = query
      // With nothing published both versions become null, and the `&&` below then yields null for
      // the addresses too.
      const { termsVersion = null, privacyVersion = null } = settings.legal ?? {}
      return {
        termsVersion,
        privacyVersion,
        termsUrl: termsVersion && addressOf(lang, 'terms', termsVersion),
        privacyUrl: privacyVersion && addressOf(lang, 'privacy', privacyVersion),
        lang,
      }
    }),

    route(
      'POST',
      '/identity/me/legal-acceptance',
      { bearer: true, body: { termsVersion: legalVersion, privacyVersion: legalVersion } },
      ({ caller, body }) => {
        if (!settings.legal) {
          const message = 'LEGAL_ACCEPTANCE_DISABLED: there is nothing to accept'
          throw new Refusal(404, message)
        }
        // Once this passes, the body equals the published versions, so it can be stored as it is.
        // A client that read the texts before a new publication is refused and has to fetch them
        // again.
        checkTermsAccepted(ground, body)
        accounts.change(caller.uid, body)
      },
    ),
  ]
}
