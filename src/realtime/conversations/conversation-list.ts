import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { type ConversationList, mergeConversationLists } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isPractitionerAssistantConversation } from '#core/records/conversation.ts'
import { currentAccessToken, useAccessToken } from '#core/session/page-session.ts'
import { normaliseConversation } from './conversation-records.ts'
import { type ConversationsRestApi, conversationsRestApi } from './conversations-client.ts'

const PAGE_SIZE = 100

export function createConversationListLoader(
  rest: Pick<ConversationsRestApi, 'listConversations'>,
) {
  return {
    async fetchAll(cursor?: string): Promise<ConversationList> {
      const reply = await rest.listConversations({ limit: PAGE_SIZE, cursor })
      const nextCursor = reply.nextCursor ?? undefined
      return {
        conversations: reply.conversations
          // These have a screen of their own.
          .filter((entry) => !isPractitionerAssistantConversation(entry))
          .map(normaliseConversation),
        ...(nextCursor !== undefined && { nextCursor }),
        hasMore: nextCursor !== undefined,
      }
    },
  }
}

const conversationListLoader = createConversationListLoader(conversationsRestApi)

/** The one reading of the conversation list; every screen that shows conversations shares it. */
export function useConversationList() {
  const token = useAccessToken()
  return useQuery({
    queryKey: queryKeys.conversations.list(),
    queryFn: () => {
      if (!currentAccessToken()) throw new Error('Not authenticated')
      return conversationListLoader.fetchAll()
    },
    enabled: token !== null,
    staleTime: 300_000,
    gcTime: 600_000,
    // Conversations that are as before keep their identity, so that their rows are not drawn again.
    structuralSharing: (previous, next) =>
      replaceEqualDeep(
        previous,
        mergeConversationLists(previous as ConversationList | undefined, next as ConversationList),
      ),
  })
}
