import type { ChatMessage } from '#core/records/message.ts'
import { normaliseMessage } from '../messages/message-records.ts'
import { type ConversationsRestApi, conversationsRestApi } from './conversations-client.ts'

const PAGE_SIZE = 50

export interface FetchedMessages {
  messages: ChatMessage[]
  /** Where the next older page ends; nothing at the beginning of the conversation. */
  nextSeq?: number | null
}

export function createMessagePageFetcher(rest: Pick<ConversationsRestApi, 'getMessages'>) {
  return {
    /** The newest messages, or those before a sequence. */
    async fetchPage(conversationId: string, beforeSeq?: number | null): Promise<FetchedMessages> {
      const reply = await rest.getMessages(conversationId, { beforeSeq, limit: PAGE_SIZE })
      return { messages: reply.messages.map(normaliseMessage), nextSeq: reply.nextCursor }
    },
  }
}

export type MessagePageFetcher = ReturnType<typeof createMessagePageFetcher>

export const messagePageFetcher = createMessagePageFetcher(conversationsRestApi)
