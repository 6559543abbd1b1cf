/*
 * Joins assistant threads, current clients and ended connections into the list a practitioner
 * sees, and finds whom a thread's key stands for. Clients and connections are first brought to one
 * shape, the subject, to which the thread's preview, time and unread count are added. A list
 * already on screen goes through `keepThreadPlaces` with each newer one, so its rows keep their
 * order, while searching only narrows a list. The functions keep no state and leave their
 * arguments as they were.
 */
import { assistantConversation } from '#core/records/assistant-conversation.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { cleanBotPreview, OPEN_CLIENT_TARGET_PATTERN } from '#lib/messages/assistant-markers.ts'
import { ASSISTANT_UID, BOT_DISPLAY_NAME } from '#lib/messages/bot-ids.ts'
import { matchesNameQuery } from '#lib/text-search.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import type { CareConnection } from '../api/records.ts'
import { compareNames, formerClients, laterFirst } from '../clients/order.ts'
import { type AssistantThread, GENERAL_THREAD_KEY } from './records.ts'

/** Whom a thread is about; the general one is about nobody. */
export interface ThreadSubject {
  /**
   * Null for a current client without a reference too, so null alone doesn't mean the general
   * thread.
   */
  clientRef: string | null
  name: string | null
  /** Only a current client has one. */
  profileId: string | null
  ended: boolean
}

export interface AssistantThreadEntry extends ThreadSubject {
  /** What names the thread in an address. */
  id: string
  preview: string
  /**
   * Null when there is no thread; an ended entry then takes the day the access ended.
   */
  at: string | null
  unread: number
}

export interface AssistantThreadList {
  general: AssistantThreadEntry
  /**
   * After `keepThreadPlaces` this can hold entries whose `ended` is true, so go by that field and
   * not by the array.
   */
  active: AssistantThreadEntry[]
  ended: AssistantThreadEntry[]
}

/**
 * One shared object, also handed out by `resolveAssistantThreadKey`, so it must not be changed in
 * place.
 */
const NOBODY: ThreadSubject = { clientRef: null, name: null, profileId: null, ended: false }

const currentClient = ({ id, displayName, subjectRef }: SkillsProfile): ThreadSubject => ({
  clientRef: subjectRef,
  name: displayName,
  profileId: id,
  ended: false,
})

const formerClient = ({ childRef, childDisplayName }: CareConnection): ThreadSubject => ({
  clientRef: childRef,
  name: childDisplayName,
  profileId: null,
  ended: true,
})

const WITH_ASSISTANT = { participants: [{ userId: ASSISTANT_UID }] }

/**
 * Without a thread the entry still stands, with an empty preview, a null time and nothing unread.
 */
function entryOf(id: string, subject: ThreadSubject, thread?: AssistantThread) {
  const preview = cleanBotPreview(WITH_ASSISTANT, thread?.lastMessage?.preview ?? '')
  return {
    ...subject,
    id,
    preview: withoutDirectionOverrides(preview),
    at: thread?.lastActivityAt ?? null,
    unread: thread?.unread ?? 0,
  }
}

function newestFirst(one: AssistantThreadEntry, other: AssistantThreadEntry): number {
  return laterFirst(one.at ?? '', other.at ?? '')
}

