import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import '../texts.ts'

/** Leads to where a centre is found, and its invitation answered: not every shell's menu does. */
export function ManageConnectionsButton() {
  const { t } = useTranslation('plan')
  const navigate = useNavigate()
  return (
    <AppButton className="self-center" onClick={() => void navigate('/settings/connections')}>
      {t('center.manage')}
    </AppButton>
  )
}
