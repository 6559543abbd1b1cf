import { tellOfEnd } from '#chat/composer/ended-words.ts'
import { followKept } from '#core/cache/follow-kept.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import type { EventComment, RoomEvent } from '../../api/event-records.ts'
import { ROOMS_QUERY_KEYS } from '../../api/keys.ts'
import { isRefusal } from '../../api/requests.ts'
import { roomsApi } from '../../api/rooms-api.ts'

interface CommentDraft {
  /** The room that the event belongs to. */
  roomId: string
  text: string
  /** What the text begins with and is on its way, for as long as nobody has typed over it. */
  sent: string
  replyTo: EventComment | null
}

const LOOK_MS = 60_000

/** The unsent comments, by event. They outlast the sheet, a lost connection and a minimised stage. */
export const commentDrafts = keepForms<CommentDraft>(
  { roomId: '', text: '', sent: '', replyTo: null },
  ({ text }) => text,
)

// Of an event's end only its stage hears.
followKept<RoomEvent>([commentDrafts], commentDrafts.written, (eventId) => {
  const { roomId } = commentDrafts.formOf(eventId)
  return {
    read: {
      queryKey: ROOMS_QUERY_KEYS.event(roomId, eventId),
      queryFn: () => roomsApi.event(roomId, eventId),
      refetchInterval: LOOK_MS,
    },
    hear({ data, error }) {
      const isOver = data?.status === 'ended' || data?.status === 'cancelled'
      if (!isOver && !isRefusal(error)) return
      tellOfEnd([commentDrafts.formOf(eventId).text])
      commentDrafts.discard(eventId)
    },
  }
})

export function writeComment(roomId: string, eventId: string, text: string): void {
  const { sent } = commentDrafts.formOf(eventId)
  commentDrafts.change(eventId, { roomId, text, sent: text.startsWith(sent) ? sent : '' })
}

/** Empties the draft of what was sent. What was typed or chosen meanwhile stays. */
export function clearSent(eventId: string, carried: CommentDraft): void {
  const { text, sent, replyTo } = commentDrafts.formOf(eventId)
  if (sent !== carried.text) return
  commentDrafts.change(eventId, {
    text: text.slice(sent.length),
    sent: '',
    replyTo: replyTo === carried.replyTo ? null : replyTo,
  })
}
