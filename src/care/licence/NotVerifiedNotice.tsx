import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { pendingVerificationStatus } from '#account/licence/licence.ts'
import { PractitionerVerificationNotice } from '#account/licence/PractitionerVerificationNotice.tsx'
import { invalidateIdentityMe, useIdentityMe } from '#core/cache/identity.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { careErrorText } from '../api/errors.ts'
import '../texts.ts'

/** Takes the place of what only a verified practitioner may do. */
export function NotVerifiedNotice({ onRetry }: { onRetry?: () => void }) {
  const { t } = useTranslation('care')
  const isOutstanding = pendingVerificationStatus(useIdentityMe().data) !== null

  // The service has refused, and the account knows of no reason: it may be out of date.
  useEffect(() => {
    if (!isOutstanding) void invalidateIdentityMe()
  }, [isOutstanding])

  if (isOutstanding) return <PractitionerVerificationNotice />
  return (
    <div className="flex flex-col items-start gap-3">
      <Notice role="status" className="w-full">
        {careErrorText(t, 'PRACTITIONER_NOT_VERIFIED')}
      </Notice>
      {onRetry && <AppButton onClick={onRetry}>{t('retry')}</AppButton>}
    </div>
  )
}
