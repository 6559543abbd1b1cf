/*
 * Builds the chat service's HTTP calls from an HttpClient and a base address, and makes one shared
 * pair of them with the app's own client. One object reads conversations, messages, media and
 * unread state; the other covers mutes, blocks, reports, search and receipts. Both lean on the
 * same address helpers and on `get`, which unwraps the data of a reply. Nothing is cached or
 * caught here, so a failed request rejects at the caller.
 */
import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient, HttpOptions } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import type { WireMessage } from '../messages/message-records.ts'
import type { WireConversation } from './conversation-records.ts'

export interface ConversationListReply {
  conversations: WireConversation[]
  nextCursor?: string | null
}

export interface MessagesReply {
  messages: WireMessage[]
  /** Where the next older page ends; null at the beginning of the conversation. */
  nextCursor?: number | null
}

export interface MuteState {
  muted: boolean
  /** Without a time the conversation stays muted until that is switched off. */
  muteUntil?: string | null
}

export type MuteDuration = '1h' | '8h' | '1d' | '1w' | 'forever' | 'off'

export interface BlockedUser {
  userId: string
  displayName?: string | null
  /** "room" for who was blocked in a community room. */
  origin?: string
}

export interface UserReport {
  reportedUserId: string
  conversationId: string
  reason: 'spam' | 'harassment' | 'inappropriate' | 'impersonation' | 'other'
  text?: string
  alsoBlock: boolean
}

export interface MessageMatch {
  messageId: string
  serverSeq: number
  senderId: string
  type: string
  body: string | null
  fileName: string | null
  createdAt: string
}

export interface SearchReply {
  matches: MessageMatch[]
  nextBeforeSeq: number | null
}

export interface MemberReceipt {
  userId: string
  lastSeenSeq: number
  lastDeliveredSeq: number
}

export interface ReceiptsSummary {
  /** The service tells how many have read, but not who. */
  identitiesWithheld: boolean
  receipts: MemberReceipt[]
}

/**
 * `beforeSeq` may be null so that the `nextCursor` of a reply can be passed back just as it came.
 */
interface Range {
  beforeSeq?: number | null
  limit?: number
}

/** The chat service over HTTP: what is read beside the socket, and the few changes that answer. */
export function createConversationsClient(http: HttpClient, apiBase: string) {
  const base = `${apiBase}/chat-v2`
  const conversations = `${base}/conversations`
  // Only the id is escaped, so `what` has to be a plain path word: 'c:a:b' with 'search' ends in
  // /c%3Aa%3Ab/search.
  const about = (conversationId: string, what: string) =>
    `${conversations}/${pathSegment(conversationId)}/${what}`

  // The reply type is taken on the caller's word; nothing here checks the data against it.
  async function get<Reply>(address: string, params?: HttpOptions['params']): Promise<Reply> {
    return (await http.get<Reply>(address, { params })).data
  }

  const conversationsRestApi = {
    // An empty cursor is turned into undefined, so '' and no cursor both ask for the first page.
    listConversations: ({ limit, cursor }: { limit?: number; cursor?: string } = {}) =>
      get<ConversationListReply>(conversations, { limit, cursor: cursor || undefined }),

    // The bounds go on unchanged, so a `beforeSeq` of 0 is still sent, unlike in `search`. Being
    // async, it also turns an error thrown while the address is built into a rejection.
    getMessages: async (
      conversationId: string,
      { beforeSeq, afterSeq, limit }: Range & { afterSeq?: number } = {},
    ) => get<MessagesReply>(about(conversationId, 'messages'), { beforeSeq, afterSeq, limit }),

    getMedia: async <Item>(conversationId: string, { beforeSeq, limit }: Range = {}) =>
      get<{ items: Item[]; nextCursor?: number | null }>(about(conversationId, 'media'), {
        beforeSeq,
        limit,
      }),

    getUnread: async (conversationId: string) =>
      get<{ lastSeq?: number }>(about(conversationId, 'unread')),
  }

  // Stands outside the object so that `getReceipts` can call it without `this`, and methods can be
  // taken off the object.
  const getReceiptsSummary = async (conversationId: string) =>
    get<ReceiptsSummary>(about(conversationId, 'receipts'))

  const conversationSettingsApi = {
    getMute: async (conversationId: string) => get<MuteState>(about(conversationId, 'mute')),

    // Unmuting goes the same way, with 'off' as the duration. The state comes from the answer, so
    // the end of the mute is not worked out here.
    setMute: async (conversationId: string, duration: MuteDuration) =>
      (await http.put<MuteState>(about(conversationId, 'mute'), { duration })).data,

    listBlocked: async () => (await get<{ blocked: BlockedUser[] }>(`${base}/blocks`)).blocked,

    getBlockStatus: async (userId: string) => {
      const address = `${base}/blocks/status/${pathSegment(userId)}`
      return (await get<{ blockedByMe: boolean }>(address)).blockedByMe
    },

    submitReport: async (report: UserReport) => (await http.post(`${base}/reports`, report)).data,

    // A `beforeSeq` of 0 or null is left out, and the search then has no bound.
    search: async (conversationId: string, q: string, beforeSeq?: number | null) =>
      get<SearchReply>(about(conversationId, 'search'), { q, beforeSeq: beforeSeq || undefined }),

    // Drops `identitiesWithheld`: whoever must tell withheld names from no readers needs the
    // summary.
    getReceipts: async (conversationId: string) =>
      (await getReceiptsSummary(conversationId)).receipts,

    getReceiptsSummary,
  }

  return { conversationsRestApi, conversationSettingsApi }
}

/**
 * Derived from the factory, so a method added there appears in these types without a second
 * declaration.
 */
type ConversationsClient = ReturnType<typeof createConversationsClient>
export type ConversationsRestApi = ConversationsClient['conversationsRestApi']
export type ConversationSettingsApi = ConversationsClient['conversationSettingsApi']

/**
 * Runs once, when the module is first imported, with the base address as it is then.
 */
export const { conversationsRestApi, conversationSettingsApi } = createConversationsClient(
  apiClient,
  apiBaseUrl,
)
