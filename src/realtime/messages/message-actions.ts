import type { QueryClient } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import type { Clock } from '#core/page/clock.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { chatTexts } from '../operations/chat-texts.ts'
import type { ChatV2Api, DeleteScope, EditResult } from '../operations/chat-v2-api.ts'
import type { Outcomes } from '../operations/outcomes.ts'
import type { DeletedMessages } from './deleted-messages.ts'
import { cachedMessagePages, invalidateConversations, updateMessagePages } from './message-cache.ts'
import {
  applyServerMessages,
  changeMessage,
  findMessage,
  loadedFrom,
  removeMessages,
  tombstone,
} from './message-pages.ts'
import type { MessageReads } from './message-reads.ts'
import { sentAt } from './ordered-messages.ts'
import { toggleReaction } from './reactions.ts'

const EDIT_REJECTED = 'EDIT_REJECTED'

interface MessageActionsParts {
  cache: QueryClient
  clock: Clock
  api: Pick<
    ChatV2Api,
    'editMessage' | 'onMessages' | 'deleteMessage' | 'onDeleted' | 'toggleReaction'
  >
  outcomes: Pick<Outcomes, 'isHeard'>
  reads: Pick<MessageReads, 'readAgain'>
  deleted: DeletedMessages
  /** Null without a session. */
  ownUserId(): string | null
  showError(text: string): void
  /** A reload loses a deletion that has not gone out. Returns how to let the page go. */
  holdPage(): () => void
}

interface OfMessage {
  conversationId: string
  messageId: string
}

type Edit = OfMessage & { newText: string }

/** An edit's time, by the service's clock: if the device's is ahead, no later copy would supersede it. */
function justAfter(message: ChatMessage): string {
  return new Date((Date.parse(message.editedAt ?? '') || sentAt(message)) + 1).toISOString()
}

/** Changes to messages show at once, and are taken back when the service does not make them. */
export function createMessageActions(parts: MessageActionsParts) {
  const { cache, clock, api, outcomes, reads, deleted, ownUserId, showError } = parts

  /** How to let the page go, for each deletion that is not confirmed. */
  const holds = new Set<() => void>()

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

  /** Who makes the change. Without a session it fails, and the person is told. */
  function requireUser(failure: 'composer.toastEditFailed' | 'actions.deleteFailed'): string {
    const userId = ownUserId()
    if (userId) return userId
    const text = chatTexts()(failure)
    showError(text)
    throw new Error(text)
  }

  /** The service's answer, or its new copy of the message, whichever comes first. */
  function sendEdit({ conversationId, messageId, newText }: Edit): Promise<EditResult> {
    let stopListening = () => {}
    return new Promise<EditResult>((resolve) => {
      stopListening = api.onMessages((copies) => {
        const copy = copies.find((each) => each.messageId === messageId)
        if (copy?.editedAt && copy.body === newText) resolve({ ok: true })
      })
      void api.editMessage(conversationId, messageId, newText).then(resolve)
    }).finally(() => stopListening())
  }

  /** What to tell of an edit that got no answer; nothing when it is stored. */
  async function failureOfUnanswered(edit: Edit) {
    try {
      const found = await readTruth(edit, held(edit)?.serverSeq)
      return found?.text.trim() === edit.newText.trim() ? null : 'composer.toastEditFailed'
    } catch {
      return 'shared.connection.actionTimedOut'
    }
  }

  async function editMessage(edit: Edit): Promise<void> {
    const userId = requireUser('composer.toastEditFailed')
    const undo = change(edit, (before) => ({ text: edit.newText, editedAt: justAfter(before) }))
    const result = await sendEdit(edit)
    if (result.ok || ownUserId() !== userId) return
    const failure =
      result.code === 'ACK_TIMEOUT' ? await failureOfUnanswered(edit) : 'composer.toastEditRejected'
    if (!failure || ownUserId() !== userId) return
    undo()
    showError(chatTexts()(failure))
    readTruthQuietly(edit)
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
        updateMessagePages(cache, conversationId, (pages) =>
          // The list may begin later by now, and would have a gap after the message.
          (found.serverSeq ?? Infinity) < loadedFrom(pages)
            ? pages
            : applyServerMessages(pages, [found]),
        )
        showError(chatTexts()('actions.deleteFailed'))
        return
      } catch (error) {
        // Without a network the outcome shows after the next connection; in a group that was left, never.
        if (ownUserId() !== userId || isFinalStatus(statusOf(error))) return
      }
    }
  }

  async function deleteMessage(message: OfMessage & { scope?: DeleteScope }): Promise<void> {
    const { conversationId, messageId, scope = 'everyone' } = message
    requireUser('actions.deleteFailed')
    const serverSeq = held(message)?.serverSeq
    if (scope === 'everyone') change(message, (before) => tombstone(before, nowIso()))
    else hide(message)
    const letPageGo = parts.holdPage()
    holds.add(letPageGo)
    void confirmDeletion(message, scope, serverSeq).then(() => {
      if (!holds.delete(letPageGo)) return
      letPageGo()
      // Read any earlier, the lists would show the message again.
      void invalidateConversations(cache)
    })
    api.deleteMessage(conversationId, messageId, scope)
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

  /** Whoever waited for their deletions has signed out. */
  function forget(): void {
    for (const letPageGo of holds) letPageGo()
    holds.clear()
  }

  return { editMessage, deleteMessage, toggleReaction: react, forget }
}
