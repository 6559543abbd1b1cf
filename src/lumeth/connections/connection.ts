import i18next from 'i18next'
import { lookUp } from '#lib/look-up.ts'
import { toast } from '#ui/toast.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethConnection } from '../api/records.ts'
import type { Action } from '../use-action.ts'

const STATUSES = {
  accepted: 'accepted',
  connected: 'accepted',
  requested: 'requested',
  pending: 'requested',
  declined: 'declined',
  rejected: 'declined',
} as const

export const normaliseConnectionStatus = (raw: string) => lookUp(STATUSES, raw) ?? null

interface Change {
  send(id: string): Promise<unknown>
  hasLeft(row: LumethConnection, id: string): boolean
}

const is = ({ status }: LumethConnection, ...wanted: unknown[]) =>
  wanted.includes(normaliseConnectionStatus(status))

const CHANGES = {
  request: {
    send: lumethApi.requestConnection,
    hasLeft: (row, personId) => row.personId === personId && is(row, 'requested', 'accepted'),
  },
  accept: {
    send: lumethApi.acceptConnection,
    hasLeft: (row, id) => row.id === id && is(row, 'accepted'),
  },
  decline: {
    send: lumethApi.declineConnection,
    hasLeft: (row, id) => row.id === id && is(row, 'declined'),
  },
} satisfies Record<string, Change>

export type ConnectionVerb = keyof typeof CHANGES

/**
 * Tells whether it was done, and the person if it was not. `id` is the other family's child for a
 * request, and the connection for an answer.
 */
export async function changeConnection(
  { checked, isSamePerson }: Action,
  verb: ConnectionVerb,
  id: string | null,
): Promise<boolean> {
  const { send, hasLeft }: Change = CHANGES[verb]
  const outcome =
    id &&
    (await checked(
      () => send(id),
      async () => (await lumethApi.connections()).find((row) => hasLeft(row, id)) ?? null,
    ))
  const kind = outcome ? outcome.kind : 'failed'
  if (kind !== 'saved' && isSamePerson()) {
    toast.error(
      i18next.t(kind === 'unsure' ? 'care.unsure' : 'card.actionFailed', { ns: 'lumeth' }),
    )
  }
  return kind === 'saved'
}
