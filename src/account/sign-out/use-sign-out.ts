import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { sessionLock } from '#core/live/session-lock.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { session, useIsFamilyToken } from '#core/session/page-session.ts'
import en from '#i18n/settings/sign-out.en.ts'
import fa from '#i18n/settings/sign-out.fa.ts'
import { toast } from '#ui/toast.ts'

addTexts('settings', { en, fa })

/** What to know before signing out, and the step itself, which says whether the service heard of it. */
export function useSignOut() {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const isFamily = useIsFamilyToken()
  const [isBusy, setBusy] = useState(false)

  const signOut = async () => {
    setBusy(true)
    try {
      // Once the service has ended the session, a tab in a call could no longer tell the other side.
      await sessionLock.clear()
      const { revoked } = await session.logout()
      if (revoked) toast.success(t('v1.soToast'))
      else toast.error(t('v1.soFailed'))
      await navigate('/login', { replace: true })
    } finally {
      setBusy(false)
    }
  }

  const points = [
    t('v1.soPoint1'),
    t(isFamily ? 'v1.soPoint2' : 'v1.soPoint2Practitioner'),
    // The next person must not find it, and its writer must not lose it unasked.
    ...(isPageHeld() ? [t('v1.soUnsent')] : []),
    t('v1.soFoot'),
  ]
  return { points, isBusy, signOut }
}
