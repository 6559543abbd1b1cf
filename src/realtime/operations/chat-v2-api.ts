import { type Clock, systemClock } from '#core/page/clock.ts'
import type { MessageAttachment } from '#core/records/message.ts'
import type { WireComment, WireMessage } from '../messages/message-records.ts'
import type { WireReactions } from '../messages/reactions.ts'
import { chatV2Socket } from '../sockets/page-sockets.ts'
import type { SocketLike, SocketListener } from '../sockets/socket-like.ts'
import { actionFailedError, actionTimedOutError, denialError } from './chat-errors.ts'
import { newClientMessageId } from './client-message-id.ts'

const MESSAGE_TIMEOUT_MS = 15_000
const CHANGE_TIMEOUT_MS = 10_000

/** What the operations need of the chat socket. */
export interface ChatSocket {
  isConnected(): boolean
  getSocket(): Pick<SocketLike, 'timeout'> | null
  emit(event: string, ...args: unknown[]): boolean
  on(event: string, listener: SocketListener): void
  off(event: string, listener: SocketListener): void
}

export interface Ack {
  ok?: boolean
  code?: string
  message?: string
}

/** The device's clock, for the assistant. */
export interface ClientMeta {
  tz: string
  utcOffsetMinutes: number
  clientTimeIso: string
  sentAtUtc: string
}

export interface NewMessage {
  conversationId: string
  messageId?: string
  type?: string
  body: string
  /** User ids. */
  mentions?: string[]
  attachments?: MessageAttachment[]
  replyTo?: string
  /** After this time the message disappears. */
  expiresInMs?: number
  clientMeta?: ClientMeta
}

export interface AppendResult {
  level: 'accepted' | 'rejected'
  conversationId: string
  messageId: string
  code?: string
  message?: string
}

export type EditResult = { ok: true } | { ok: false; code?: string; message?: string }

/** "me" takes the message away from the one who deletes it only. */
export type DeleteScope = 'everyone' | 'me'

export interface Receipt {
  conversationId?: string
  /** Who has received or read. */
  userId?: string
  upToSeq?: number
}

export interface DeletedMessage {
  conversationId?: string
  messageId?: string
  scope?: DeleteScope
}

export interface ToggledReaction {
  conversationId?: string
  messageId?: string
  /** All of the message's reactions. */
  reactions?: WireReactions
}

interface OfMessage {
  conversationId: string
  messageId: string
}

const NO_ANSWER = { code: 'ACK_TIMEOUT', message: 'No response from the server.' }

