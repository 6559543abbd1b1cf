import { queryClient } from '#core/cache/query-client.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { readConversation } from '#realtime/conversations/conversation-list.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'

/** What admins change of a group, each by itself: "title", or "member" and "admin" with the id of a person. */
type Fields = Record<string, unknown>

/** Whether a group is as it was asked for. */
function isAsAsked(group: Conversation, fields: Fields): boolean {
  const { participants, admins = [], isPublic, adminOnlyMessages } = group
  const now: Fields = {
    ...group,
    isPublic: isPublic !== false,
    adminOnlyMessages: adminOnlyMessages === true,
    ...Object.fromEntries(participants.map(({ userId }) => [`member ${userId}`, true])),
    ...Object.fromEntries(admins.map((userId) => [`admin ${userId}`, true])),
  }
  return Object.entries(fields).every(([field, value]) => (now[field] ?? false) === value)
}

interface GroupChange {
  to: Fields
  send(): Promise<unknown>
  /** For what gets its value only on its way. */
  isDone?(group: Conversation): boolean
  done: string
}

interface Form {
  /** What somebody has filled in. */
  holds: Fields | undefined
  /** It is saved, and nothing else was filled in since. */
  close(): void
}

/** The changes of a group, one at a time, whichever part of its page has begun them. */
export function useGroupChange(conversationId: string, failed: string, form?: Form) {
  const isHere = useIsShown()
  const { isBusy, isStill, carries, write } = useWrite<unknown, Fields>(`group ${conversationId}`, {
    holds: () => (isHere.current ? form?.holds : undefined),
    onSaved: ({ isWanted }) => isWanted && form?.close(),
    hasNoPlace: true,
  })
  return {
    /** What was sent, until the group is read again. */
    changing: (isBusy && carries) || {},
    isStill,
    changeGroup: ({ to, isDone, ...change }: GroupChange): void =>
      void write({
        ...change,
        carries: to,
        isRecord: true,
        second: 'nothing',
        failed: (failure) => (failure as Error).message || failed,
        async find({ words }) {
          const group = await readConversation(conversationId)
          return group && (isDone ? isDone(group) : isAsAsked(group, words))
        },
        // Two admins may do the same at once; the second is refused, and it stands so all the same.
        mayBeEcho: () => true,
        refresh: () => invalidateConversations(queryClient),
      }),
  }
}

export type GroupChanging = ReturnType<typeof useGroupChange>
