import { useTranslation } from 'react-i18next'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'

/** Stands beside the list while no conversation is open. */
export function EmptyPane() {
  const { t } = useTranslation('chat')
  return (
    <div className="flex size-full flex-col items-center justify-center gap-4 p-gutter text-center text-text-muted">
      <BrandRoundMark className="text-[56px]" />
      <p>{t('page.emptyPaneHint')}</p>
    </div>
  )
}
