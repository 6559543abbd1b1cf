import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'

type ProfileChange = { displayName: string } | { avatarUrl: string | null } | { profession: string }

/** For a write that got no answer. */
export async function isInProfile(token: string, change: ProfileChange): Promise<boolean> {
  const held = await authApi.getMe(token)
  if ('profession' in change) return held.profession === change.profession
  return 'displayName' in change
    ? held.displayName === change.displayName
    : (held.avatarUrl ?? null) === change.avatarUrl
}

/** Changes the account's name, photo or profession, and shows that wherever the account is shown. */
export async function saveProfile(token: string, change: ProfileChange): Promise<void> {
  const isSamePerson = samePersonCheck()
  try {
    await authApi.updateMe(token, change)
  } catch (error) {
    // Perhaps only the answer was lost.
    if (!(await isInProfile(token, change).catch(() => false))) throw error
  }
  if (!isSamePerson()) return
  // At once: the next read may take long, or fail.
  queryClient.setQueryData<IdentityMe>(identityMeQueryKey, (me) => me && { ...me, ...change })
  void invalidateIdentityMe()
}
