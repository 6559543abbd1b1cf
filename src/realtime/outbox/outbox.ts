import type { MessageAttachment } from '#core/records/message.ts'
import { classifyUploadFailure } from '#uploads/failures/upload-failure.ts'
import { STEP_TIMEOUT_MS } from '#uploads/sending/attachments-client.ts'
import type { UploadedSoFar, UploadOptions } from '#uploads/sending/create-uploads.ts'
import { toMessageAttachment, type UploadedFile } from '#uploads/sending/uploaded-file.ts'
import type { ConversationsRestApi } from '../conversations/conversations-client.ts'
import type { AppendResult, ChatV2Api } from '../operations/chat-v2-api.ts'
import { newClientMessageId } from '../operations/client-message-id.ts'
import { type AttachingParts, createAttaching } from './attaching.ts'
import { buildClientMeta, isAssistantConversationId } from './client-meta.ts'
import type { Mentions } from './mentions.ts'
import {
  answersNothing,
  type OutboxEntry,
  type OutboxStore,
  type OutgoingFile,
  outboxEntriesOf,
} from './outbox-store.ts'

/** How long an entry waits for a connection before it reads as not sent. */
const OFFLINE_PATIENCE_MS = 15_000
/** Uploads may take any time, as long as some of their bytes go out within this one. */
const STALL_MS = 60_000
/** What keeps an upload back only for now. */
const MAY_PASS: readonly string[] = ['offline', 'session', 'server']
const CARE_OVER = 'CARE_GROUP_CLOSED'
/** How many of the newest messages are searched for one that got no answer. */
const LOOKED_THROUGH = 100

export interface OutboxParts extends AttachingParts {
  store: OutboxStore
  api: Pick<ChatV2Api, 'isConnected' | 'append'>
  onSocketState(listener: (state: string) => void): () => void
  uploadAttachment(file: File, options: UploadOptions): Promise<UploadedFile>
  rest: Pick<ConversationsRestApi, 'getMessages'>
  mentions: Pick<Mentions, 'resolveMentions'>
}

export interface OutgoingMessage {
  conversationId: string
  text?: string
  replyTo?: string
  /** Attachments that are uploaded already. */
  attachments?: readonly MessageAttachment[]
  files?: readonly OutgoingFile[]
  expiresInMs?: number
  isForNow?: boolean
}

/**
 * Brings what people write to the service: each message once, under an id that a repetition keeps.
 * While there is no connection nothing is handed to the socket, so that a message that its writer
 * discards meanwhile never goes out.
 */
