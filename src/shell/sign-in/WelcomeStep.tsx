/*
 * Greets on a first visit. It keeps no state: the onStart from LoginScreen marks the welcome as
 * seen and moves on to the consent.
 */
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'

export function WelcomeStep({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation('auth')
  return (
    <section data-testid="login-welcome">
      <h2 className="qu-display">{t('welcome.title')}</h2>
      <p className="mt-2 text-text-secondary">{t('welcome.body')}</p>
      <AppButton variant="primary" size="lg" block onClick={onStart} className="mt-6">
        {t('welcome.start')}
      </AppButton>
    </section>
  )
}
