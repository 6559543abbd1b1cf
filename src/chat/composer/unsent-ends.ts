import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { followKept } from '#core/cache/follow-kept.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import {
  conversationListRead,
  readConversation,
} from '#realtime/conversations/conversation-list.ts'
import { conversationsRestApi } from '#realtime/conversations/conversations-client.ts'
import { cachedMessagePages } from '#realtime/messages/message-cache.ts'
import { findMessage } from '#realtime/messages/message-pages.ts'
import { normaliseMessage } from '#realtime/messages/message-records.ts'
import { onChatV2Event } from '#realtime/operations/chat-v2-api.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import { takeFailedComments } from '../comments/use-comment-thread.ts'
import { tellOfEnd } from './ended-words.ts'
import {
  changeComment,
  discardUnsent,
  forgetUnsent,
  isPrecious,
  notSentIn,
  unsentIn,
  useUnsentMessages,
} from './unsent-messages.ts'

const LOOK_MS = 60_000

/** Ends what can no longer be sent there, and tells its writer. */
function endUnsent(conversationId: string, end: 'closed' | 'out'): void {
  const unsent = unsentIn(conversationId)
  // In a closed group the messages that it refused stay where they can be read.
  const messages = end === 'out' ? notSentIn(conversationId) : []
  const lost = messages.filter(({ isAccepted }) => !isAccepted)
  const failedComments = takeFailedComments(conversationId)
  if (lost.length > 0 || failedComments.length > 0 || isPrecious(unsent)) {
    const { text, editing } = unsent
    const comments = [...unsent.comments.values(), ...failedComments]
    const correction = editing?.isTouched ? editing.text : ''
    tellOfEnd([...lost.map((message) => message.text), text, correction, ...comments])
  }
  if (end === 'out') discardUnsent(conversationId)
  else forgetUnsent(conversationId)
}

// The group need not be open when somebody else removes its writer.
onChatV2Event<{ conversationId?: string; userId?: string } | undefined>(
  'chat:user-removed',
  (removal) => {
    const isOwn = removal?.userId === useAuthStore.getState().userId
    if (isOwn && removal?.conversationId) endUnsent(removal.conversationId, 'out')
  },
)

/** The conversations that the list tells of. It knows nothing of a room's own, or of a new chat of two. */
const listed = new Set<string>()
onSignOut('words', () => listed.clear())

/** To be called for a conversation that the list has: what is unsent there ends with it. */
export const endsWithList = (conversationId: string) => void listed.add(conversationId)

followKept<ConversationList>(
  [useUnsentMessages, useOutboxStore],
  () => {
    const writtenIn = [...useUnsentMessages.getState()].flatMap(([id, unsent]) =>
      isPrecious(unsent) ? id : [],
    )
    const ids = [...writtenIn, ...useOutboxStore.getState().byConversation.keys()]
    return new Set(ids.filter((id) => listed.has(id)))
  },
  (conversationId) => ({
    read: conversationListRead,
    async hear({ data }) {
      if (!data) return
      const isSamePerson = samePersonCheck()
      const known =
        data.conversations.find((each) => each.conversationId === conversationId) ??
        // The list holds only the latest. Without an answer nobody knows.
        (await readConversation(conversationId).catch(() => undefined))
      if (!isSamePerson()) return
      if (known === null || known?.left) endUnsent(conversationId, 'out')
      else if (known?.closedAt) endUnsent(conversationId, 'closed')
    },
  }),
)

/** Ends a half-written comment with its message. */
export function endComment(conversationId: string, messageId: string): void {
  const text = unsentIn(conversationId).comments.get(messageId)
  if (text?.trim()) tellOfEnd([text])
  changeComment(conversationId, messageId, '')
}

const commented = () =>
  [...useUnsentMessages.getState()].flatMap(([conversationId, { comments }]) =>
    [...comments.keys()].map((messageId) => ({ conversationId, messageId })),
  )

// Of a deletion only those hear who have the chat open.
followKept<ChatMessage | null>(
  [useUnsentMessages],
  () => new Set(commented().map(({ messageId }) => messageId)),
  (messageId) => {
    const { conversationId } = commented().find((each) => each.messageId === messageId) ?? {}
    const pages = cachedMessagePages(queryClient, conversationId ?? '') ?? []
    const seq = findMessage(pages, messageId)?.serverSeq
    if (!conversationId || !seq) return null
    return {
      read: {
        queryKey: ['commented', conversationId, messageId],
        async queryFn() {
          const range = { beforeSeq: seq + 1, limit: 1 }
          const { messages } = await conversationsRestApi.getMessages(conversationId, range)
          return messages.map(normaliseMessage).find(({ _id }) => _id === messageId) ?? null
        },
        refetchInterval: LOOK_MS,
      },
      hear({ data }) {
        if (data === null || data?.deletedAt) endComment(conversationId, messageId)
      },
    }
  },
)
