import { deviceStorage, readStoredRecord } from '#core/page/storage.ts'
import { isSessionOfDevice } from '#core/session/same-person.ts'
import { textsOf } from '#lib/readers.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import type { ClientSortOrder } from './order.ts'

/** Goes with the session, together with the other stored values of the signed-in person. */
const STORAGE_KEY = 'quorel_practitioner_clients_places'

/** The clients' ids as this order last had them; null when nobody knows. */
export function readKeptIds(order: ClientSortOrder): string[] | null {
  const ids = textsOf(readStoredRecord(deviceStorage, STORAGE_KEY)?.[order])
  return ids.length > 0 ? ids : null
}

export function keepIds(order: ClientSortOrder, clients: readonly { id: string }[]): void {
  if (!isSessionOfDevice()) return
  const ids = clients.map(({ id }) => id)
  const others = readStoredRecord(deviceStorage, STORAGE_KEY)
  deviceStorage.write(STORAGE_KEY, JSON.stringify({ ...others, [order]: ids }))
}

/** The clients in the order of these ids; whoever is not among them follows. */
export function inOrderOf<Client extends { id: string }>(
  ids: readonly string[],
  clients: readonly Client[],
): Client[] {
  const places = new Map(ids.map((id, place) => [id, place]))
  const placeOf = ({ id }: Client) => places.get(id) ?? ids.length
  return [...clients].sort((one, other) => placeOf(one) - placeOf(other))
}

/** Clients of whom nothing could be read stay at their kept places; the others share the rest, as sorted. */
export function sortKnown<Client extends { id: string }>(
  sorted: readonly Client[],
  keptIds: readonly string[],
  isKnown: (id: string) => boolean,
): Client[] {
  const known = sorted.filter(({ id }) => isKnown(id)).values()
  return inOrderOf(keptIds, sorted).map((client) =>
    isKnown(client.id) ? (known.next().value ?? client) : client,
  )
}

export interface PlacedClient extends SkillsProfile {
  /** Only their place is left: the access has ended while the list is open. */
  isGone?: boolean
}

/** The rows after another answer. They can be tapped already: nobody moves, and whoever is new follows. */
export function keepPlaces(
  rows: readonly PlacedClient[],
  clients: readonly SkillsProfile[],
): PlacedClient[] {
  const unplaced = new Map(clients.map((client) => [client.id, client]))
  const kept = rows.map((row) => {
    const client = unplaced.get(row.id)
    unplaced.delete(row.id)
    return client ?? { ...row, isGone: true }
  })
  return [...kept, ...unplaced.values()]
}
