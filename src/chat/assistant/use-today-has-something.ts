import { useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { apiClient } from '#core/http/api-client.ts'
import { readTodayHasSomething } from './today-has-something.ts'

const FRESH_MS = 60_000

/** False until it is known; asks nothing while disabled. */
export function useTodayHasSomething(enabled: boolean): boolean {
  const isAsked = enabled && featureFlags.skills()
  const { data } = useQuery({
    queryKey: queryKeys.today.hasSomething(),
    queryFn: () => readTodayHasSomething(apiClient),
    enabled: isAsked,
    staleTime: FRESH_MS,
    retry: false,
  })
  return isAsked && data === true
}
