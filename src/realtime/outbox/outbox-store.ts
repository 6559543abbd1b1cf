import { create } from 'zustand'
import type { MessageAttachment } from '#core/records/message.ts'

export interface OutgoingFile {
  file: File
  kind: 'image' | 'video' | 'audio' | 'file' | 'voice'
  /** Joins what the sent attachment says about itself. */
  extraMeta?: MessageAttachment['meta']
  /** A local address, released with the entry. */
  previewUrl?: string
}

/** A message on its way, until the service sends it back. */
export interface OutboxEntry {
  conversationId: string
  messageId: string
  type: 'text'
  text: string
  replyTo?: string
  files: readonly OutgoingFile[]
  /** Attachments that are ready to be sent. */
  uploaded?: readonly MessageAttachment[]
  expiresInMs?: number
  /** Answers what was asked just now, and later would answer something else: then it waits for the person. */
  isForNow?: boolean
  createdAt: string
  status: 'uploading' | 'sending' | 'failed'
  /** "transport" goes again with the next connection; a refusal waits for the person. */
  failureKind?: 'transport' | 'rejected'
  failureCode?: string
  /** The file that the last upload failed with. */
  failedFile?: OutgoingFile
  /** Why the service refused it, in its own words. */
  failureText?: string
  /** The service has it: nothing would be lost with this entry. */
  isAccepted?: boolean
}

/** Whether the service refuses the message only because the one that it answers is gone. */
export const answersNothing = ({ replyTo, failureKind, failureCode }: OutboxEntry) =>
  replyTo !== undefined && failureKind === 'rejected' && failureCode === 'NOT_FOUND'

interface OutboxState {
  /** Each conversation's entries, in the order in which they were written. */
  byConversation: ReadonlyMap<string, readonly OutboxEntry[]>
  add(entry: OutboxEntry): void
  patch(conversationId: string, messageId: string, fields: Partial<OutboxEntry>): void
  remove(conversationId: string, messageId: string): void
  get(conversationId: string, messageId: string): OutboxEntry | undefined
  clear(): void
}

/** The same empty list each time, so that nothing is drawn again for it. */
const NONE: readonly OutboxEntry[] = []

function releasePreviews({ files }: OutboxEntry): void {
  for (const { previewUrl } of files) if (previewUrl) URL.revokeObjectURL(previewUrl)
}

export function createOutboxStore() {
  return create<OutboxState>()((set, get) => {
    const entriesOf = (conversationId: string) => get().byConversation.get(conversationId) ?? NONE

    function setEntries(conversationId: string, entries: readonly OutboxEntry[]): void {
      const byConversation = new Map(get().byConversation)
      if (entries.length > 0) byConversation.set(conversationId, entries)
      else byConversation.delete(conversationId)
      set({ byConversation })
    }

    return {
      byConversation: new Map(),
      add: (entry) => setEntries(entry.conversationId, [...entriesOf(entry.conversationId), entry]),
      patch(conversationId, messageId, fields) {
        if (!get().get(conversationId, messageId)) return
        setEntries(
          conversationId,
          entriesOf(conversationId).map((entry) =>
            entry.messageId === messageId ? { ...entry, ...fields } : entry,
          ),
        )
      },
      remove(conversationId, messageId) {
        const entry = get().get(conversationId, messageId)
        if (!entry) return
        releasePreviews(entry)
        setEntries(
          conversationId,
          entriesOf(conversationId).filter((each) => each !== entry),
        )
      },
      get: (conversationId, messageId) =>
        entriesOf(conversationId).find((entry) => entry.messageId === messageId),
      clear() {
        for (const entries of get().byConversation.values()) entries.forEach(releasePreviews)
        set({ byConversation: new Map() })
      },
    }
  })
}

export type OutboxStore = ReturnType<typeof createOutboxStore>

export const outboxEntriesOf =
  (conversationId: string) =>
  ({ byConversation }: OutboxState): readonly OutboxEntry[] =>
    byConversation.get(conversationId) ?? NONE
