import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import { toast } from '#ui/toast.ts'

interface ChangeTexts {
  done: string
  /** For a failure that says nothing itself. */
  failed: string
}

/** Changes a group, and tells how it ended once the screen shows the group as it is now. */
export async function changeGroup(
  change: () => Promise<unknown>,
  { done, failed }: ChangeTexts,
): Promise<boolean> {
  try {
    await change()
    await invalidateConversations(queryClient)
    toast.success(done)
    return true
  } catch (error) {
    toast.error((error as Error).message || failed)
    return false
  }
}

/**
 * Waits for the end of a group. All its members hear of that, and the answer may come much later: by
 * then the list has lost the group, and its page could only say "not found".
 */
export async function answeredOrGone(
  conversationId: string,
  answer: Promise<unknown>,
): Promise<void> {
  const isListed = () =>
    queryClient
      .getQueryData<ConversationList>(queryKeys.conversations.list())
      ?.conversations.some((each) => each.conversationId === conversationId)
  const wasListed = isListed()
  let stop = () => {}
  const gone = new Promise<void>((resolve) => {
    stop = queryClient.getQueryCache().subscribe(() => {
      if (wasListed && isListed() === false) resolve()
    })
  })
  await Promise.race([answer, gone]).finally(stop)
}
