import { useTranslation } from 'react-i18next'
import { readAgain } from '#core/cache/read-again.ts'
import { lookUp } from '#lib/look-up.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethConnection } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'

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

/** What can be done about one family, given by its child. `onDone` hears it also when it is found late. */
export function useConnection(personId: string, onDone?: (verb: ConnectionVerb) => void) {
  const { t } = useTranslation('lumeth')
  const { write, isBusy } = useWrite<unknown, ConnectionVerb>(`connection ${personId}`, {
    about: t('connections.title'),
    failed: t('card.actionFailed'),
    onSaved: ({ carries }) => onDone?.(carries),
    hasNoPlace: true,
  })

  /** `id` is the other family's child for a request, and the connection for an answer. */
  function change(verb: ConnectionVerb, id: string | null): Promise<void> {
    const { send, hasLeft }: Change = CHANGES[verb]
    return write({
      carries: verb,
      second: 'nothing',
      known() {
        if (id === null) throw new Error('The card names no connection')
      },
      send: () => send(id ?? ''),
      find: async () => (await lumethApi.connections()).find((row) => hasLeft(row, id ?? '')),
      // Also after a refusal: the other parent may have answered first.
      refresh: () => readAgain(lumethKeys.families),
    })
  }

  return { busy: isBusy, change }
}
