import { useIdentityMe } from '#core/cache/identity.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { Persona } from '#core/persona/model.ts'
import { type PendingDeletion, pendingDeletionFor } from './pending-deletions.ts'

export function usePendingDeletion(persona: Persona): PendingDeletion | undefined {
  return pendingDeletionFor(useIdentityMe().data, persona)
}

/** Another persona of the account is left once this one has gone. */
export function useOtherStays(persona: Persona): boolean {
  const { data: me } = useIdentityMe()
  const { personas } = usePersonas()
  return personas.some((held) => held !== persona && !pendingDeletionFor(me, held))
}
