import { useTranslation } from 'react-i18next'

/** A line among others; where it stands alone, `ReadFailed` does. */
export function TermsReadFailed({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation(['auth', 'common'])
  return (
    <p role="alert" className="text-small text-error-text">
      {t('terms.readFailed')}{' '}
      <button type="button" onClick={onRetry} className="qu-hit font-semibold underline">
        {t('common:actions.retry')}
      </button>
    </p>
  )
}
