import { useCallback, useEffect, useMemo } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import { discardOutboxEntry, retryOutboxEntry } from '#realtime/outbox/page-outbox.ts'
import { useOutboxEntries, useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import { OutboxEntryRow } from '../../message/bubble/OutboxEntryRow.tsx'
import { goesOnWith } from './list-rules.ts'

interface PendingMessagesProps {
  conversationId: string
  messages: readonly ChatMessage[]
  userId: string | null
}

/** What the person has written and the conversation does not hold yet. */
export function PendingMessages({ conversationId, messages, userId }: PendingMessagesProps) {
  const entries = useOutboxEntries(conversationId)
  const isWaiting = entries.length > 0
  const listed = useMemo(
    () => new Set(isWaiting ? messages.map(({ _id }) => _id) : []),
    [isWaiting, messages],
  )
  const pending = entries.filter(({ messageId }) => !listed.has(messageId))

  useEffect(() => {
    const { remove } = useOutboxStore.getState()
    for (const { messageId } of entries) {
      if (listed.has(messageId)) remove(conversationId, messageId)
    }
  }, [entries, listed, conversationId])

  const retry = useCallback(
    (messageId: string) => void retryOutboxEntry(conversationId, messageId),
    [conversationId],
  )
  const discard = useCallback(
    (messageId: string) => discardOutboxEntry(conversationId, messageId),
    [conversationId],
  )
  const last = messages[messages.length - 1]
  const followsOwn = last !== undefined && goesOnWith(last, userId)
  return pending.map((entry, index) => (
    // As far apart as the messages that they will be.
    <div key={entry.messageId} className={index > 0 || followsOwn ? 'pt-1' : 'pt-4'}>
      <OutboxEntryRow row={entry} onRetry={retry} onDelete={discard} />
    </div>
  ))
}
