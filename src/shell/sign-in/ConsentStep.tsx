/*
 * Shows the clauses of the consent and the button that accepts them. It stores nothing itself: a
 * press goes to onAccept, and legal.status decides what stands between clauses and button, which
 * is links for 'on', a retry for 'failed' and nothing for the rest.
 */
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { LegalText } from '#account/legal/LegalText.tsx'
import { TermsReadFailed } from '#account/legal/TermsReadFailed.tsx'
import type { LegalState } from '#core/legal/use-legal-current.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'

const CONSENT_CLAUSES = ['consent.clause1', 'consent.clause2', 'consent.clause3'] as const

interface ConsentStepProps {
  legal: LegalState
  onAccept: () => void
}

export function ConsentStep({ legal, onAccept }: ConsentStepProps) {
  const { t } = useTranslation('auth')
  const headingId = useId()
  // The ref goes to the heading, whose tabIndex of -1 lets a script focus it while the Tab key
  // passes it by.
  const heading = useArrivalFocus()
  // The button is open for 'on' and for 'off', where there are no versions to link to. While
  // loading or after a failure it stays shut, since it is not known what would be accepted.
  return (
    <section data-testid="login-consent" aria-labelledby={headingId}>
      <h2 ref={heading} id={headingId} tabIndex={-1} className="qu-display outline-none">
        {t('consent.title')}
      </h2>
      <p className="mt-2 text-text-secondary">{t('consent.intro')}</p>
      <ul className="mt-3 flex list-disc flex-col gap-2 ps-5 text-text-secondary marker:text-teal">
        {CONSENT_CLAUSES.map((clause) => (
          <li key={clause}>{t(clause)}</li>
        ))}
      </ul>
      {legal.status === 'on' && (
        <p data-testid="consent-links" className="mt-4 text-text-secondary">
          <LegalText text={t('consent.links')} viewer="signedOut" />
        </p>
      )}
      {legal.status === 'failed' && (
        <div className="mt-4">
          <TermsReadFailed onRetry={legal.reload} />
        </div>
      )}
      <AppButton
        variant="primary"
        size="lg"
        block
        disabled={legal.status !== 'on' && legal.status !== 'off'}
        onClick={onAccept}
        className="mt-6"
      >
        {t(legal.status === 'loading' ? 'consent.loading' : 'consent.accept')}
      </AppButton>
    </section>
  )
}
