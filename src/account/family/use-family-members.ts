import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { familyMembersApi } from './family-members.ts'

const queryKey = queryKeys.familyMembers.all

export function useFamilyMembers(enabled = true) {
  return useQuery({
    queryKey,
    queryFn: familyMembersApi.list,
    enabled,
    staleTime: 30_000,
    retry: false,
  })
}

/** How many people wait for an answer; null until that is known. */
export function usePendingFamilyInvitationCount(): number | null {
  const { data } = useFamilyMembers(featureFlags.familyMembers())
  return data?.invitations.length ?? null
}

/** Has the members and invitations read again, after a change. */
export function useInvalidateFamilyMembers() {
  const cache = useQueryClient()
  return useCallback(() => cache.invalidateQueries({ queryKey }), [cache])
}
