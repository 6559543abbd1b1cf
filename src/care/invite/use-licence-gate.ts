import { useEffect } from 'react'
import { pendingVerificationStatus } from '#account/licence/licence.ts'
import { OWN, unsentLicense } from '#account/licence/unsent-licence.ts'
import { useIdentityMe } from '#core/cache/identity.ts'

/** Whether the practitioner may use codes. Where the account cannot be read, the service decides. */
export function useLicenceGate(): 'unknown' | 'locked' | 'open' {
  const { data: account, isFetched, isPaused } = useIdentityMe()
  const isLocked = pendingVerificationStatus(account) !== null
  const isSettled = account !== undefined && !isLocked
  // After the verification, no form is left that could show a licence number that was half typed.
  useEffect(() => (isSettled ? unsentLicense.discard(OWN) : undefined), [isSettled])
  if (!account && !isFetched && !isPaused) return 'unknown'
  return isLocked ? 'locked' : 'open'
}
