import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { contactDisplayName } from '#core/people/contact-names.ts'
import { displayNameFor, type Person } from '#core/people/display-name.ts'

/** A call names only its caller; the others are called as its conversation calls them. */
export function nameInCall(conversationId: string | undefined, { userId, name }: Person): string {
  const listed = queryClient
    .getQueryData<ConversationList>(queryKeys.conversations.list())
    ?.conversations.find((it) => it.conversationId === conversationId)
    ?.participants.find((it) => it.userId === userId)
  // A room calls people by their id until it knows better.
  const given = name === userId ? null : name
  return displayNameFor({ userId, name: given || listed?.name || contactDisplayName(userId) })
}
