import { createOutboxStore, type OutboxEntry, outboxEntriesOf } from './outbox-store.ts'

/** The entries, apart from the outbox that uploads and sends them: the conversation list needs only these. */
export const useOutboxStore = createOutboxStore()

export function useOutboxEntries(conversationId: string): readonly OutboxEntry[] {
  return useOutboxStore(outboxEntriesOf(conversationId))
}

/** Whether a message waits there for its writer, or for the next connection. */
export function useIsNotSent(conversationId: string): boolean {
  return useOutboxStore((state) =>
    outboxEntriesOf(conversationId)(state).some(({ status }) => status === 'failed'),
  )
}
