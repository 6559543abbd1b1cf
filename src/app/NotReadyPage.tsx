import { useTranslation } from 'react-i18next'
import { currentLanguage, setLanguage } from '#core/language/language.ts'
import { session, useAuthStore } from '#core/session/page-session.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'

const OTHER_LANGUAGE = {
  fa: { language: 'en', name: 'English' },
  en: { language: 'fa', name: 'فارسی' },
} as const

/** Stands where a screen is still to be built, and says so. */
export function NotReadyPage() {
  const { t } = useTranslation()
  const isAuthenticated = useAuthStore((state) => state.isAuthenticated)
  const isLoading = useAuthStore((state) => state.isLoading)
  const other = OTHER_LANGUAGE[currentLanguage()]
  return (
    <main className="flex min-h-screen flex-col items-center justify-center gap-6 px-6 text-center">
      <BrandWordmark className="text-hero" />
      <h1 className="text-display font-bold text-heading">{t('states.notReady')}</h1>
      <div className="flex gap-2">
        <AppButton lang={other.language} onClick={() => setLanguage(other.language)}>
          {other.name}
        </AppButton>
        {isAuthenticated && (
          <AppButton disabled={isLoading} onClick={() => void session.logout()}>
            {t('actions.logOut')}
          </AppButton>
        )}
      </div>
    </main>
  )
}
