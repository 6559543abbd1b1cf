import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import type { ListedProfile } from '#skills/api/records.ts'
import { skillsApi } from '#skills/api/skills-api.ts'
import { drafts, placeOfDraft } from '#skills/step/practitioner/drafts.ts'

/** The children whose families have let this practitioner in; their own child is none of them. */
export async function listPractitionerClients(): Promise<ListedProfile[]> {
  return (await skillsApi.listProfiles())
    .filter(({ access }) => access.role === 'practitioner')
    .map((client) => ({
      ...client,
      displayName: withoutDirectionOverrides(client.displayName).trim(),
    }))
}

/** Needs the whole list to tell who has gone: asked about one child, a gateway may say "not found" too. */
export function discardFormerDrafts(clients: readonly ListedProfile[]): void {
  drafts.discardSettled((subject) => {
    const { profileId } = placeOfDraft(subject)
    return !clients.some(({ id }) => id === profileId)
  })
}
