import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'

interface RetryLineProps {
  text: string
  busy?: boolean
  onRetry: () => unknown
}

/** Says inside a card what was not read or not saved. */
export function RetryLine({ text, busy, onRetry }: RetryLineProps) {
  const { t } = useTranslation('settings')
  return (
    <div className="px-4 pb-3">
      <Notice tone="error" role="alert" className="items-center">
        <div className="qu-beside">
          <span>{text}</span>
          <AppButton size="sm" disabled={busy} className="bg-card" onClick={() => void onRetry()}>
            {t('errors.tryAgain')}
          </AppButton>
        </div>
      </Notice>
    </div>
  )
}
