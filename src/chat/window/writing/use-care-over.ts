import type { Conversation } from '#core/records/conversation.ts'
import { outboxEntriesOf } from '#realtime/outbox/outbox-store.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox.ts'

/** A refused message may know before the conversation does that the time of care has ended. */
export function useIsCareOver({ kind, closedAt, conversationId }: Conversation): boolean {
  const wasRefused = useOutboxStore((state) =>
    outboxEntriesOf(conversationId)(state).some(
      ({ status, failureCode }) => status === 'failed' && failureCode === 'CARE_GROUP_CLOSED',
    ),
  )
  return kind === 'care_group' && (Boolean(closedAt) || wasRefused)
}