export function buildAssistantThreadList(
  threads: readonly AssistantThread[],
  clients: readonly SkillsProfile[],
  connections: readonly CareConnection[],
): AssistantThreadList {
  // `filter` makes a new array, so sorting it leaves the caller's threads in their order.
  const [general] = threads
    .filter(({ clientRef }) => !clientRef)
    .sort((one, other) => laterFirst(one.lastActivityAt, other.lastActivityAt))
  // Takes the first match in the order given. Without the check for null, a client who has no
  // reference would be given the general thread.
  const threadOf = (childRef: string | null) =>
    childRef ? threads.find(({ clientRef }) => clientRef === childRef) : undefined

  const active = clients.map((client) =>
    entryOf(client.id, currentClient(client), threadOf(client.subjectRef)),
  )
  const ended = formerClients(connections.filter(hasEnded), clients).map((connection) => {
    const { childRef, endedAt } = connection
    const entry = entryOf(childRef, formerClient(connection), threadOf(childRef))
    return { ...entry, at: entry.at ?? endedAt }
  })
  // Clients with a thread come first, by time; the rest follow by name. An empty time still counts
  // as having a thread, since only null is sorted into the second group.
  return {
    general: entryOf(GENERAL_THREAD_KEY, NOBODY, general),
    active: [
      ...active.filter(({ at }) => at !== null).sort(newestFirst),
      ...active
        .filter(({ at }) => at === null)
        .sort((one, other) => compareNames(one.name ?? '', other.name ?? '')),
    ],
    ended: ended.sort(newestFirst),
  }
}

/**
 * The reference stays the same when a client becomes a former one, whereas the entry's id changes.
 * The id serves only where there is no reference.
 */
const childOf = ({ id, clientRef }: AssistantThreadEntry) => clientRef ?? id

/**
 * A list on screen, after another answer: nobody moves, and whoever is new follows. A row that moved
 * from under a finger would open the conversation about another child.
 */
export function keepThreadPlaces(
  shown: AssistantThreadList,
  { general, active, ended }: AssistantThreadList,
): AssistantThreadList {
  const unplaced = new Map([...active, ...ended].map((entry) => [childOf(entry), entry]))
  // Takes the newer entry out of `unplaced` as it is placed, so what remains there is new. An
  // entry that the newer list lacks stays as it was shown.
  function newest(entry: AssistantThreadEntry): AssistantThreadEntry {
    const child = childOf(entry)
    const known = unplaced.get(child)
    unplaced.delete(child)
    return known ?? entry
  }
  // Both shown arrays must be gone through before `added` is read, or a child who moved between
  // them would appear twice.
  const [above, below] = [shown.active.map(newest), shown.ended.map(newest)]
  const added = [...unplaced.values()]
  return {
    general,
    active: [...above, ...added.filter((entry) => !entry.ended)],
    ended: [...below, ...added.filter((entry) => entry.ended)],
  }
}

const hasEnded = ({ status }: CareConnection) => status === 'ended'

export function filterAssistantThreadList(
  list: AssistantThreadList,
  query: string,
): AssistantThreadList {
  if (!query.trim()) return list
  // An entry without a name matches no search, and appears only while the query is blank.
  const matches = ({ name }: ThreadSubject) => Boolean(name && matchesNameQuery(query, name))
  return { ...list, active: list.active.filter(matches), ended: list.ended.filter(matches) }
}

export const isChildKey = (key: string) => OPEN_CLIENT_TARGET_PATTERN.test(key)

/** A key is "general", a client's profile id, or the reference of a child who is or was a client. */
export function resolveAssistantThreadKey(
  key: string,
  clients: readonly SkillsProfile[],
  connections: readonly CareConnection[],
): ThreadSubject | null {
  if (key === GENERAL_THREAD_KEY) return NOBODY
  // Undefined rather than null for other keys: a client's `subjectRef` may be null, and null would
  // then match the first such client for any unknown key.
  const childRef = isChildKey(key) ? key : undefined
  const client = clients.find(({ id, subjectRef }) => id === key || subjectRef === childRef)
  // Current clients are asked first, so a child with both an ended connection and a current one
  // counts as current.
  if (client) return currentClient(client)
  const connection = connections.find((one) => hasEnded(one) && one.childRef === childRef)
  return connection ? formerClient(connection) : null
}

/** The chat's list never holds a practitioner's threads, so their record is made here. */
export function practitionerAssistantConversation(
  conversationRef: string,
  userId: string,
): Conversation {
  // The fields after the spread replace those of the ordinary assistant conversation, so they must
  // stay below it.
  return {
    ...assistantConversation(userId),
    conversationId: conversationRef,
    kind: 'practitioner_assistant',
    title: BOT_DISPLAY_NAME,
  }
}
