import type { Clock } from '#core/page/clock.ts'
import type { MessageAttachment } from '#core/records/message.ts'
import type { UploadOptions } from '#uploads/sending/create-uploads.ts'
import { toMessageAttachment, type UploadedFile } from '#uploads/sending/uploaded-file.ts'
import type { ChatV2Api } from '../operations/chat-v2-api.ts'
import { newClientMessageId } from '../operations/client-message-id.ts'
import { buildClientMeta, isAssistantConversationId } from './client-meta.ts'
import type { Mentions } from './mentions.ts'
import type { OutboxEntry, OutboxStore, OutgoingFile } from './outbox-store.ts'

/** How long an entry waits for a connection before it reads as not sent. */
const OFFLINE_PATIENCE_MS = 15_000

export interface OutboxParts {
  store: OutboxStore
  clock: Clock
  api: Pick<ChatV2Api, 'isConnected' | 'append'>
  onSocketState(listener: (state: string) => void): () => void
  uploadAttachment(file: File, options: UploadOptions): Promise<UploadedFile>
  attachUploadToMessage(attachmentId: string, messageId: string): Promise<void>
  mentions: Pick<Mentions, 'resolveMentions'>
  /** A reload loses what is not sent. Returns how to let the page go. */
  holdPage(): () => void
}

export interface OutgoingMessage {
  conversationId: string
  text?: string
  replyTo?: string
  /** Attachments that are uploaded already. */
  attachments?: readonly MessageAttachment[]
  files?: readonly OutgoingFile[]
  expiresInMs?: number
}

/**
 * Brings what people write to the service: each message once, under an id that a repetition keeps.
 * While there is no connection nothing is handed to the socket, so that a message that its writer
 * discards meanwhile never goes out.
 */
