import { useTranslation } from 'react-i18next'

/** The code itself, where a deployment for tests sends no text messages. */
export function DevCode({ code }: { code: string }) {
  const { t } = useTranslation('auth')
  return (
    <div className="mt-4 rounded-field border border-info-border bg-info-tint px-3.5 py-2.5 text-center text-small text-info-text">
      {t('login.devCodeLabel')}
      <bdi
        dir="ltr"
        data-testid="login-dev-code"
        className="block select-all font-mono text-title font-semibold tracking-[0.2em]"
      >
        {code}
      </bdi>
      {t('login.devCodeHint')}
    </div>
  )
}
