/*
 * Tells a practitioner how the check of their number stands and opens `LicenseSheet` to give or
 * correct it. Everything is derived from the cached account, so a fresh read of it updates the
 * notice or removes it, together with an open sheet.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { invalidateIdentityMe, useIdentityMe } from '#core/cache/identity.ts'
import { isInSight } from '#core/lock/in-sight.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { LicenseSheet } from './LicenseSheet.tsx'
import {
  licenseNumberKey,
  pendingVerificationStatus,
  readPractitionerVerification,
} from './licence.ts'

/** How often to ask for the result: not everybody lets notifications tell them of it. */
const ASK_AGAIN_MS = 30_000

/** How the review of a practitioner's number stands; nothing once it is no longer in their way. */
export function PractitionerVerificationNotice() {
  const { t } = useTranslation('auth')
  const account = useIdentityMe().data
  const [isEditing, setEditing] = useState(false)
  const status = pendingVerificationStatus(account)
  const verification = readPractitionerVerification(account)
  // Only `pending` can change without the practitioner doing anything, so the timer runs for that
  // status alone and is cleared when it changes. A tick while the page is out of sight asks for
  // nothing.
  useEffect(() => {
    if (status !== 'pending') return undefined
    const timer = setInterval(() => isInSight() && void invalidateIdentityMe(), ASK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [status])
  // Stays below the hooks, which have to run in the same order at every drawing.
  if (!status || !verification) return null
  // This is the translated name of the number, not its digits; the texts below are built around
  // it.
  const number = t(licenseNumberKey(account?.profession))
  // False or null unless a rejection came with a reason, and then the paragraph is left out.
  const reason = status === 'rejected' && verification.rejectionReason
  return (
    <div className="flex flex-col gap-3">
      <Notice role="status" tone={status === 'pending' ? 'info' : 'warning'}>
        <p>{t(`license.state.${status}`, { number })}</p>
        {reason && (
          <p className="mt-1 break-words font-medium">
            {t('license.reason', { reason: isolated(reason) })}
          </p>
        )}
      </Notice>
      <AppButton
        variant={status === 'pending' ? 'outline' : 'primary'}
        size="lg"
        className="whitespace-normal small:self-start"
        onClick={() => setEditing(true)}
      >
        {t(status === 'not_submitted' ? 'license.submit' : 'license.fix', { number })}
      </AppButton>
      {isEditing && (
        <LicenseSheet
          profession={account?.profession}
          verification={verification}
          onClose={() => setEditing(false)}
        />
      )}
    </div>
  )
}
