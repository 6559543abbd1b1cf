import type { QueryClient } from '@tanstack/react-query'
import type { Clock } from '#core/page/clock.ts'
import { cachedMessagePages } from '../messages/message-cache.ts'
import { findMessage } from '../messages/message-pages.ts'
import type { Outbox } from '../outbox/outbox.ts'
import { type OutboxEntry, type OutboxStore, outboxEntriesOf } from '../outbox/outbox-store.ts'

/** The wait for an accepted message to come back: one that was sent twice, and is over by now, never does. */
const ECHO_PATIENCE_MS = 5000

interface OutgoingParts {
  cache: QueryClient
  clock: Clock
  outboxStore: OutboxStore
  outbox: Pick<Outbox, 'settleStored'>
  /** Reads what the list may lack. */
  catchUp(): void
}

/** Takes messages out of the outbox once they have arrived in an open conversation. */
export function createOutgoing(conversationId: string, parts: OutgoingParts) {
  const { cache, clock, outboxStore } = parts
  let echoTimer: unknown = null

  const entries = () => outboxEntriesOf(conversationId)(outboxStore.getState())
  const accepted = () => entries().filter(({ isAccepted }) => isAccepted)

  function settle(arrived: readonly OutboxEntry[]): void {
    const { remove } = outboxStore.getState()
    for (const { messageId } of arrived) remove(conversationId, messageId)
  }

  function watchForEchoes(): void {
    if (echoTimer !== null || accepted().length === 0) return
    echoTimer = clock.setTimeout(() => {
      echoTimer = null
      if (accepted().length > 0) parts.catchUp()
      watchForEchoes()
    }, ECHO_PATIENCE_MS)
  }
  const stopWatching = outboxStore.subscribe(watchForEchoes)

  return {
    settleListed(): void {
      const held = cachedMessagePages(cache, conversationId) ?? []
      parts.outbox.settleStored(conversationId, (id) => findMessage(held, id) !== undefined)
    },
    /** Returns what to do once the list holds all that there was at this moment. */
    beforeCatchUp(): () => void {
      const before = accepted()
      // Whatever the list still lacks then has been deleted, or has expired.
      return () => settle(before)
    },
    stop(): void {
      stopWatching()
      clock.clearTimeout(echoTimer)
    },
  }
}
