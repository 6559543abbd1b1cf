import type { QueryClient } from '@tanstack/react-query'
import type { Clock } from '#core/page/clock.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'

const CHANGES = [
  'chat:participants-added',
  'chat:admin-added',
  'chat:admin-removed',
  'chat:admin-only-messages-updated',
  'chat:conversation',
] as const
const REMOVAL = 'chat:user-removed'

/** Somebody who tidies up a group sends many changes at once; the lists are read once for all. */
const COLLECT_MS = 200

interface MembershipEvent {
  conversationId?: string
  conversation?: { id?: string }
  /** Who was removed. */
  userId?: string
}

interface GroupMembershipParts {
  cache: QueryClient
  clock: Clock
  on(event: string, listener: (payload: MembershipEvent | undefined) => void): () => void
  ownUserId(): string | null
  onRemoved(conversationId: string): void
}

/** Reads the lists again when the service tells of a change in an open group. Returns how to stop. */
export function followGroupMembership(
  conversationId: string,
  { cache, clock, on, ownUserId, onRemoved }: GroupMembershipParts,
): () => void {
  let isReading = false

  function readAgain(): void {
    if (isReading) return
    isReading = true
    clock.setTimeout(() => {
      isReading = false
      void invalidateConversations(cache)
    }, COLLECT_MS)
  }

  const idOf = (event: MembershipEvent | undefined) =>
    event?.conversationId ?? event?.conversation?.id

  const hearChange = (event: MembershipEvent | undefined) => {
    const id = idOf(event)
    if (!id || id === conversationId) readAgain()
  }

  const stops = [
    ...CHANGES.map((change) => on(change, hearChange)),
    on(REMOVAL, (event) => {
      // Without an id it may be about any group: then it says nothing about this one.
      const isMe = Boolean(event?.userId) && event?.userId === ownUserId()
      if (isMe && idOf(event) === conversationId) onRemoved(conversationId)
      hearChange(event)
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
