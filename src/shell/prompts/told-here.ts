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
  if (surface === 'call') return page.hearsNow() && page.canRing()
  // A call also rings under the lock, which hides all else.
  if (surface === null || !page.isInSight()) return false
  if (surface === 'toast') return true
  // Elsewhere a message has only its notice, which is gone after some seconds.
  const isShown = page.hasChatList() || page.isConversationOpen(textOf(push.conversationId))
  return isShown && page.hearsNow()
}
