import { queryClient } from '#core/cache/query-client.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { readConversation } from '#realtime/conversations/conversation-list.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'

interface Asked {
  /** What is changed and to what, such as "grant:usr_1". */
  key: string
  /** Said once it is done. */
  done: string
}

interface GroupChange extends Asked {
  change(): Promise<unknown>
  /** Whether the group is as it was asked for. */
  isDone(group: Conversation): boolean
}

/**
 * The changes of a group, one at a time, whichever part of its page has begun them. Without an answer the
 * group itself tells what became of one.
 */
export function useGroupChange(conversationId: string, failed: string, onDone?: () => void) {
  const { isRunning, carries, write } = useWrite<unknown, Asked>(`group ${conversationId}`, {
    failed: (failure) => (failure as Error).message || failed,
    onSaved({ carries: { done }, isWanted }) {
      toast.success(done)
      if (isWanted) onDone?.()
    },
    hasNoPlace: true,
  })
  return {
    runningKey: isRunning ? (carries?.key ?? null) : null,
    changeGroup({ key, done, change, isDone }: GroupChange): void {
      void write({
        carries: { key, done },
        second: 'nothing',
        send: change,
        async find() {
          const group = await readConversation(conversationId)
          return group && isDone(group)
        },
        refresh: () => invalidateConversations(queryClient),
        refreshesFirst: true,
      })
    },
  }
}

export type GroupChanging = ReturnType<typeof useGroupChange>
