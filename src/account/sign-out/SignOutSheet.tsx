import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { session, useIsFamilyToken } from '#core/session/page-session.ts'
import en from '#i18n/settings/sign-out.en.ts'
import fa from '#i18n/settings/sign-out.fa.ts'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { toast } from '#ui/toast.ts'

addTexts('settings', { en, fa })

interface SignOutSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks before signing out, and says whether the other devices have heard of it. */
export function SignOutSheet({ open, onOpenChange }: SignOutSheetProps) {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const isFamily = useIsFamilyToken()
  const [isBusy, setBusy] = useState(false)

  const signOut = async () => {
    setBusy(true)
    try {
      const { revoked } = await session.logout()
      if (revoked) toast.success(t('v1.soToast'))
      else toast.error(t('v1.soFailed'))
      await navigate('/login', { replace: true })
    } finally {
      setBusy(false)
    }
  }

  return (
    <ConfirmSheet
      open={open}
      onOpenChange={onOpenChange}
      title={t('v1.soTitle')}
      points={[
        t('v1.soPoint1'),
        t(isFamily ? 'v1.soPoint2' : 'v1.soPoint2Practitioner'),
        t('v1.soFoot'),
      ]}
      confirmLabel={t('v1.soConfirm')}
      cancelLabel={t('v1.soCancel')}
      busy={isBusy}
      onConfirm={() => void signOut()}
    />
  )
}
