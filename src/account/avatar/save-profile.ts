import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { authApi } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import type { Write } from '#core/writes/create-writes.ts'

export type ProfileChange =
  { displayName: string } | { avatarUrl: string | null } | { profession: string }

/** Whether a write that got no answer was made all the same. */
async function isInProfile(token: string, change: ProfileChange): Promise<boolean> {
  const held = await authApi.getMe(token)
  if ('profession' in change) return held.profession === change.profession
  return 'displayName' in change
    ? held.displayName === change.displayName
    : (held.avatarUrl ?? null) === change.avatarUrl
}

/** Shows a saved change wherever the account is shown: the next read may take long, or fail. */
export function showInProfile(change: ProfileChange): void {
  queryClient.setQueryData<IdentityMe>(identityMeQueryKey, (me) => me && { ...me, ...change })
}

/** Changes the account's name or profession. */
export const profileWrite = <Words>(
  token: string,
  change: ProfileChange,
  carries: Words,
): Write<ProfileChange, void, Words> => ({
  carries,
  second: 'nothing',
  send: () => authApi.updateMe(token, change).then(() => change),
  find: async () => (await isInProfile(token, change)) && change,
  // The account is read again after a refusal too: one over the licence says that a number is needed by now.
  refresh: invalidateIdentityMe,
})

export async function savePhoto(token: string, avatarUrl: string | null): Promise<void> {
  const isSamePerson = samePersonCheck()
  const change = { avatarUrl }
  try {
    await authApi.updateMe(token, change)
  } catch (error) {
    // Perhaps only the answer was lost.
    if (!(await isInProfile(token, change).catch(() => false))) throw error
  }
  if (!isSamePerson()) return
  showInProfile(change)
  void invalidateIdentityMe()
}
