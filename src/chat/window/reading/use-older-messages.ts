import { useCallback, useEffect } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import { useLatest } from '#ui/use-latest.ts'
import { shouldLoadOlder } from './list-rules.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

const MOVEMENTS = ['wheel', 'touchmove', 'keydown'] as const
/** One movement of a finger is many events. */
const BETWEEN_ATTEMPTS_MS = 1000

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

  const loadIfNear = useCallback(() => {
    const firstRenderedIndex = virtualizer.getVirtualItems()[0]?.index
    if (shouldLoadOlder({ ...latest.current, firstRenderedIndex, isSettled })) {
      latest.current.loadOlderMessages()
    }
  }, [virtualizer, isSettled, latest])

  // Not when a request has failed: the reader's next movement asks again, not the failure.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may bring the first row.
  useEffect(loadIfNear, [loadIfNear, startIndex, endIndex, messages])

  // After a failure the reader may be at the very top, where no movement brings other rows.
  useEffect(() => {
    const { scrollElement } = virtualizer
    let lastAttempt = Number.NEGATIVE_INFINITY
    const tryAgain = ({ timeStamp }: Event) => {
      if (timeStamp - lastAttempt < BETWEEN_ATTEMPTS_MS) return
      lastAttempt = timeStamp
      loadIfNear()
    }
    for (const input of MOVEMENTS) {
      scrollElement?.addEventListener(input, tryAgain, { passive: true })
    }
    return () => {
      for (const input of MOVEMENTS) scrollElement?.removeEventListener(input, tryAgain)
    }
  }, [virtualizer, loadIfNear])
}
