import { useGrowthText } from '#skills/growth/growth-text.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'

/** Says at the foot of a list that it could not be read again: above, it would push rows from under a finger. */
export function NotNewest({ onRetry }: { onRetry: () => void }) {
  const { t } = useGrowthText()
  return (
    <Notice tone="error" role="alert" className="sticky bottom-3 z-float items-center shadow-float">
      <div className="flex flex-wrap items-center justify-between gap-2">
        {t('growth.error')}
        <AppButton size="sm" className="-my-1 bg-card" onClick={onRetry}>
          {t('growth.again')}
        </AppButton>
      </div>
    </Notice>
  )
}
