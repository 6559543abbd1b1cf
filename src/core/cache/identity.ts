import { useQuery } from '@tanstack/react-query'
import { fieldsOf } from '#lib/readers.ts'
import { authApi, useAuthStore } from '../session/page-session.ts'
import { queryClient } from './query-client.ts'

export const identityMeQueryKey = ['identity', 'me'] as const

/** The signed-in account. */
export function useIdentityMe() {
  const token = useAuthStore((state) => state.token)
  return useQuery({
    queryKey: identityMeQueryKey,
    queryFn: () => authApi.getMe(useAuthStore.getState().token ?? ''),
    enabled: token !== null,
    staleTime: 60_000,
  })
}

export function invalidateIdentityMe(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: identityMeQueryKey })
}

// The old token may be why the account could not be read.
useAuthStore.subscribe((now, before) => {
  if (!now.token || now.token === before.token) return
  if (queryClient.getQueryState(identityMeQueryKey)?.status === 'error') void invalidateIdentityMe()
})

/** Notifications of the result of a practitioner's review, which the account shows. */
const PRACTITIONER_REVIEW_PUSH_TYPES: readonly unknown[] = [
  'account.practitioner_verified',
  'account.practitioner_rejected',
]

export function invalidateIdentityOnPush(data: unknown): void {
  if (PRACTITIONER_REVIEW_PUSH_TYPES.includes(fieldsOf(data).type)) void invalidateIdentityMe()
}
