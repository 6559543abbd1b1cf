import { useTranslation } from 'react-i18next'
import { Notice } from '#ui/status/Notice.tsx'

interface TermsReadFailedProps {
  onRetry: () => void
  /** As a notice of its own; else a line among others. */
  boxed?: boolean
}

export function TermsReadFailed({ onRetry, boxed = false }: TermsReadFailedProps) {
  const { t } = useTranslation(['auth', 'common'])
  const content = (
    <>
      {t('terms.readFailed')}{' '}
      <button type="button" onClick={onRetry} className="qu-hit font-semibold underline">
        {t('common:actions.retry')}
      </button>
    </>
  )
  if (boxed) {
    return (
      <Notice tone="error" role="alert">
        {content}
      </Notice>
    )
  }
  return (
    <p role="alert" className="text-small text-error-text">
      {content}
    </p>
  )
}
