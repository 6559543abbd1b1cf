import { useTranslation } from 'react-i18next'

/** Says in a line among others that the terms could not be read. Alone on a screen, take `ReadFailed`. */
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
