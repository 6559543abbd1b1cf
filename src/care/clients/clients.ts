import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import type { ListedProfile } from '#skills/api/records.ts'
import { skillsApi } from '#skills/api/skills-api.ts'

/** The children whose families have let this practitioner in; their own child is none of them. */
export async function listPractitionerClients(): Promise<ListedProfile[]> {
  return (await skillsApi.listProfiles())
    .filter(({ access }) => access.role === 'practitioner')
    .map((client) => ({
      ...client,
      displayName: withoutDirectionOverrides(client.displayName).trim(),
    }))
}
