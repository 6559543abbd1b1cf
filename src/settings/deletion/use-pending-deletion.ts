import { useIdentityMe } from '#core/cache/identity.ts'
import type { Persona } from '#core/persona/model.ts'
import { type PendingDeletion, pendingDeletionFor } from './pending-deletions.ts'

export function usePendingDeletion(persona: Persona): PendingDeletion | undefined {
  return pendingDeletionFor(useIdentityMe().data, persona)
}
