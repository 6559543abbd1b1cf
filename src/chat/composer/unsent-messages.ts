import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { outboxEntriesOf } from '#realtime/outbox/outbox-store.ts'
import { discardOutboxEntry } from '#realtime/outbox/page-outbox.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import type { PendingAttachment } from './attachments/pending-attachments.ts'
import { type DisappearingTimer, disappearingTimerOptions } from './timer/disappearing-timers.ts'
import type { VoiceNote } from './voice/voice-recorder.ts'

interface ReplyTarget {
  messageId: string
  text: string
  senderName: string
}

interface Unsent {
  text: string
  /** Stays with the text, or what was meant to disappear would be sent for good. */
  timer: DisappearingTimer
  attachments: readonly PendingAttachment[]
  /** Recorded, and waiting to be heard and sent. */
  voice: VoiceNote | null
  /** The message that the next one answers. */
  replyingTo: ReplyTarget | null
  /** A sent message that is being corrected. */
  editing: { messageId: string; text: string; isTouched: boolean } | null
  /** Half-written comments, by the message that they are about. */
  comments: ReadonlyMap<string, string>
}

const NOTHING_UNSENT: Unsent = {
  text: '',
  timer: disappearingTimerOptions[0],
  attachments: [],
  voice: null,
  replyingTo: null,
  editing: null,
  comments: new Map(),
}

export const holdsMessage = ({ text, attachments, voice, editing }: Unsent): boolean =>
  Boolean(text.trim() || attachments.length > 0 || voice || editing?.isTouched)

export const isPrecious = (unsent: Unsent): boolean =>
  holdsMessage(unsent) || [...unsent.comments.values()].some((comment) => comment.trim())

/** What is not sent yet, by conversation. It outlasts the window: a notification may lead away mid-word. */
export const useUnsentMessages = create<ReadonlyMap<string, Unsent>>()(() => new Map())

const unsentOf = (conversationId: string) => (all: ReadonlyMap<string, Unsent>) =>
  all.get(conversationId) ?? NOTHING_UNSENT

export const useUnsent = (conversationId: string): Unsent =>
  useUnsentMessages(unsentOf(conversationId))

export const unsentIn = (conversationId: string): Unsent =>
  unsentOf(conversationId)(useUnsentMessages.getState())

export function changeUnsent(conversationId: string, change: Partial<Unsent>): void {
  const unsent = { ...unsentIn(conversationId), ...change }
  useUnsentMessages.setState(
    new Map(useUnsentMessages.getState()).set(conversationId, unsent),
    true,
  )
}

export function startEdit(conversationId: string, messageId: string, text: string): void {
  changeUnsent(conversationId, {
    editing: { messageId, text, isTouched: false },
    replyingTo: null,
  })
}

/** To be called when a window closes: a correction that changes nothing yet is none to come back to. */
export function forgetUntouchedEdit(conversationId: string): void {
  if (unsentIn(conversationId).editing?.isTouched === false) {
    changeUnsent(conversationId, { editing: null })
  }
}

/** Empties the composer once its message is on its way. A recording that waits is a message of its own. */
export function forgetSent(conversationId: string): void {
  const { voice, comments } = unsentIn(conversationId)
  changeUnsent(conversationId, { ...NOTHING_UNSENT, voice, comments })
}

export function changeComment(conversationId: string, messageId: string, text: string): void {
  const comments = new Map(unsentIn(conversationId).comments)
  if (text) comments.set(messageId, text)
  else comments.delete(messageId)
  changeUnsent(conversationId, { comments })
}

/** Ends a correction that was accepted, unless whoever came back to it meanwhile has gone on writing. */
export function forgetSavedEdit(conversationId: string, messageId: string, text: string): void {
  const { editing } = unsentIn(conversationId)
  if (editing?.messageId === messageId && editing.text === text) {
    changeUnsent(conversationId, { editing: null })
  }
}

export function releasePreviews(attachments: readonly PendingAttachment[]): void {
  for (const { previewUrl } of attachments) if (previewUrl) URL.revokeObjectURL(previewUrl)
}

/** Lets go of the message that was begun; comments have fields of their own. */
export function emptyComposer(conversationId: string): void {
  const { attachments, comments } = unsentIn(conversationId)
  releasePreviews(attachments)
  changeUnsent(conversationId, { ...NOTHING_UNSENT, comments })
}

export function forgetUnsent(conversationId: string): void {
  releasePreviews(unsentIn(conversationId).attachments)
  const others = new Map(useUnsentMessages.getState())
  others.delete(conversationId)
  useUnsentMessages.setState(others, true)
}

export const notSentIn = (conversationId: string) =>
  outboxEntriesOf(conversationId)(useOutboxStore.getState())

/** Empties everything for a writer who is out of the conversation, and could neither see nor delete it. */
export function discardUnsent(conversationId: string): void {
  forgetUnsent(conversationId)
  for (const { messageId } of notSentIn(conversationId)) {
    discardOutboxEntry(conversationId, messageId)
  }
}

holdPageWhile(useUnsentMessages, (all) => [...all.values()].some(isPrecious))

onSignOut('words', () => {
  for (const { attachments } of useUnsentMessages.getState().values()) releasePreviews(attachments)
  useUnsentMessages.setState(new Map(), true)
})
