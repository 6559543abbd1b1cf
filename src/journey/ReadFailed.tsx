import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'

/** Stands where nothing could be shown yet. */
export function ReadFailed({ message, onRetry }: { message: string; onRetry: () => void }) {
  const { t } = useTranslation('journey')
  return (
    <div className="flex flex-col items-start gap-3">
      <Notice tone="error" role="alert" className="w-full">
        {message}
      </Notice>
      <AppButton onClick={() => onRetry()}>{t('error.retry')}</AppButton>
    </div>
  )
}
