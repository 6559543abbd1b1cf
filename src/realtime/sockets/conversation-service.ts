import i18next from 'i18next'
import { errorBodyOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { listOf, textOf, textsOf } from '#lib/readers.ts'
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

/** What the service said about a failure, for people to read. */
function saidBy(error: unknown, otherwise: string): Error {
  return new Error(textOf(errorBodyOf(error).message) || otherwise)
}

const isSuccess = (status: number) => status >= 200 && status < 300

/** The service that knows which rooms there are, and which server holds each. */
export function createConversationService(http: HttpClient, apiBaseUrl: string) {
  const addressOf = (conversationId: string) => `${apiBaseUrl}/rooms/${pathSegment(conversationId)}`
  const withToken = (token: string) => ({ Authorization: `Bearer ${token}` })

  return {
    async listRooms(token: string, cursor?: string, status = 'active'): Promise<RoomList> {
      try {
        const { data } = await http.get<Partial<RoomList> | undefined>(`${apiBaseUrl}/rooms`, {
          headers: withToken(token),
          params: { status, cursor: cursor || undefined },
        })
        return {
          rooms: listOf(data?.rooms, (room) => room),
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
          host: textsOf(data?.host),
          coHost: textsOf(data?.coHost),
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
