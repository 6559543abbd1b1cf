import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import '#uploads/texts.ts'

interface FamilyBotConsentBarProps {
  onAccept: () => void
  accepting: boolean
  /** What the family can tell the support; null unless accepting has failed. */
  acceptFailureRef: string | null
  /** True while it is being read whether the family has accepted. */
  pending: boolean
  /** True when that could not be read. */
  unavailable: boolean
  onRetry: () => void
  /** Stands below the question. */
  children: ReactNode
}

/** Stands where a family would write to the assistant, until they have accepted it. */
export function FamilyBotConsentBar(props: FamilyBotConsentBarProps) {
  const { pending, unavailable, onRetry } = props
  const { t } = useTranslation('chat')
  return (
    <div className="flex-none border-t border-hairline bg-card px-gutter pb-[calc(var(--qu-safe-bottom)+0.75rem)] pt-4">
      {pending && (
        <p
          role="status"
          aria-busy="true"
          className="flex min-h-tap items-center justify-center gap-2 text-small text-text-muted"
        >
          <Spinner size={16} />
          {t('botConsent.checking')}
        </p>
      )}
      {!pending && unavailable && (
        <div
          role="status"
          className="flex flex-wrap items-center justify-center gap-x-3 text-center text-small text-text-secondary"
        >
          {t('botConsent.unavailable')}
          <AppButton variant="text" onClick={onRetry}>
            {t('botConsent.retry')}
          </AppButton>
        </div>
      )}
      {!pending && !unavailable && (
        <>
          <Invitation {...props} />
          {props.children}
        </>
      )}
    </div>
  )
}

function Invitation({ onAccept, accepting, acceptFailureRef }: FamilyBotConsentBarProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const hasFailed = acceptFailureRef !== null && !accepting
  const label = accepting ? 'accepting' : hasFailed ? 'retry' : 'accept'
  return (
    <section aria-label={t('botConsent.title')} className="grid gap-3">
      <div>
        <h2 className="text-lead font-bold text-heading">{t('botConsent.title')}</h2>
        <p className="mt-1 text-small text-text-secondary">{t('botConsent.body')}</p>
      </div>
      {hasFailed && (
        <Notice tone="error" role="alert">
          {t('botConsent.acceptFailed')}
          <span className="mt-1 block">
            {common('upload.refLabel')} <bdi dir="ltr">{acceptFailureRef}</bdi>
          </span>
        </Notice>
      )}
      <AppButton variant="primary" size="lg" block busy={accepting} onClick={onAccept}>
        {t(`botConsent.${label}`)}
      </AppButton>
      <p className="text-center text-caption text-text-muted">{t('botConsent.declineHint')}</p>
    </section>
  )
}
