import type { QueryClient } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { chatTexts } from '../operations/chat-texts.ts'
import type { ChatV2Api, DeleteScope } from '../operations/chat-v2-api.ts'
import type { Outcomes } from '../operations/outcomes.ts'
import type { DeletedMessages } from './deleted-messages.ts'
import { cachedMessagePages, invalidateConversations, updateMessagePages } from './message-cache.ts'
import {
  applyServerMessages,
  changeMessage,
  findMessage,
  removeMessages,
  tombstone,
} from './message-pages.ts'
import type { MessageReads } from './message-reads.ts'
import { toggleReaction } from './reactions.ts'

const EDIT_REJECTED = 'EDIT_REJECTED'

interface MessageActionsParts {
  cache: QueryClient
  clock: Clock
  api: Pick<ChatV2Api, 'editMessage' | 'deleteMessage' | 'onDeleted' | 'toggleReaction'>
  outcomes: Pick<Outcomes, 'isHeard'>
  reads: Pick<MessageReads, 'readAgain'>
  deleted: DeletedMessages
  /** Null without a session. */
  ownUserId(): string | null
  showError(text: string): void
}

interface OfMessage {
  conversationId: string
  messageId: string
}

/** Changes to messages show at once, and are taken back when the service does not make them. */
export function createMessageActions(parts: MessageActionsParts) {
  const { cache, clock, api, outcomes, reads, deleted, ownUserId, showError } = parts

  const nowIso = () => new Date(clock.now()).toISOString()

  const held = ({ conversationId, messageId }: OfMessage) =>
    findMessage(cachedMessagePages(cache, conversationId) ?? [], messageId)

  /** Returns how to take the change back, but for what others have changed since. */
  function change(
    { conversationId, messageId }: OfMessage,
    changed: (message: ChatMessage) => Partial<ChatMessage>,
  ): () => void {
    const apply = (update: (message: ChatMessage) => ChatMessage) =>
      updateMessagePages(cache, conversationId, (pages) => changeMessage(pages, messageId, update))
    let undo = (message: ChatMessage) => message
    apply((before) => {
      const fields = changed(before)
      const names = Object.keys(fields) as (keyof ChatMessage)[]
      undo = (message) =>
        names.every((name) => message[name] === fields[name])
          ? { ...message, ...Object.fromEntries(names.map((name) => [name, before[name]])) }
          : message
      return { ...before, ...fields }
    })
    return () => apply((message) => undo(message))
  }

  /** What the service holds of the message, which then stands in the cache, too. */
  async function readTruth({ conversationId, messageId }: OfMessage, serverSeq?: number) {
    const beforeSeq = serverSeq === undefined ? undefined : serverSeq + 1
    const messages = await reads.readAgain(conversationId, beforeSeq)
    return messages.find(({ _id }) => _id === messageId)
  }

  function readTruthQuietly(message: OfMessage): void {
    const queryKey = queryKeys.messages.list(message.conversationId)
    readTruth(message, held(message)?.serverSeq).catch(() =>
      // What is shown may be wrong until the messages have been read again.
      cache.invalidateQueries({ queryKey, exact: true }),
    )
  }

  /** Whose change it is; without a session there is none. */
  function requireUser(failure: 'composer.toastEditFailed' | 'actions.deleteFailed'): string {
    const userId = ownUserId()
    if (userId) return userId
    const text = chatTexts()(failure)
    showError(text)
    throw new Error(text)
  }

  async function editMessage(message: OfMessage & { newText: string }): Promise<void> {
    const { conversationId, messageId, newText } = message
    const userId = requireUser('composer.toastEditFailed')
    const undo = change(message, () => ({ text: newText, editedAt: nowIso() }))
    const result = await api.editMessage(conversationId, messageId, newText)
    if (result.ok || ownUserId() !== userId) return
    undo()
    showError(chatTexts()('composer.toastEditRejected'))
    // Without an answer the service may have made the change all the same.
    readTruthQuietly(message)
    throw new Error(EDIT_REJECTED)
  }

  function hide({ conversationId, messageId }: OfMessage): void {
    deleted.markRecentlyDeleted(messageId)
    const ids = new Set([messageId])
    updateMessagePages(cache, conversationId, (pages) => removeMessages(pages, ids))
  }

  /** The service answers no deletion: it tells everybody, or nothing has happened. */
  async function confirmDeletion(message: OfMessage, scope: DeleteScope, serverSeq?: number) {
    const { conversationId, messageId } = message
    const userId = ownUserId()
    const listen = (hear: () => void) =>
      api.onDeleted((event) => {
        if (event.messageId === messageId && event.scope === scope) hear()
      })
    while (!(await outcomes.isHeard(listen))) {
      try {
        const found = await readTruth(message, serverSeq)
        if (!found || found.deletedAt) return
        deleted.unmarkDeleted(messageId)
        updateMessagePages(cache, conversationId, (pages) => applyServerMessages(pages, [found]))
        showError(chatTexts()('actions.deleteFailed'))
        return
      } catch {
        // No network: what became of it shows after the next connection.
        if (ownUserId() !== userId) return
      }
    }
  }

  async function deleteMessage(message: OfMessage & { scope?: DeleteScope }): Promise<void> {
    const { conversationId, messageId, scope = 'everyone' } = message
    requireUser('actions.deleteFailed')
    const serverSeq = held(message)?.serverSeq
    if (scope === 'everyone') change(message, (before) => tombstone(before, nowIso()))
    else hide(message)
    void confirmDeletion(message, scope, serverSeq)
    api.deleteMessage(conversationId, messageId, scope)
    void invalidateConversations(cache)
  }

  async function react(
    message: OfMessage & { reaction: number; chatType: Conversation['type'] | undefined },
  ): Promise<void> {
    const { conversationId, messageId, reaction, chatType } = message
    const userId = ownUserId()
    if (!userId) throw new Error('Not authenticated')
    // Between two people the service's own event is as fast.
    const undo =
      chatType === 'direct'
        ? null
        : change(message, ({ reactions }) => ({
            reactions: toggleReaction(reactions, reaction, userId),
          }))
    const ack = await api.toggleReaction(conversationId, messageId, reaction)
    if (ack?.ok === false) {
      undo?.()
      throw new Error(ack.message || 'reaction refused')
    }
    if (!ack) readTruthQuietly(message)
  }

  return { editMessage, deleteMessage, toggleReaction: react }
}
