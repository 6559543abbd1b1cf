import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import '../texts.ts'

/** Stands where a read has failed. */
export function LoadError({ message, onRetry }: { message: string; onRetry?: () => unknown }) {
  const { t } = useTranslation('lumeth')
  return (
    <div className="grid gap-3">
      <Notice tone="error" role="alert">
        {message}
      </Notice>
      {onRetry && (
        <AppButton className="justify-self-start" onClick={() => onRetry()}>
          {t('list.retry')}
        </AppButton>
      )}
    </div>
  )
}
