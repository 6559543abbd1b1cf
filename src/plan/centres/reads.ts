import { queryOptions, useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { familyConnectionsApi } from './family-connections-api.ts'

export const connectionsQuery = queryOptions({
  queryKey: queryKeys.family.connections(),
  queryFn: () => familyConnectionsApi.connections(),
})

export const requestsQuery = queryOptions({
  queryKey: queryKeys.family.requests(),
  queryFn: () => familyConnectionsApi.requests(),
})

/** An empty `search` lists every centre. */
export const listingsQuery = (search: string) =>
  queryOptions({
    queryKey: queryKeys.family.clinics(search),
    queryFn: () => familyConnectionsApi.searchClinics(search),
  })

/** A centre can be shown, and asked, without its profile: nobody waits for a second try. */
export const PROFILE_READ = { staleTime: 4 * 60_000, retry: false }

export type ClinicRelation = 'connected' | 'requested' | 'none'

export function useClinicRelation(): (clinicId: string) => ClinicRelation {
  const connections = useQuery(connectionsQuery).data ?? []
  const requests = useQuery(requestsQuery).data ?? []
  return (id) => {
    if (connections.some((one) => one.clinicId === id && one.state === 'accepted'))
      return 'connected'
    const isAsked = requests.some((one) => one.clinicId === id && one.status === 'pending')
    return isAsked ? 'requested' : 'none'
  }
}