/** Everything that the chat says and hears over the signed-in person's socket. */
export function createChatV2Api(socket: ChatSocket, clock: Clock) {
  /** The answer to an event, or null when none has come in time. */
  function ask<Answer>(event: string, payload: unknown, timeoutMs: number) {
    return new Promise<{ answer: Answer } | null>((resolve) => {
      const timer = clock.setTimeout(() => resolve(null), timeoutMs)
      const settle = (answer: Answer) => {
        clock.clearTimeout(timer)
        resolve({ answer })
      }
      const live = socket.getSocket()
      if (!live) {
        socket.emit(event, payload, settle)
        return
      }
      // With a time limit the socket drops what it still holds back by then: what has been reported
      // as failed must not go out later. A broken connection says nothing about the outcome.
      live.timeout(timeoutMs).emit(event, payload, (error: unknown, answer: Answer) => {
        if (!error) settle(answer)
      })
    })
  }

  /** Asks for a change that would make no sense later: without a connection it fails at once. */
  async function emitChatV2WithAck(event: string, payload: object): Promise<unknown> {
    if (!socket.isConnected()) throw actionFailedError(event)
    const reply = await ask(event, payload, CHANGE_TIMEOUT_MS)
    if (!reply) throw actionTimedOutError(event)
    return reply.answer
  }

  function onChatV2Event<Payload>(event: string, listener: (payload: Payload) => void) {
    const hear = (payload: Payload) => listener(payload)
    socket.on(event, hear)
    return () => socket.off(event, hear)
  }

  const hearing =
    <Payload>(event: string) =>
    (listener: (payload: Payload) => void) =>
      onChatV2Event(event, listener)

  async function unblock(payload: object): Promise<void> {
    const ack = (await emitChatV2WithAck('chat:unblock-user', payload)) as Ack | null | undefined
    if (ack?.ok !== true) throw denialError(ack?.code, ack?.message, 'unblock')
  }

  const ChatV2Api = {
    isConnected: () => socket.isConnected(),

    subscribe: (conversationId: string) =>
      new Promise<{ ok: boolean }>((resolve) => {
        socket.emit('chat:subscribe', { conversationId }, (ack?: Ack) =>
          resolve({ ok: Boolean(ack?.ok) }),
        )
      }),
    unsubscribe(conversationId: string): void {
      socket.emit('chat:unsubscribe', { conversationId })
    },

    onMessages: (listener: (messages: WireMessage[]) => void) =>
      onChatV2Event<{ messages?: WireMessage[] } | undefined>('chat:messages', (payload) =>
        listener(payload?.messages ?? []),
      ),
    onAppended: hearing<unknown>('chat:appended'),

    /** Never fails: a refusal, or no answer in time, is a result. */
    async append(input: NewMessage): Promise<AppendResult | null | undefined> {
      const messageId = input.messageId ?? newClientMessageId()
      const payload = { type: 'text', ...input, messageId }
      const reply = await ask<AppendResult | null>('chat:append', payload, MESSAGE_TIMEOUT_MS)
      if (reply) return reply.answer
      return {
        level: 'rejected',
        conversationId: input.conversationId,
        messageId,
        ...NO_ANSWER,
      }
    },

    markSeen(conversationId: string, upToSeq: number): void {
      socket.emit('chat:seen', { conversationId, upToSeq })
    },
    onSeen: hearing<Receipt>('chat:seen'),
    markDelivered(conversationId: string, upToSeq?: number): void {
      socket.emit('chat:delivered', {
        conversationId,
        ...(typeof upToSeq === 'number' && { upToSeq }),
      })
    },
    onDelivered: hearing<Receipt>('chat:delivered'),

    async editMessage(
      conversationId: string,
      messageId: string,
      newText: string,
    ): Promise<EditResult> {
      const payload = { conversationId, messageId, newText }
      const reply = await ask<Ack | null>('chat:edit', payload, MESSAGE_TIMEOUT_MS)
      if (!reply) return { ok: false, ...NO_ANSWER }
      if (reply.answer?.ok !== false) return { ok: true }
      return { ok: false, code: reply.answer.code, message: reply.answer.message }
    },
    onEdited: hearing<unknown>('chat:edited'),

    deleteMessage(
      conversationId: string,
      messageId: string,
      scope: DeleteScope = 'everyone',
    ): void {
      socket.emit('chat:delete', { conversationId, messageId, scope })
    },
    onDeleted: hearing<DeletedMessage>('chat:deleted'),

    /** The service's answer; nothing when none has come in time. */
    async toggleReaction(
      conversationId: string,
      messageId: string,
      reaction: number,
    ): Promise<Ack | null | undefined> {
      const payload = { conversationId, messageId, reaction }
      const reply = await ask<Ack | null>('chat:toggle-reaction', payload, MESSAGE_TIMEOUT_MS)
      return reply?.answer
    },
    onReactionToggled: hearing<ToggledReaction>('chat:reaction-toggled'),

    addComment(payload: OfMessage & { text: string }): void {
      socket.emit('chat:add-comment', payload)
    },
    /** The answer comes as an event of its own. */
    getComments(payload: OfMessage): void {
      socket.emit('chat:get-comments', payload)
    },
    subscribeComments(messageId: string): void {
      socket.emit('chat:subscribe-comments', { messageId })
    },
    unsubscribeComments(messageId: string): void {
      socket.emit('chat:unsubscribe-comments', { messageId })
    },
    onCommentAdded: hearing<WireComment & OfMessage>('chat:comment-added'),
    onComments: hearing<OfMessage & { comments: WireComment[] }>('chat:comments'),

    blockUserDirect(userId: string, origin = 'chat'): void {
      socket.emit('chat:block-user', { blockedUserId: userId, origin })
    },
    unblockUserDirect: (userId: string) => unblock({ blockedUserId: userId }),
    unblockUser: (conversationId: string, userId: string) => unblock({ conversationId, userId }),
    onUserBlocked: hearing<{ blockedUserId?: string }>('chat:user-blocked'),
    onUserUnblocked: hearing<{ blockedUserId?: string }>('chat:user-unblocked'),
  }

  return { ChatV2Api, emitChatV2WithAck, onChatV2Event }
}

export type ChatV2Api = ReturnType<typeof createChatV2Api>['ChatV2Api']

export const { ChatV2Api, emitChatV2WithAck, onChatV2Event } = createChatV2Api(
  chatV2Socket,
  systemClock,
)
