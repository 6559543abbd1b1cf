import i18next from 'i18next'
import { PrivacyApi } from '#core/account/privacy.ts'
import { authApi, currentAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'

/** Whoever comes back before the day their account is deleted keeps it. */
export async function keepReturningAccount(): Promise<void> {
  const isSamePerson = samePersonCheck()
  try {
    const { status } = await PrivacyApi.getDeletionStatus()
    if (status !== 'scheduled' || !isSamePerson()) return
    await PrivacyApi.cancelDeletion()
    if (!isSamePerson()) return
    // A deletion that was asked for with a code is the auth service's, and goes on.
    const { pendingDeletions } = await authApi.getMe(currentAccessToken() ?? '')
    if (pendingDeletions?.length) return
    toast.success(i18next.t('p8b.delCancelToast', { ns: 'settings' }))
  } catch {
    // The settings still offer to keep the account.
  }
}
