import { type Persona, personaFromApc } from '#core/persona/model.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { fieldsOf, listOf, textOf } from '#lib/readers.ts'

export interface PendingDeletion {
  persona: Persona | 'account'
  /** When it becomes final, as an ISO instant. */
  scheduledFor: string
}

type Account = Pick<IdentityMe, 'pendingDeletions'>

function readPendingDeletion(entry: unknown): PendingDeletion | null {
  const fields = fieldsOf(entry)
  const persona = fields.persona === 'account' ? 'account' : personaFromApc(textOf(fields.persona))
  const scheduledFor = textOf(fields.scheduledFor)
  return persona && scheduledFor ? { persona, scheduledFor } : null
}

export function parsePendingDeletions(value: unknown): PendingDeletion[] {
  return listOf(value, readPendingDeletion)
}

/** The deletion of the whole account counts for both personas. */
export function pendingDeletionFor(
  me: Account | undefined,
  persona: Persona,
): PendingDeletion | undefined {
  const pending = parsePendingDeletions(me?.pendingDeletions)
  return (
    pending.find((entry) => entry.persona === persona) ??
    pending.find((entry) => entry.persona === 'account')
  )
}

export function withPendingDeletion<Me extends Account>(
  me: Me | undefined,
  entry: PendingDeletion,
): Me | undefined {
  const others = parsePendingDeletions(me?.pendingDeletions).filter(
    ({ persona }) => persona !== entry.persona,
  )
  return me && { ...me, pendingDeletions: [...others, entry] }
}

export function withoutPendingDeletions<Me extends Account>(
  me: Me | undefined,
  persona: Persona,
): Me | undefined {
  const others = parsePendingDeletions(me?.pendingDeletions).filter(
    (entry) => entry.persona !== persona && entry.persona !== 'account',
  )
  return me && { ...me, pendingDeletions: others }
}

/** The last persona that stays takes the account with it. */
export function deletionRowLabelKey(persona: Persona, otherStays: boolean) {
  if (!otherStays) return 'p8b.delRow'
  return persona === 'practitioner' ? 'deletion.rowPractitioner' : 'deletion.rowFamily'
}
