import { queryClient } from '#core/cache/query-client.ts'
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
