import type { QueryClient } from '@tanstack/react-query'
import {
  setConversationPreview,
  updateConversationInLists,
} from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'

const READ_AGAIN_MS = 30_000
/** A notice and the list may cut a long message at different places. */
const COMPARED_LENGTH = 40

interface NoticedPreviewsParts {
  cache: QueryClient
  clock: Clock
  isVisible(): boolean
}

/**
 * Shows in the lists what notices tell. Nobody tells when such a message is edited, deleted or over:
 * as long as a list shows one, it is read again.
 */
export function createNoticedPreviews({ cache, clock, isVisible }: NoticedPreviewsParts) {
  /** How the noticed message of each conversation begins. */
  const noticed = new Map<string, string>()
  let timer: unknown = null

  function isShown(conversationId: string, beginning: string): boolean {
    let preview: string | undefined
    updateConversationInLists(cache, conversationId, (conversation) => {
      preview = conversation.metadata?.lastMessageText
      return conversation
    })
    return preview?.startsWith(beginning) ?? false
  }

  function readAgain(): void {
    timer = null
    for (const [id, beginning] of noticed) if (!isShown(id, beginning)) noticed.delete(id)
    if (noticed.size === 0) return
    timer = clock.setTimeout(readAgain, READ_AGAIN_MS)
    // A hidden page reads what is stale when it is looked at again.
    const refetchType = isVisible() ? 'active' : 'none'
    void cache.invalidateQueries({ queryKey: queryKeys.conversations.lists(), refetchType })
  }

  return {
    show(conversationId: string, text: string): void {
      const createdAt = new Date(clock.now()).toISOString()
      setConversationPreview(cache, conversationId, { text, createdAt })
      noticed.set(conversationId, text.slice(0, COMPARED_LENGTH))
      timer ??= clock.setTimeout(readAgain, READ_AGAIN_MS)
    },
    forget(): void {
      noticed.clear()
      clock.clearTimeout(timer)
      timer = null
    },
  }
}
