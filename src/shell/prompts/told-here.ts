import type { PushData } from '#lib/push-target.ts'
import { textOf } from '#lib/readers.ts'
import { surfaceOf } from '#lib/worker-messages.ts'

/** What a page can let its person know of at this moment. */
export interface PageNow {
  isInSight(): boolean
  hearsNow(): boolean
  canRing(): boolean
  hasChatList(): boolean
  isConversationOpen(conversationId: string): boolean
}

/** Whether the page itself tells of what has come, so that a notification would only repeat it. */
export function isToldHere(push: PushData, page: PageNow): boolean {
  const surface = surfaceOf(push)
  // Under the lock a call rings and a message waits in its chat, but a toast would pass unseen.
  if (surface === 'toast') return page.isInSight()
  if (surface === null || !page.hearsNow()) return false
  if (surface === 'call') return page.canRing()
  // Elsewhere a message has only its notice, which is gone after some seconds.
  return page.hasChatList() || page.isConversationOpen(textOf(push.conversationId))
}
