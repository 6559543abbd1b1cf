import type { QueryClient } from '@tanstack/react-query'
import { listsOnTheirWay, updateConversationInLists } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'
import { invalidateConversations } from '../messages/message-cache.ts'

const NEW_SHAPE = 'chat:conversation'
const MEMBER_CHANGES = [
  'chat:participants-added',
  'chat:user-removed',
  'chat:admin-added',
  'chat:admin-removed',
  'chat:admin-only-messages-updated',
] as const

/** Several changes often come together; the lists are read once for all. */
const COLLECT_MS = 1000

interface GroupEvent {
  conversationId?: string
  conversation?: { id?: string }
  userId?: string
}

export interface ListUpkeepParts {
  cache: QueryClient
  clock: Clock
  onChatEvent(event: string, listener: (payload: GroupEvent | undefined) => void): () => void
  /** Every connection over which notices of messages come, the first one too. */
  onConnected(listener: () => void): () => void
  onNotice(listener: () => void): () => void
  ownUserId(): string | null
}

/**
 * Keeps the conversation lists true where no message does: for groups that begin, end or change, and
 * with every connection, since the notices of the time before it are lost. Returns how to stop.
 */
export function keepListsCurrent(parts: ListUpkeepParts): () => void {
  const { cache, clock, onChatEvent, onConnected, onNotice, ownUserId } = parts
  let timer: unknown = null

  function readSoon(): void {
    timer ??= clock.setTimeout(() => {
      timer = null
      // A first reading cannot be replaced while it is on its way, and may be from before.
      if (listsOnTheirWay(cache).some(({ state }) => !state.data)) readSoon()
      else void invalidateConversations(cache)
    }, COLLECT_MS)
  }

  /** Reads a list that is on its way once more: it lacks the message, and takes count and preview away. */
  function hearNotice(): void {
    for (const { promise } of listsOnTheirWay(cache)) promise?.then(readSoon, () => undefined)
  }

  function hearMemberChange(event: GroupEvent | undefined): void {
    const id = event?.conversationId ?? event?.conversation?.id ?? ''
    const isListed = updateConversationInLists(cache, id, (conversation) => conversation)
    if (!isListed || event?.userId === ownUserId()) readSoon()
    // No row shows the change. In a large group people come and go all the time.
    else
      void cache.invalidateQueries({ queryKey: queryKeys.conversations.all, refetchType: 'none' })
  }

  const stops = [
    onChatEvent(NEW_SHAPE, readSoon),
    ...MEMBER_CHANGES.map((change) => onChatEvent(change, hearMemberChange)),
    onChatEvent('connect', readSoon),
    onConnected(readSoon),
    onNotice(hearNotice),
  ]
  return () => {
    for (const stop of stops) stop()
    clock.clearTimeout(timer)
  }
}
