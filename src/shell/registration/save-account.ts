import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi, refreshAccessToken } from '#core/session/page-session.ts'

/** Gives the signed-in account its name and country. */
export async function saveAccount(
  token: string,
  { firstName, lastName, country }: { firstName: string; lastName: string; country: string },
): Promise<void> {
  const changes = { firstName, lastName, displayName: `${firstName} ${lastName}`.trim(), country }
  await authApi.updateMe(token, changes)
  try {
    // The token carries the name too, for those who are called.
    await refreshAccessToken({ silent: true })
  } catch {
    console.warn(
      '[account-setup] profile saved, token reissue failed — the name will catch up at the next refresh or reload',
    )
  }
  // At once: the guard of the next page would send a nameless account back here.
  queryClient.setQueryData<IdentityMe>(identityMeQueryKey, (me) => me && { ...me, ...changes })
  void invalidateIdentityMe()
}
