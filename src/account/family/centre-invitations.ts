import { queryOptions, useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { authBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { trimmedName } from '#lib/direction-overrides.ts'
import { type Fields, fieldsOf, listOf, nonBlankTextOrNull as text } from '#lib/readers.ts'

/** What a connection, an invitation and a request all have. */
export interface AboutCentre {
  id: string
  clinicId: string
  clinicName: string
}

export interface ClinicInvitation extends AboutCentre {
  /** The child's name as the centre knows it, or empty. */
  patientDisplayName: string
  note: string | null
  expiresAt: string
  createdAt: string
}

export function aboutCentre(row: Fields): AboutCentre | null {
  const clinic = fieldsOf(row.clinic)
  const [id, clinicId] = [text(row.id), text(clinic.id)]
  return id && clinicId ? { id, clinicId, clinicName: trimmedName(clinic.name) ?? clinicId } : null
}

function normalizeInvitation(value: unknown): ClinicInvitation | null {
  const row = fieldsOf(value)
  const about = aboutCentre(row)
  const expiresAt = text(row.expiresAt)
  if (!about || !expiresAt) return null
  return {
    ...about,
    patientDisplayName: trimmedName(row.patientDisplayName) ?? '',
    note: text(row.note),
    expiresAt,
    createdAt: text(row.createdAt) ?? expiresAt,
  }
}

/** The menus count these invitations on every page, so they are read without the rest of the centres. */
export async function readCentreInvitations(base = authBaseUrl, http = apiClient) {
  return listOf((await http.get(`${base}/family/invitations`)).data, normalizeInvitation)
}

export const centreInvitationsQuery = queryOptions({
  queryKey: queryKeys.family.invitations(),
  queryFn: () => readCentreInvitations(),
})

/** How many centres wait for an answer; null until that is known. */
export function usePendingInvitationCount(): number | null {
  return useQuery({ ...centreInvitationsQuery, staleTime: 60_000 }).data?.length ?? null
}
