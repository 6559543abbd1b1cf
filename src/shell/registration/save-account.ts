import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { SessionEndedError } from '#core/session/auth-errors.ts'
import { authApi, refreshAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'

/** Gives the signed-in account its name and country. */
export async function saveAccount(
  token: string,
  { firstName, lastName, country }: { firstName: string; lastName: string; country: string },
): Promise<void> {
  const changes = { firstName, lastName, displayName: `${firstName} ${lastName}`.trim(), country }
  const isSamePerson = samePersonCheck()
  await authApi.updateMe(token, changes)
  try {
    // The token carries the name too, for those who are called.
    if (isSamePerson()) await refreshAccessToken({ silent: true })
  } catch {
    console.warn(
      '[account-setup] profile saved, token reissue failed — the name will catch up at the next refresh or reload',
    )
  }
  if (!isSamePerson()) throw new SessionEndedError('Whoever gave their name has signed out')
  // At once: the guard of the next page would send a nameless account back here.
  queryClient.setQueryData<IdentityMe>(identityMeQueryKey, (me) => me && { ...me, ...changes })
  void invalidateIdentityMe()
}
