import { useTranslation } from 'react-i18next'
import { BrandWordmark } from '../brand/BrandWordmark.tsx'

/** What the client shows while it finds out who is here. */
export function SplashScreen() {
  const { t } = useTranslation()
  return (
    <div
      role="status"
      className="fixed inset-0 z-splash flex flex-col items-center justify-center gap-10 bg-page"
    >
      <div className="flex h-72 w-72 items-center justify-center rounded-pill border border-hairline">
        <div className="flex h-56 w-56 items-center justify-center rounded-pill border border-hairline">
          <BrandWordmark className="text-hero" />
        </div>
      </div>
      <div className="h-6 w-6 animate-spin rounded-pill border-2 border-hairline border-t-teal" />
      <span className="sr-only">{t('states.loading')}</span>
    </div>
  )
}
