import { useQuery } from '@tanstack/react-query'
import { journeyApi } from '#account/child/journey-api.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { useToday } from '#ui/time/use-today.ts'

const FRESH_MS = 60_000

/** Whether there is something to do today for the family's first child. */
async function readTodayHasSomething(): Promise<boolean> {
  const isSamePerson = samePersonCheck()
  const [child] = await journeyApi.myPersons()
  if (!child) return false
  // Most chats never ask, and need not wait for this client.
  const { skillsApi } = await import('#skills/api/skills-api.ts')
  const profile = isSamePerson() && (await skillsApi.findProfile(child.id))
  if (!profile || !isSamePerson()) return false
  const { practices, nextSteps } = await skillsApi.today(profile.id)
  return practices.length > 0 || nextSteps.length > 0
}

/** Whether there is something to do today; false until that is known. Asks nothing while disabled. */
export function useTodayHasSomething(enabled: boolean): boolean {
  const isAsked = enabled && featureFlags.skills()
  const today = useToday()
  const { data } = useQuery({
    queryKey: [...queryKeys.today.hasSomething(), today],
    queryFn: readTodayHasSomething,
    enabled: isAsked,
    staleTime: FRESH_MS,
    retry: false,
  })
  return isAsked && data === true
}
