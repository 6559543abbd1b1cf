import { keepForms } from '#core/page/kept-forms.ts'
import type { EventComment } from '../../api/event-records.ts'

interface CommentDraft {
  text: string
  replyTo: EventComment | null
}

/** The unsent comments, by event. They outlast the sheet, a lost connection and a minimised stage. */
export const commentDrafts = keepForms<CommentDraft>(
  { text: '', replyTo: null },
  ({ text }) => text,
)

/** Empties the draft of what was sent. What was typed or chosen meanwhile stays. */
export function clearSent(eventId: string, sent: CommentDraft): void {
  const { text, replyTo } = commentDrafts.formOf(eventId)
  commentDrafts.change(eventId, {
    text: text.startsWith(sent.text) ? text.slice(sent.text.length) : text,
    replyTo: replyTo === sent.replyTo ? null : replyTo,
  })
}
