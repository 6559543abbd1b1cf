import { type Clock, wait } from '#core/page/clock.ts'
import type { MessageAttachment } from '#core/records/message.ts'
import { AttachmentError } from '#uploads/sending/attachments-client.ts'

const FIRST_RETRY_MS = 1000
const LONGEST_RETRY_MS = 30_000

export interface AttachingParts {
  clock: Clock
  attachUploadToMessage(attachmentId: string, messageId: string): Promise<void>
  /** A reload loses what is not done. Returns how to let the page go. */
  holdPage(): () => void
}

interface SentFiles {
  conversationId: string
  attachments: readonly MessageAttachment[]
}

/** Lets those who read a message read its files, once the message is known to be stored. */
export function createAttaching(parts: AttachingParts) {
  /** The files of messages that were sent and are not known to be stored, by message id. */
  const unattached = new Map<string, SentFiles>()
  /** How to let the page go, for each file that is being attached. */
  const running = new Set<() => void>()

  async function attachFile(fileId: string, messageId: string): Promise<void> {
    const letPageGo = parts.holdPage()
    running.add(letPageGo)
    for (let failures = 0; running.has(letPageGo); failures++) {
      try {
        await parts.attachUploadToMessage(fileId, messageId)
        break
      } catch (error) {
        if (error instanceof AttachmentError && error.isFinal) break
        await wait(parts.clock, Math.min(FIRST_RETRY_MS * 2 ** failures, LONGEST_RETRY_MS))
      }
    }
    if (running.delete(letPageGo)) letPageGo()
  }

  function rest(): void {
    for (const letPageGo of running) letPageGo()
    running.clear()
  }

  return {
    expect(messageId: string, files: SentFiles): void {
      if (files.attachments.length > 0) unattached.set(messageId, files)
    },
    /** The conversations in which files wait for news of their message. */
    awaited: () => new Set([...unattached.values()].map(({ conversationId }) => conversationId)),
    attachStored(isStored: (messageId: string) => boolean): void {
      for (const [messageId, { attachments }] of unattached) {
        if (!isStored(messageId)) continue
        unattached.delete(messageId)
        for (const { meta } of attachments) if (meta.fileId) void attachFile(meta.fileId, messageId)
      }
    },
    /** Files whose message is not known to be stored wait for its writer, like the message. */
    rest,
    clear(): void {
      unattached.clear()
      rest()
    },
  }
}
