import { readCentreInvitations } from '#account/family/centre-invitations.ts'
import { authBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient, HttpOptions } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { listOf } from '#lib/readers.ts'
import { cutToLetters } from '#lib/text-lines.ts'
import { mapFamilyConnectionError } from './errors.ts'
import {
  centreRequestLimits,
  type DeclineReason,
  normalizeConnection,
  normalizeListing,
  normalizeRequest,
} from './records.ts'

export function createFamilyConnectionsApi(base: string, http: HttpClient) {
  const read = async (path: string, options?: HttpOptions) =>
    (await http.get(`${base}/family/${path}`, options)).data
  const write = async (path: string, body?: object) =>
    (await http.post(`${base}/family/${path}`, body).catch(mapFamilyConnectionError)).data

  return {
    connections: async () => listOf(await read('connections'), normalizeConnection),

    async endConnection(id: string): Promise<void> {
      await write(`connections/${pathSegment(id)}/end`)
    },

    invitations: () => readCentreInvitations(base, http),

    acceptInvitation: async (id: string) =>
      normalizeConnection(await write(`invitations/${pathSegment(id)}/accept`)),

    async declineInvitation(id: string, why: { reason: DeclineReason; note?: string }) {
      const note = cutToLetters(why.note ?? '', centreRequestLimits.declineNote)
      const body = { reason: why.reason, ...(note && { note }) }
      await write(`invitations/${pathSegment(id)}/decline`, body)
    },

    searchClinics: async (text: string) =>
      listOf(await read('clinics', { params: { q: text.trim() || undefined } }), normalizeListing),

    async createRequest(request: { clinicId: string; message?: string }) {
      const message = cutToLetters(request.message ?? '', centreRequestLimits.requestMessage)
      const body = { clinicId: request.clinicId, ...(message && { message }) }
      return normalizeRequest(await write('clinic-requests', body))
    },

    requests: async () => listOf(await read('clinic-requests'), normalizeRequest),

    async withdrawRequest(id: string): Promise<void> {
      await write(`clinic-requests/${pathSegment(id)}/withdraw`)
    },
  }
}

export const familyConnectionsApi = createFamilyConnectionsApi(authBaseUrl, apiClient)
