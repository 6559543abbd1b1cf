/*
 * Narrows the query for clinic access to one of four states, so a caller gets the clinic, the zone
 * and the user only when they are ready.
 */
import { useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { profile } from '#core/config/profile.ts'
import { loadClinicAccess } from './clinic-api.ts'
import type { ClinicMembership } from './records.ts'

export const CLINIC_TODAY_PATH = '/practitioner/clinic'

type ClinicAccessState =
  | { status: 'loading' | 'hidden' }
  | { status: 'failed'; retry: () => unknown }
  | { status: 'ready'; uid: string; clinic: ClinicMembership; timezone: string }

export function useClinicAccess(): ClinicAccessState {
  const { data, isLoading, isError, refetch } = useQuery({
    queryKey: queryKeys.clinic.access,
    queryFn: () => loadClinicAccess(),
    enabled: profile.clinicSection,
    staleTime: 5 * 60_000,
    retry: 1,
    // Without a network it would wait, behind a skeleton that never ends.
    networkMode: 'always',
  })
  // Data read earlier outlives a failed refetch: this state is only for a failure with nothing to
  // show.
  if (isError && data === undefined) return { status: 'failed', retry: refetch }
  // A disabled query isn't loading, and null data is an answer too, so both end as hidden.
  if (!data) return { status: isLoading ? 'loading' : 'hidden' }
  return { status: 'ready', uid: data.uid, clinic: data.clinics[0], timezone: data.timezone }
}
