import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'

interface JoinButtonProps {
  ready: boolean
  busy: boolean
  onClick: () => void
}

/** The way on from each step of joining. */
export function JoinButton({ ready, busy, onClick }: JoinButtonProps) {
  const { t } = useTranslation(['auth', 'common'])
  return (
    <AppButton variant="primary" size="lg" block busy={busy} disabled={!ready} onClick={onClick}>
      {busy ? t('persona.saving') : t('common:actions.continue')}
    </AppButton>
  )
}
