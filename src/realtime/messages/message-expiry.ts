import type { QueryClient } from '@tanstack/react-query'
import type { Clock } from '#core/page/clock.ts'
import type { ChatMessage } from '#core/records/message.ts'
import type { DeletedMessages } from './deleted-messages.ts'
import { cachedMessagePages, messageListEntry, updateMessagePages } from './message-cache.ts'
import { type MessagePage, removeMessages } from './message-pages.ts'

/** Added to the end of a message, so that it is surely over when its timer fires. */
const MARGIN_MS = 250

const expiryOf = ({ expiresAt }: ChatMessage) =>
  (expiresAt && Date.parse(expiresAt)) || Number.POSITIVE_INFINITY

const disappearing = new WeakMap<MessagePage, ChatMessage[]>()

/** A page's disappearing messages, searched for only once: pages never change. */
function disappearingOf(page: MessagePage): ChatMessage[] {
  let messages = disappearing.get(page)
  if (!messages) {
    messages = Object.values(page.byId).filter(({ expiresAt }) => expiresAt)
    disappearing.set(page, messages)
  }
  return messages
}

interface MessageExpiryParts {
  cache: QueryClient
  clock: Clock
  deleted: Pick<DeletedMessages, 'markRecentlyDeleted'>
}

/** Takes disappearing messages out of a conversation on the minute, whatever else happens. */
export function createMessageExpiry({ cache, clock, deleted }: MessageExpiryParts) {
  function remove(conversationId: string, isOver: Set<string>): void {
    for (const id of isOver) deleted.markRecentlyDeleted(id)
    updateMessagePages(cache, conversationId, (pages) => removeMessages(pages, isOver))
  }

  /** Removes what is over, and returns when the next message will be. */
  function check(conversationId: string): number {
    const now = clock.now()
    const pages = cachedMessagePages(cache, conversationId) ?? []
    const isOver = new Set<string>()
    let next = Number.POSITIVE_INFINITY
    for (const message of pages.flatMap(disappearingOf)) {
      const expiry = expiryOf(message)
      if (expiry <= now) isOver.add(message._id)
      else next = Math.min(next, expiry)
    }
    if (isOver.size > 0) remove(conversationId, isOver)
    return next
  }

  /** Follows an open conversation until the returned function is called. */
  return function watchExpiry(conversationId: string): () => void {
    const entry = () => messageListEntry(cache, conversationId)
    let timer: unknown = null
    let seen: unknown

    function follow(): void {
      clock.clearTimeout(timer)
      const next = check(conversationId)
      seen = entry()?.state.data
      if (next < Number.POSITIVE_INFINITY) {
        timer = clock.setTimeout(follow, next - clock.now() + MARGIN_MS)
      }
    }

    const stop = cache.getQueryCache().subscribe(({ query }) => {
      if (query.state.data !== seen && query === entry()) follow()
    })
    follow()
    return () => {
      stop()
      clock.clearTimeout(timer)
    }
  }
}
