import { clinicApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { fieldsOf, listOf } from '#lib/readers.ts'
import { type ClinicProfile, normalizeClinicProfile } from './clinic-profile.ts'

const CLINIC_ID = /^[A-Za-z0-9_-]{1,64}$/
/** The directory refuses to be asked for more at once. */
const MOST_IDS = 50

export function createClinicDirectoryApi(clinicBase: string, http: HttpClient) {
  const directory = `${clinicBase}/v1/family-directory/clinics`
  const isConfigured = () => clinicBase !== ''
  const canAskFor = (id: string) => isConfigured() && CLINIC_ID.test(id)

  return {
    isConfigured,

    async profilesFor(clinicIds: readonly string[]): Promise<Map<string, ClinicProfile>> {
      const ids = [...new Set(clinicIds)].filter(canAskFor).slice(0, MOST_IDS).join(',')
      if (!ids) return new Map()
      const { data } = await http.get(directory, { params: { ids }, skipRefresh: true })
      const profiles = listOf(fieldsOf(data).clinics, normalizeClinicProfile)
      return new Map(profiles.map((profile) => [profile.clinicId, profile]))
    },

    async profileOf(clinicId: string): Promise<ClinicProfile | null> {
      if (!canAskFor(clinicId)) return null
      try {
        const { data } = await http.get(`${directory}/${clinicId}`, { skipRefresh: true })
        return normalizeClinicProfile(data)
      } catch (failure) {
        if (statusOf(failure) === 404) return null
        throw failure
      }
    },
  }
}

export const clinicDirectoryApi = createClinicDirectoryApi(clinicApiBaseUrl, apiClient)
