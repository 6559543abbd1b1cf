import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { journeyApi } from '#account/child/journey-api.ts'
import type { FactSuggestion } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryKeys } from '#core/cache/query-keys.ts'

const keys = queryKeys.journey

/** What the overview shows. Each read lands by itself, and one that fails leaves what is shown. */
export function useLivingProfile(personId: string) {
  const cache = useQueryClient()
  const overview = useQuery({
    ...AT_ONCE,
    queryKey: keys.overview(personId),
    queryFn: () => journeyApi.profileOverview(personId),
  })
  const status = useQuery({
    ...AT_ONCE,
    queryKey: keys.medicationStatus(personId),
    queryFn: () => journeyApi.medicationStatus(personId),
  })
  const suggestionsKey = keys.suggestions(personId)
  const suggestions = useQuery({
    ...AT_ONCE,
    queryKey: suggestionsKey,
    queryFn: () => journeyApi.factSuggestions(personId),
  })
  /** The answered suggestions, kept beside the list: a read that overtakes an answer still names them. */
  const [answered, setAnswered] = useState<readonly string[]>([])

  const reload = () =>
    Promise.all(
      [keys.overview(personId), keys.medicationStatus(personId), suggestionsKey].map((queryKey) =>
        cache.invalidateQueries({ queryKey }),
      ),
    )

  async function answer(id: string, verb: 'accept' | 'decline') {
    const arrange = (order: (own: FactSuggestion[], rest: FactSuggestion[]) => FactSuggestion[]) =>
      cache.setQueryData<FactSuggestion[]>(
        suggestionsKey,
        (held) =>
          held &&
          order(
            held.filter((one) => one.id === id),
            held.filter((one) => one.id !== id),
          ),
      )
    setAnswered((ids) => [...ids, id])
    try {
      await journeyApi.answerSuggestion(id, verb)
      arrange((_, rest) => rest)
      if (verb === 'accept') void reload()
    } catch {
      // The answer may have arrived, or the other parent has given one: then the suggestion stays away.
      await reload()
      arrange((own, rest) => [...own, ...rest])
      setAnswered((ids) => ids.filter((other) => other !== id))
    }
  }

  return {
    overview: overview.data,
    isLoading: overview.isFetching,
    status: status.data,
    isOld: overview.isRefetchError || status.isRefetchError,
    suggestions: (suggestions.data ?? []).filter(({ id }) => !answered.includes(id)),
    reload: () => void reload(),
    answer,
  }
}

export type LivingProfile = ReturnType<typeof useLivingProfile>
