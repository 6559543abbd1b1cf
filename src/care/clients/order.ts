import type { SkillsProfile } from '#skills/api/records.ts'
import type { CareConnection } from '../api/records.ts'
import type { AssistantThread } from '../assistant/records.ts'

/** The orders of the client list, from the first that is offered to the last. */
export const CLIENT_SORT_ORDERS = ['activity', 'name', 'connected'] as const
export type ClientSortOrder = (typeof CLIENT_SORT_ORDERS)[number]

type Times = ReadonlyMap<string, string | null>

export interface ClientActivityIndex {
  /** By profile id: the newest entry on the growth path. */
  recordedAt: Times
  /** By child reference: the newest message in the assistant's thread about the child. */
  chatAt: Times
  /** By child reference: the start of the newest connection. */
  connectedAt: Times
}

/** The names are Persian, whatever the language of the page. */
export const compareNames = new Intl.Collator('fa').compare

/** Compares ISO times; a missing one is the empty text, and goes last. */
export const laterFirst = (one: string, other: string) => Number(one < other) - Number(one > other)

const later = (one: string, other: string) => (one > other ? one : other)

export function chatTimes(threads: readonly AssistantThread[]): Times {
  const times = new Map<string, string>()
  for (const { clientRef, lastActivityAt } of threads) {
    if (clientRef && lastActivityAt) times.set(clientRef, lastActivityAt)
  }
  return times
}

export function connectionTimes(active: readonly CareConnection[]): Times {
  const times = new Map<string, string>()
  for (const { childRef, startedAt } of active) {
    times.set(childRef, later(startedAt, times.get(childRef) ?? ''))
  }
  return times
}

export function sortClients<Client extends SkillsProfile>(
  clients: readonly Client[],
  order: ClientSortOrder,
  { recordedAt, chatAt, connectedAt }: ClientActivityIndex,
): Client[] {
  function timeOf({ id, subjectRef }: Client): string {
    const ofChild = (times: Times) => (subjectRef && times.get(subjectRef)) || ''
    if (order === 'activity') return later(recordedAt.get(id) ?? '', ofChild(chatAt))
    return order === 'connected' ? ofChild(connectedAt) : ''
  }
  return [...clients].sort(
    (one, other) =>
      laterFirst(timeOf(one), timeOf(other)) || compareNames(one.displayName, other.displayName),
  )
}

/** The last connection of each child who is no client any more, the latest to end first. */
export function formerClients(
  ended: readonly CareConnection[],
  clients: readonly Pick<SkillsProfile, 'subjectRef'>[],
): CareConnection[] {
  const listed = new Set(clients.map(({ subjectRef }) => subjectRef))
  return [...ended]
    .sort((one, other) => laterFirst(one.endedAt ?? '', other.endedAt ?? ''))
    .filter(({ childRef }) => !listed.has(childRef) && listed.add(childRef))
}
