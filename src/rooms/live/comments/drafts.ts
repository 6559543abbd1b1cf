import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { EventComment } from '../../api/event-records.ts'

interface CommentDraft {
  text: string
  replyTo: EventComment | null
}

const EMPTY: CommentDraft = { text: '', replyTo: null }

/** The unsent comments, by event. They outlast the sheet, a lost connection and a minimised stage. */
const useDrafts = create<ReadonlyMap<string, CommentDraft>>(() => new Map())

holdPageWhile(useDrafts, (drafts) => [...drafts.values()].some(({ text }) => text.trim()))
onSignOut('stores', () => useDrafts.setState(new Map(), true))

export const useCommentDraft = (eventId: string) =>
  useDrafts((drafts) => drafts.get(eventId) ?? EMPTY)

export function changeDraft(eventId: string, change: Partial<CommentDraft>): void {
  useDrafts.setState(
    (drafts) => new Map(drafts).set(eventId, { ...EMPTY, ...drafts.get(eventId), ...change }),
    true,
  )
}

/** Empties the draft of what was sent. What was typed or chosen meanwhile stays. */
export function clearSent(eventId: string, sent: CommentDraft): void {
  const { text, replyTo } = useDrafts.getState().get(eventId) ?? EMPTY
  changeDraft(eventId, {
    text: text.startsWith(sent.text) ? text.slice(sent.text.length) : text,
    replyTo: replyTo === sent.replyTo ? null : replyTo,
  })
}
