import type { ChatMessage } from '#core/records/message.ts'
import { isKeyOf } from '#lib/look-up.ts'

/** Messages by id, and their ids from old to new. Never changed: every change gives a new one. */
export interface OrderedMessages {
  orderedIds: string[]
  /** Senders choose the ids, "constructor" and "__proto__" too: ask with `lookUp`. */
  byId: Record<string, ChatMessage>
}

const byTheirIds = (messages: readonly ChatMessage[]) =>
  Object.fromEntries(messages.map((message) => [message._id, message]))

const instants = new WeakMap<ChatMessage, number>()

/** Long conversations are sorted often, and each time is read only once. */
export function sentAt(message: ChatMessage): number {
  let instant = instants.get(message)
  if (instant === undefined) {
    instant = Date.parse(message.createdAt) || 0
    instants.set(message, instant)
  }
  return instant
}

/** Old to new; the service's own count decides between messages of the same moment. */
export function bySendingOrder(a: ChatMessage, b: ChatMessage): number {
  const difference = sentAt(a) - sentAt(b)
  if (difference !== 0) return difference
  const [first, second] = [a.serverSeq ?? Infinity, b.serverSeq ?? Infinity]
  return first === second ? 0 : first - second
}

function replaces(later: ChatMessage, kept: ChatMessage): boolean {
  if (later.editedAt && !kept.editedAt) return true
  const difference = sentAt(later) - sentAt(kept)
  return difference > 0 || (difference === 0 && Boolean(later.editedAt) === Boolean(kept.editedAt))
}

/** One copy of each message, from old to new. */
export function dedupeMessages(messages: readonly ChatMessage[]): ChatMessage[] {
  const copies = new Map<string, ChatMessage>()
  for (const message of messages) {
    if (!message._id) continue
    const kept = copies.get(message._id)
    if (!kept || replaces(message, kept)) copies.set(message._id, message)
  }
  return [...copies.values()].sort(bySendingOrder)
}

export function toOrderedMap(messages: readonly ChatMessage[]): OrderedMessages {
  const ordered = dedupeMessages(messages)
  return {
    orderedIds: ordered.map(({ _id }) => _id),
    byId: byTheirIds(ordered),
  }
}

/** Copies nothing as long as nothing changes: most live events are about one message of many. */
export function mapOrderedMap<Map extends OrderedMessages>(
  map: Map,
  change: (message: ChatMessage) => ChatMessage,
): Map {
  let { byId } = map
  for (const id of map.orderedIds) {
    const message = map.byId[id]
    const next = message && change(message)
    if (!next || next === message) continue
    if (byId === map.byId) byId = { ...byId }
    byId[id] = next
  }
  return byId === map.byId ? map : { ...map, byId }
}

export function filterOrderedMap<Map extends OrderedMessages>(
  map: Map,
  test: (message: ChatMessage) => boolean,
): Map {
  const passes = (id: string) => {
    const message = map.byId[id]
    return message !== undefined && test(message)
  }
  const orderedIds = map.orderedIds.filter(passes)
  if (orderedIds.length === map.orderedIds.length) return map
  const byId = byTheirIds(orderedIds.map((id) => map.byId[id] as ChatMessage))
  return { ...map, orderedIds, byId }
}

/** Replaces the messages that the map holds, and puts the others at its end, as they come. */
export function upsertOrderedMap<Map extends OrderedMessages>(
  map: Map,
  ...messages: readonly ChatMessage[]
): Map {
  if (messages.length === 0) return map
  const byId = { ...map.byId, ...byTheirIds(messages) }
  const added = [...new Set(messages.map(({ _id }) => _id))].filter((id) => !isKeyOf(map.byId, id))
  return { ...map, byId, orderedIds: added.length ? [...map.orderedIds, ...added] : map.orderedIds }
}

export function removeOrderedIds<Map extends OrderedMessages>(
  map: Map,
  ids: ReadonlySet<string>,
): Map {
  return ids.size === 0 ? map : filterOrderedMap(map, ({ _id }) => !ids.has(_id))
}
