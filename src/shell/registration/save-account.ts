import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi, currentAccessToken, refreshAccessToken } from '#core/session/page-session.ts'

export interface AccountProfile {
  firstName: string
  lastName: string
  country: string
}

const changesFor = ({ firstName, lastName, country }: AccountProfile) => ({
  firstName,
  lastName,
  displayName: `${firstName} ${lastName}`.trim(),
  country,
})

/** Gives the signed-in account its name and country. */
export const saveAccount = (token: string, profile: AccountProfile) =>
  authApi.updateMe(token, changesFor(profile))

/** Whether the account has this name and country. */
export async function hasAccount(profile: AccountProfile): Promise<boolean> {
  const held = await authApi.getMe(currentAccessToken() ?? '')
  const { displayName, country } = changesFor(profile)
  return held.displayName === displayName && held.country === country
}

/** Shows the name everywhere, once the service has it. */
export function showAccount(profile: AccountProfile): void {
  // At once: the guard of the next page would send a nameless account back here.
  queryClient.setQueryData<IdentityMe>(
    identityMeQueryKey,
    (me) => me && { ...me, ...changesFor(profile) },
  )
  void invalidateIdentityMe()
  // The token carries the name too, for those who are called.
  refreshAccessToken({ silent: true }).catch(() =>
    console.warn(
      '[account-setup] profile saved, token reissue failed — the name will catch up at the next refresh or reload',
    ),
  )
}
