import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { practitionerLicenseErrorOf } from '#core/persona/persona-errors.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi, useAuthStore } from '#core/session/page-session.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { type LicenseProfession, readPractitionerVerification } from './licence.ts'

export interface TypedLicense {
  profession: LicenseProfession
  number: string
}

/** "needless": the service wants no number, or has verified one meanwhile. */
export type LicenseOutcome = 'saved' | 'needless'

async function send({ profession, number }: TypedLicense): Promise<LicenseOutcome> {
  const token = useAuthStore.getState().token ?? ''
  try {
    await authApi.submitPractitionerLicense(token, { profession, licenseNumber: number })
    return 'saved'
  } catch (failure) {
    const code = practitionerLicenseErrorOf(failure)?.code
    const isNeedless =
      code === 'PRACTITIONER_LICENSE_NOT_REQUIRED' ||
      code === 'PRACTITIONER_LICENSE_ALREADY_VERIFIED'
    if (isNeedless) return 'needless'
    throw failure
  }
}

/** Whether the service has this number in hand, or has accepted it. */
async function find({ profession, number }: TypedLicense): Promise<LicenseOutcome | null> {
  const account = await authApi.getMe(useAuthStore.getState().token ?? '')
  const verification = readPractitionerVerification(account)
  const isHeld =
    account.profession === profession &&
    verification?.licenseNumber === number &&
    (verification.status === 'pending' || verification.status === 'verified')
  return isHeld ? 'saved' : null
}

export const licenseWrite = (typed: TypedLicense): Write<LicenseOutcome, void, TypedLicense> => ({
  carries: typed,
  second: 'nothing',
  send: () => send(typed),
  find: () => find(typed),
  refresh: invalidateIdentityMe,
})

/** Shows a saved number as under review: the next read may take long, or fail, and would still ask for it. */
export function showLicense({ profession, number: licenseNumber }: TypedLicense): void {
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
