import { useQuery } from '@tanstack/react-query'
import type { TFunction } from 'i18next'
import { professionLabel } from '#account/licence/specialties.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { familyCareApi } from '../api/clients.ts'
import type { CareConnection } from '../api/records.ts'

/** A child's connections. With `fresh`, they are read whenever the screen is shown. */
export function useFamilyCareConnections(childRef: string, { fresh = false } = {}) {
  const { staleTime, ...atOnce } = AT_ONCE
  return useQuery({
    ...atOnce,
    ...(fresh && { staleTime }),
    queryKey: queryKeys.care.familyConnections(childRef),
    queryFn: () => familyCareApi.connections(childRef),
  })
}

/** Empties the family's lists after a change: merely stale ones would deny it until a read gets through. */
export function forgetFamilyCare(): Promise<void> {
  return queryClient.resetQueries({ queryKey: queryKeys.care.family })
}

/** A practitioner can be connected both by a code and through a centre. */
export function keepsAccessWithout(
  { id, practitioner }: CareConnection,
  all: readonly CareConnection[] = [],
): boolean {
  return (
    practitioner !== null &&
    all.some(
      (one) =>
        one.id !== id && one.status === 'active' && one.practitioner?.uid === practitioner.uid,
    )
  )
}

export function careConnectionName(t: TFunction<'care'>, { practitioner, access }: CareConnection) {
  return practitioner?.displayName ?? access.label ?? t('family.someTherapist')
}

export function careConnectionSubtitle(
  t: TFunction<'care'>,
  auth: TFunction<'auth'>,
  { practitioner, access }: CareConnection,
): string {
  const words = new Set([access.label, professionLabel(auth, practitioner?.profession)])
  return [...words].flatMap((word) => (word ? isolated(word) : [])).join(t('access.listJoin'))
}