export function createOutbox(parts: OutboxParts) {
  const { store, clock, api } = parts
  const entries = store.getState

  /** Entries that are being worked on, by message id: the controller stops their uploads. */
  const working = new Map<string, AbortController>()
  /** Entries that lack only a connection, by message id: the timer will call them not sent. */
  const waiting = new Map<string, unknown>()
  const attaching = createAttaching(parts)
  /** What has been uploaded of each file, which a retry need not upload again. */
  const uploads = new WeakMap<OutgoingFile, UploadedSoFar>()
  /** The last attempt to send each message that has got no answer yet, by message id. */
  const unanswered = new Map<string, symbol>()
  let letPageGo: (() => void) | null = null

  store.subscribe(({ byConversation }) => {
    // Where the care is over, what was refused stays to be read, and can never be sent.
    const isLosable = [...byConversation.values()].some((list) =>
      list.some(({ isAccepted, failureCode }) => !isAccepted && failureCode !== CARE_OVER),
    )
    if (isLosable) letPageGo ??= parts.holdPage()
    else {
      letPageGo?.()
      letPageGo = null
    }
  })

  parts.onSocketState((state) => {
    if (state !== 'connected') return
    for (const conversationId of attaching.awaited()) void lookForUnanswered(conversationId)
    for (const conversationId of entries().byConversation.keys()) {
      retryFailedOutboxEntries(conversationId)
    }
  })

  /** Sends a chat's entries again, in the order they were written. A refused one waits for its writer. */
  function retryFailedOutboxEntries(conversationId: string): void {
    for (const entry of outboxEntriesOf(conversationId)(entries())) {
      const { messageId, status, failureKind, isForNow } = entry
      const mayGoLate = failureKind !== 'rejected' && !isForNow
      const isDue = status === 'failed' ? mayGoLate : waiting.has(messageId)
      if (isDue) void runOutboxEntry(conversationId, messageId)
      // An unanswered one was lost with its connection, or else the service knows it by its id. Later
      // ones must not overtake it.
      else if (unanswered.has(messageId)) void send(entry)
    }
  }

  function stopWaiting(messageId: string): void {
    clock.clearTimeout(waiting.get(messageId))
    waiting.delete(messageId)
  }

  function fail(
    { conversationId, messageId }: OutboxEntry,
    failureKind: OutboxEntry['failureKind'],
    { code, message }: Pick<AppendResult, 'code' | 'message'> = {},
  ): void {
    entries().patch(conversationId, messageId, {
      status: 'failed',
      failureKind,
      // A closed group stays closed, though the next attempt may fail for want of a network.
      ...(code && { failureCode: code }),
      failureText: message,
    })
  }

  async function upload(entry: OutboxEntry, worker: AbortController) {
    const { conversationId, messageId, files } = entry
    const { signal } = worker
    // One timer for all files: some may stand in line while the others go out.
    let stall: unknown = null
    let toSend = files.length
    const onProgress = () => {
      clock.clearTimeout(stall)
      stall = clock.setTimeout(() => worker.abort(), toSend > 0 ? STALL_MS : STEP_TIMEOUT_MS)
    }
    const onSent = () => {
      toSend--
      onProgress()
    }
    onProgress()
    const attachments = files.map(async (outgoing): Promise<MessageAttachment> => {
      const { file, kind, extraMeta } = outgoing
      const soFar = uploads.get(outgoing) ?? { stored: new Map() }
      uploads.set(outgoing, soFar)
      const options = { conversationId, kind, signal, onProgress, onSent, soFar }
      try {
        const attachment = toMessageAttachment(await parts.uploadAttachment(file, options))
        return { ...attachment, meta: { ...attachment.meta, ...extraMeta } }
      } catch (failure) {
        // The others fail because they are stopped then.
        if (!signal.aborted) entries().patch(conversationId, messageId, { failedFile: outgoing })
        throw failure
      }
    })
    return Promise.all(attachments).finally(() => clock.clearTimeout(stall))
  }

  function accept(conversationId: string, messageId: string): void {
    stopWaiting(messageId)
    unanswered.delete(messageId)
    entries().patch(conversationId, messageId, { status: 'sending', isAccepted: true })
  }

  /** Asks which messages are stored: a closed or hidden chat does not, and readers wait for the files. */
  async function lookForUnanswered(conversationId: string): Promise<void> {
    try {
      const { messages } = await parts.rest.getMessages(conversationId, { limit: LOOKED_THROUGH })
      const isStored = (id: string) => messages.some((each) => each.messageId === id)
      attaching.attachStored(isStored)
      for (const { messageId } of outboxEntriesOf(conversationId)(entries())) {
        if (isStored(messageId)) accept(conversationId, messageId)
      }
    } catch {
      // The next connection sends it again.
    }
  }

  async function send(entry: OutboxEntry): Promise<void> {
    const { conversationId, messageId, text, uploaded = [], replyTo, expiresInMs } = entry
    attaching.expect(messageId, { conversationId, attachments: uploaded })
    const message = {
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
    }
    const attempt = Symbol(messageId)
    unanswered.set(messageId, attempt)
    const result = await api.append(message)
    // It was sent again, or found by a reading, or its writer has signed out.
    if (unanswered.get(messageId) !== attempt) return
    unanswered.delete(messageId)
    if (result && result.code !== 'ACK_TIMEOUT') {
      if (result.level === 'rejected') return fail(entry, 'rejected', result)
      attaching.attachStored((id) => id === messageId)
      return accept(conversationId, messageId)
    }
    fail(entry, 'transport')
    void lookForUnanswered(conversationId)
  }

  async function work(conversationId: string, messageId: string, worker: AbortController) {
    const current = () => entries().get(conversationId, messageId)
    const patch = (fields: Partial<OutboxEntry>) =>
      entries().patch(conversationId, messageId, fields)

    const entry = current()
    if (!entry) return
    if (!entry.uploaded && entry.files.length > 0 && api.isConnected()) {
      patch({ status: 'uploading', failedFile: undefined })
      const uploaded = await upload(entry, worker)
      if (worker.signal.aborted) return
      patch({ uploaded })
    }
    patch({ status: 'sending' })
    const ready = current()
    if (!ready) return
    if (api.isConnected()) {
      // Its answer may be lost with the connection. Then it goes again, and can be refused meanwhile.
      working.delete(messageId)
      await send(ready)
    } else {
      waiting.set(
        messageId,
        clock.setTimeout(() => fail(ready, 'transport'), OFFLINE_PATIENCE_MS),
      )
    }
  }

  /** Takes an entry as far as it gets. Never throws. */
  async function runOutboxEntry(conversationId: string, messageId: string): Promise<void> {
    if (working.has(messageId) || unanswered.has(messageId)) return
    const worker = new AbortController()
    working.set(messageId, worker)
    stopWaiting(messageId)
    try {
      await work(conversationId, messageId, worker)
    } catch (failure) {
      // Its writer has discarded it, or has no session any more.
      if (working.get(messageId) !== worker) return
      // One failed upload fails them all; the others need not go on.
      worker.abort()
      const entry = entries().get(conversationId, messageId)
      const { cause } = classifyUploadFailure(failure)
      // A large file must not go out with every connection, only to be refused again.
      if (entry && MAY_PASS.includes(cause)) fail(entry, 'transport')
      else if (entry) fail(entry, 'rejected', { code: cause })
    } finally {
      if (working.get(messageId) === worker) working.delete(messageId)
    }
  }

  async function retryOutboxEntry(conversationId: string, messageId: string): Promise<void> {
    const entry = entries().get(conversationId, messageId)
    if (entry?.status !== 'failed') return
    if (answersNothing(entry)) entries().patch(conversationId, messageId, { replyTo: undefined })
    await runOutboxEntry(conversationId, messageId)
  }

  /** Ends all work with a session. What was not sent waits for its writer to come back, and for their press. */
  function rest(): void {
    for (const worker of working.values()) worker.abort()
    working.clear()
    for (const timer of waiting.values()) clock.clearTimeout(timer)
    waiting.clear()
    unanswered.clear()
    attaching.rest()
    for (const list of entries().byConversation.values()) {
      for (const entry of list) {
        if (entry.isAccepted) entries().remove(entry.conversationId, entry.messageId)
        else if (entry.status !== 'failed' || entry.failureKind !== 'rejected')
          fail(entry, 'rejected')
      }
    }
  }

  return {
    /** Shows the message at once and sends it in the background. Returns its id. */
    enqueueOutgoingMessage(message: OutgoingMessage): string {
      const { conversationId, text = '', replyTo, attachments, files = [] } = message
      const { expiresInMs, isForNow } = message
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
        isForNow,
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

    /** Removes the entries of messages that are stored, though no answer may have said so. */
    settleStored(conversationId: string, isStored: (messageId: string) => boolean): void {
      // Files are attached even if the writer has discarded the message, taking it for not sent.
      attaching.attachStored(isStored)
      for (const { messageId } of outboxEntriesOf(conversationId)(entries())) {
        if (isStored(messageId)) entries().remove(conversationId, messageId)
      }
    },

    rest,

    /** Nothing of one person may be sent, or seen, by the next. */
    clear(): void {
      rest()
      attaching.clear()
      entries().clear()
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
