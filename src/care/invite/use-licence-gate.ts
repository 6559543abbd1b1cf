import { pendingVerificationStatus } from '#account/licence/licence.ts'
import { useIdentityMe } from '#core/cache/identity.ts'

/** Whether the practitioner may use codes. Where the account cannot be read, the service decides. */
export function useLicenceGate(): 'unknown' | 'locked' | 'open' {
  const { data: account, isFetched, isPaused } = useIdentityMe()
  if (!account && !isFetched && !isPaused) return 'unknown'
  return pendingVerificationStatus(account) ? 'locked' : 'open'
}
