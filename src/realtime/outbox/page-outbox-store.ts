import { createOutboxStore, type OutboxEntry, outboxEntriesOf } from './outbox-store.ts'

/** Apart from the outbox, which uploads and sends: the conversation list needs only this. */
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
