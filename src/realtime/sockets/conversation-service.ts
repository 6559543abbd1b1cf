import i18next from 'i18next'
import { type HttpClient, HttpError } from '#core/http/http-client.ts'
import { searchConversations } from './conversation-search.ts'

export interface RoomList {
  rooms: unknown[]
  nextCursor?: string
  hasMore: boolean
}

export interface ConversationInfo {
  conversationId: string
  type?: string
  title?: string
  host: string[]
  coHost: string[]
  memberCount?: number
}

const listOf = <Item>(value: Item[] | undefined) => (Array.isArray(value) ? value : [])

/** What the service said about a failure, for people to read. */
function saidBy(error: unknown, otherwise: string): Error {
  const body = error instanceof HttpError ? error.response?.data : undefined
  const { message } = Object(body) as { message?: unknown }
  return new Error(typeof message === 'string' && message ? message : otherwise)
}

const isSuccess = (status: number) => status >= 200 && status < 300

/** The service that knows which rooms there are, and which server holds each. */
export function createConversationService(http: HttpClient, apiBaseUrl: string) {
  const addressOf = (conversationId: string) =>
    `${apiBaseUrl}/rooms/${encodeURIComponent(conversationId)}`
  const withToken = (token: string) => ({ Authorization: `Bearer ${token}` })

  return {
    async listRooms(token: string, cursor?: string, status = 'active'): Promise<RoomList> {
      try {
        const { data } = await http.get<Partial<RoomList> | undefined>(`${apiBaseUrl}/rooms`, {
          headers: withToken(token),
          params: { status, cursor: cursor || undefined },
        })
        return {
          rooms: listOf(data?.rooms),
          nextCursor: data?.nextCursor,
          hasMore: data?.hasMore ?? false,
        }
      } catch (error) {
        throw saidBy(error, i18next.t('connection.roomsFailed'))
      }
    },

    async fetchConversationInfo(token: string, conversationId: string): Promise<ConversationInfo> {
      try {
        const { data } = await http.get<Partial<ConversationInfo> | undefined>(
          `${addressOf(conversationId)}/info`,
          { headers: withToken(token) },
        )
        return {
          conversationId: data?.conversationId || conversationId,
          type: data?.type,
          title: data?.title,
          host: listOf(data?.host),
          coHost: listOf(data?.coHost),
          memberCount: data?.memberCount,
        }
      } catch (error) {
        throw saidBy(error, i18next.t('connection.infoFailed'))
      }
    },

    /** The server that holds a conversation. Fails as the HTTP client does: the caller tells apart why. */
    async getSfuEndpoint(conversationId: string, chatType?: string): Promise<{ url?: string }> {
      const { data } = await http.get<{ url?: string } | undefined>(
        `${addressOf(conversationId)}/mediasoup-endpoint`,
        { params: { chatType: chatType || undefined } },
      )
      return data ?? {}
    },

    async leaveConversation(conversationId: string): Promise<boolean> {
      const { status } = await http.post(`${addressOf(conversationId)}/leave`)
      return isSuccess(status)
    },

    /** Ends a room for everybody. */
    async deactivateConversation(conversationId: string): Promise<{ ok: boolean }> {
      const { status } = await http.post(`${addressOf(conversationId)}/deactivate`)
      return { ok: isSuccess(status) }
    },

    searchConversations,
  }
}