export function createOutbox(parts: OutboxParts) {
  const { store, clock, api } = parts
  const entries = store.getState

  /** By message id; with it the uploads of an entry can be stopped. */
  const working = new Map<string, AbortController>()
  /** Ready but for a connection: by message id, the timer that will call them not sent. */
  const waiting = new Map<string, unknown>()
  /** Raised by a sign-out: what was begun before is nobody's any more. */
  let epoch = 0
  let letPageGo: (() => void) | null = null

  store.subscribe(({ byConversation }) => {
    const isLosable = [...byConversation.values()].some((list) =>
      list.some(({ isAccepted }) => !isAccepted),
    )
    if (isLosable) letPageGo ??= parts.holdPage()
    else {
      letPageGo?.()
      letPageGo = null
    }
  })

  parts.onSocketState((state) => {
    if (state !== 'connected') return
    // In the order in which they were written.
    for (const { conversationId, messageId } of [...entries().byConversation.values()].flat()) {
      if (waiting.has(messageId)) void runOutboxEntry(conversationId, messageId)
    }
  })

  function stopWaiting(messageId: string): void {
    clock.clearTimeout(waiting.get(messageId))
    waiting.delete(messageId)
  }

  function fail(
    { conversationId, messageId }: OutboxEntry,
    failureKind: OutboxEntry['failureKind'],
    failureCode?: string,
  ): void {
    entries().patch(conversationId, messageId, {
      status: 'failed',
      failureKind,
      // A closed group stays closed, though the next attempt may fail for want of a network.
      ...(failureCode && { failureCode }),
    })
  }

  async function upload(entry: OutboxEntry, signal: AbortSignal): Promise<MessageAttachment[]> {
    const { conversationId, files } = entry
    return Promise.all(
      files.map(async ({ file, kind, extraMeta }) => {
        const uploaded = await parts.uploadAttachment(file, { conversationId, kind, signal })
        const attachment = toMessageAttachment(uploaded)
        return { ...attachment, meta: { ...attachment.meta, ...extraMeta } }
      }),
    )
  }

  async function send(entry: OutboxEntry): Promise<void> {
    const { conversationId, messageId, text, uploaded = [], replyTo, expiresInMs } = entry
    const started = epoch
    const result = await api.append({
      conversationId,
      messageId,
      type: 'text',
      body: text,
      mentions: parts.mentions.resolveMentions(conversationId, text),
      attachments: uploaded.length > 0 ? [...uploaded] : undefined,
      replyTo,
      expiresInMs,
      clientMeta: isAssistantConversationId(conversationId)
        ? buildClientMeta(new Date(clock.now()))
        : undefined,
    })
    if (started !== epoch) return
    if (!result) fail(entry, 'transport')
    else if (result.level === 'rejected') fail(entry, 'rejected', result.code)
    else {
      entries().patch(conversationId, messageId, { isAccepted: true })
      for (const { meta } of uploaded) {
        // Readers find the file through the message, too.
        if (meta.fileId) parts.attachUploadToMessage(meta.fileId, messageId).catch(() => undefined)
      }
    }
  }

  async function work(conversationId: string, messageId: string, signal: AbortSignal) {
    const current = () => entries().get(conversationId, messageId)
    const patch = (fields: Partial<OutboxEntry>) =>
      entries().patch(conversationId, messageId, fields)

    const entry = current()
    if (!entry) return
    if (!entry.uploaded && entry.files.length > 0) {
      patch({ status: 'uploading' })
      patch({ uploaded: await upload(entry, signal) })
    }
    patch({ status: 'sending' })
    const ready = current()
    if (!ready) return
    if (api.isConnected()) await send(ready)
    else {
      waiting.set(
        messageId,
        clock.setTimeout(() => fail(ready, 'transport'), OFFLINE_PATIENCE_MS),
      )
    }
  }

  /** Takes an entry as far as it gets. Never throws. */
  async function runOutboxEntry(conversationId: string, messageId: string): Promise<void> {
    if (working.has(messageId)) return
    const worker = new AbortController()
    working.set(messageId, worker)
    stopWaiting(messageId)
    try {
      await work(conversationId, messageId, worker.signal)
    } catch {
      // One failed upload fails them all; the others need not go on.
      worker.abort()
      const entry = entries().get(conversationId, messageId)
      if (entry) fail(entry, 'transport')
    } finally {
      if (working.get(messageId) === worker) working.delete(messageId)
    }
  }

  async function retryOutboxEntry(conversationId: string, messageId: string): Promise<void> {
    if (entries().get(conversationId, messageId)?.status !== 'failed') return
    await runOutboxEntry(conversationId, messageId)
  }

  return {
    /** Shows the message at once and sends it in the background. Returns its id. */
    enqueueOutgoingMessage(message: OutgoingMessage): string {
      const { conversationId, text = '', replyTo, attachments, files = [], expiresInMs } = message
      const messageId = newClientMessageId()
      entries().add({
        conversationId,
        messageId,
        type: 'text',
        text,
        replyTo,
        files,
        uploaded: attachments,
        expiresInMs,
        createdAt: new Date(clock.now()).toISOString(),
        status: files.length > 0 && !attachments ? 'uploading' : 'sending',
      })
      void runOutboxEntry(conversationId, messageId)
      return messageId
    },

    runOutboxEntry,
    retryOutboxEntry,

    discardOutboxEntry(conversationId: string, messageId: string): void {
      working.get(messageId)?.abort()
      stopWaiting(messageId)
      entries().remove(conversationId, messageId)
    },

    /** A refused or unanswered message waits for its writer. */
    retryFailedOutboxEntries(conversationId: string): void {
      for (const entry of entries().byConversation.get(conversationId) ?? []) {
        if (entry.failureKind === 'rejected') continue
        void retryOutboxEntry(conversationId, entry.messageId)
      }
    },

    /** Nothing of one person may be sent, or seen, by the next. */
    clear(): void {
      epoch++
      for (const worker of working.values()) worker.abort()
      working.clear()
      for (const timer of waiting.values()) clock.clearTimeout(timer)
      waiting.clear()
      entries().clear()
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
