import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/auth/phone-removal.en.ts'
import fa from '#i18n/auth/phone-removal.fa.ts'
import { Notice } from '#ui/status/Notice.tsx'

addTexts('auth', { en, fa })

export function PhoneRemovalNotice() {
  const { t } = useTranslation('auth')
  // The notice takes no more room than there is above the card, which would else move when it goes.
  return (
    <Notice className="mx-auto -mb-4 mt-4 max-w-[28rem] [overflow-wrap:anywhere]">
      {t('phoneRemoval.unconfirmed')}
    </Notice>
  )
}
