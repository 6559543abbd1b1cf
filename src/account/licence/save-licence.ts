import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { practitionerLicenseErrorOf } from '#core/persona/persona-errors.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi, useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { type LicenseProfession, readPractitionerVerification } from './licence.ts'

/**
 * "saved"; "needless": the service wants no number, or has verified one meanwhile; "left": somebody
 * else is signed in by now, and hears nothing of it.
 */
type Outcome = 'saved' | 'needless' | 'left'

/** A number that the service has in hand, or has accepted. */
function holdsLicense(account: IdentityMe, profession: string, number: string): boolean {
  const verification = readPractitionerVerification(account)
  return (
    account.profession === profession &&
    verification?.licenseNumber === number &&
    (verification.status === 'pending' || verification.status === 'verified')
  )
}

/** Fails with a `PractitionerLicenseError` where the service names a reason. */
export async function saveLicense(
  profession: LicenseProfession,
  licenseNumber: string,
): Promise<Outcome> {
  const token = useAuthStore.getState().token ?? ''
  const isSamePerson = samePersonCheck()
  let outcome: Outcome = 'saved'
  try {
    await authApi.submitPractitionerLicense(token, { profession, licenseNumber })
  } catch (failure) {
    const refusal = practitionerLicenseErrorOf(failure)
    if (
      refusal?.code === 'PRACTITIONER_LICENSE_NOT_REQUIRED' ||
      refusal?.code === 'PRACTITIONER_LICENSE_ALREADY_VERIFIED'
    ) {
      outcome = 'needless'
    } else {
      // Perhaps only the answer was lost.
      const held = !refusal && (await authApi.getMe(token).catch(() => null))
      if (!held || !holdsLicense(held, profession, licenseNumber)) throw refusal ?? failure
    }
  }
  if (!isSamePerson()) return 'left'
  if (outcome === 'saved') {
    // At once: the next read may take long, or fail, and the notice would still ask for the number.
    queryClient.setQueryData<IdentityMe>(
      identityMeQueryKey,
      (me) =>
        me && {
          ...me,
          profession,
          practitionerVerification: {
            ...me.practitionerVerification,
            status: 'pending',
            licenseNumber,
          },
        },
    )
  }
  void invalidateIdentityMe()
  return outcome
}
