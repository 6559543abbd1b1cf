import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { useSignOut } from './use-sign-out.ts'

interface SignOutSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks before signing out. */
export function SignOutSheet({ open, onOpenChange }: SignOutSheetProps) {
  const { t } = useTranslation('settings')
  const { points, isBusy, signOut } = useSignOut()
  return (
    <ConfirmSheet
      open={open}
      onOpenChange={onOpenChange}
      title={t('v1.soTitle')}
      points={points}
      confirmLabel={t('v1.soConfirm')}
      cancelLabel={t('v1.soCancel')}
      busy={isBusy}
      onConfirm={() => void signOut()}
    />
  )
}
