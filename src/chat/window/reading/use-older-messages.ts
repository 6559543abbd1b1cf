import { useEffect } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import { useLatest } from '#ui/use-latest.ts'
import { shouldLoadOlder } from './list-rules.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

interface OlderMessages {
  messages: readonly ChatMessage[]
  hasMoreOlder: boolean
  isLoadingMore: boolean
  loadOlderMessages(): void
}

/** Asks for the next older page when the reader comes near the first message. */
export function useOlderMessages(
  virtualizer: ListVirtualizer,
  isSettled: boolean,
  older: OlderMessages,
): void {
  const latest = useLatest(older)
  const { startIndex, endIndex } = virtualizer.range ?? {}
  const { messages } = older

  // Not when a request has failed: the reader's next movement asks again, not the failure.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may bring the first row.
  useEffect(() => {
    const firstRenderedIndex = virtualizer.getVirtualItems()[0]?.index
    if (shouldLoadOlder({ ...latest.current, firstRenderedIndex, isSettled })) {
      latest.current.loadOlderMessages()
    }
  }, [virtualizer, isSettled, startIndex, endIndex, messages, latest])
}
