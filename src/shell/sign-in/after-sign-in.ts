import i18next from 'i18next'
import { privacyApi } from '#core/account/privacy.ts'
import { toast } from '#ui/toast.ts'

/** Whoever comes back before the day their account is deleted keeps it. */
export async function keepReturningAccount(): Promise<void> {
  try {
    const { status } = await privacyApi.getDeletionStatus()
    if (status !== 'scheduled') return
    await privacyApi.cancelDeletion()
    toast.success(i18next.t('p8b.delCancelToast', { ns: 'settings' }))
  } catch {
    // The settings still offer it.
  }
}
