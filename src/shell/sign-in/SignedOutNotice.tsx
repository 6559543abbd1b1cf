import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { usePhoneRemoval } from '#core/notifications/phone-removal.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import en from '#i18n/auth/signed-out.en.ts'
import fa from '#i18n/auth/signed-out.fa.ts'
import { Notice } from '#ui/status/Notice.tsx'

addTexts('auth', { en, fa })

/** What the last session has left to say. */
export function SignedOutNotice() {
  const { t } = useTranslation('auth')
  const { isUnconfirmed } = usePhoneRemoval()
  const wasEnded = useAuthStore((state) => state.wasEnded)
  // The notice takes no more room than there is above the card, which would else move when it goes.
  return (
    <Notice className="mx-auto -mb-4 mt-4 max-w-[28rem] [overflow-wrap:anywhere]">
      {wasEnded && <p>{t('signedOut.unasked')}</p>}
      {isUnconfirmed && <p>{t('phoneRemoval.unconfirmed')}</p>}
    </Notice>
  )
}
