/*
 * Shows the public profiles of centres, several by their ids or one alone, to any caller with a
 * token.
 */
import { type Centre, createCentreStore, notFound } from '../centres/store.ts'
import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { BY_ID } from '../journey/store.ts'

/**
 * One id and up to 49 more, each after a comma. An empty part, as in "a,,b", is refused.
 */
const ids = text(/^[\w-]{1,64}(,[\w-]{1,64}){0,49}$/, 'must be 1 to 50 ids between commas')

/** What centres tell everybody about themselves. */
export function createDirectory(ground: Ground) {
  const { centres } = createCentreStore(ground)

  // An unknown, an inactive and a profileless centre all give undefined, so callers can't tell
  // them apart.
  const profileOf = (centre: Centre | undefined) =>
    centre?.profile && centre.isActive
      ? { clinicId: centre.id, displayName: centre.name, ...centre.profile }
      : undefined

  return [
    route('GET', '/v1/family-directory/clinics', { bearer: true, query: { ids } }, ({ query }) => ({
      clinics: query.ids.split(',').flatMap((id) => profileOf(centres.find(id)) ?? []),
    })),

    route('GET', '/v1/family-directory/clinics/:id', BY_ID, ({ params }) => {
      const profile = profileOf(centres.find(params.id))
      if (!profile) throw notFound()
      return profile
    }),
  ]
}
