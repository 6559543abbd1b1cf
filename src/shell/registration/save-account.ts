import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { SessionEndedError } from '#core/session/auth-errors.ts'
import { authApi, refreshAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'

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

/** Shows the name everywhere, once the service has it. */
async function showAccount(profile: AccountProfile, isSamePerson: () => boolean): Promise<void> {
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
  queryClient.setQueryData<IdentityMe>(
    identityMeQueryKey,
    (me) => me && { ...me, ...changesFor(profile) },
  )
  void invalidateIdentityMe()
}

/** Gives the signed-in account its name and country. */
export async function saveAccount(token: string, profile: AccountProfile): Promise<void> {
  const isSamePerson = samePersonCheck()
  await authApi.updateMe(token, changesFor(profile))
  await showAccount(profile, isSamePerson)
}

/** Whether the account has its name all the same, after a try that got no answer. */
export async function findAccount(token: string, profile: AccountProfile): Promise<true | null> {
  const isSamePerson = samePersonCheck()
  const held = await authApi.getMe(token)
  const { displayName, country } = changesFor(profile)
  if (held.displayName !== displayName || held.country !== country) return null
  await showAccount(profile, isSamePerson)
  return true
}
