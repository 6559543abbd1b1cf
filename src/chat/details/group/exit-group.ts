import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import { toast } from '#ui/toast.ts'

interface ExitTexts {
  done: string
  /** Said of a failure that has no words of its own. */
  failed: string
}

/**
 * Leaves a group, or ends it, and tells how that went once the lists are without it. A `change` of
 * several steps asks before each whether the same person is still signed in.
 */
export async function exitGroup(
  change: (isSamePerson: () => boolean) => Promise<unknown>,
  { done, failed }: ExitTexts,
): Promise<boolean> {
  const isSamePerson = samePersonCheck()
  try {
    await change(isSamePerson)
    await invalidateConversations(queryClient)
    if (!isSamePerson()) return false
    toast.success(done)
    return true
  } catch (error) {
    if (isSamePerson()) toast.error((error as Error).message || failed)
    return false
  }
}

/** Whether the service is known to have the group no longer. The list alone holds only the latest. */
function isGone(conversationId: string): boolean {
  const list = queryClient.getQueryData<ConversationList>(queryKeys.conversations.list())
  if (!list) return false
  const listed = list.conversations.find((each) => each.conversationId === conversationId)
  // Whoever has left may still read what was said until then.
  if (listed) return Boolean(listed.left)
  const beyondList = queryKeys.conversations.beyondList(conversationId)
  return !list.hasMore || queryClient.getQueryData(beyondList) === null
}

/**
 * Waits for the end of a group. All its members hear of that, and the answer may come much later: by
 * then the group is gone, and its page could only say "not found".
 */
export async function answeredOrGone(
  conversationId: string,
  answer: Promise<unknown>,
): Promise<void> {
  const wasGone = isGone(conversationId)
  let stop = () => {}
  const gone = new Promise<void>((resolve) => {
    stop = queryClient.getQueryCache().subscribe(() => {
      if (!wasGone && isGone(conversationId)) resolve()
    })
  })
  await Promise.race([answer, gone]).finally(stop)
}
