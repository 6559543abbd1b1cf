import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { NewSupportTicket, SupportTicketCategory } from './ticket-records.ts'

interface TicketDrafts {
  category: SupportTicketCategory
  subject: string
  body: string
  /** By the id of their ticket. */
  replies: ReadonlyMap<string, string>
}

const EMPTY: TicketDrafts = { category: 'support', subject: '', body: '', replies: new Map() }

/** What is written but not sent. It outlasts the page, so that people can look something up. */
export const useTicketDrafts = create<TicketDrafts>()(() => EMPTY)

export function draftTicket(change: Partial<Omit<TicketDrafts, 'replies'>>): void {
  useTicketDrafts.setState(change)
}

/** Empties the form, unless somebody has gone on writing. Tells whether there is anything left to send. */
export function forgetSentTicket(sent: NewSupportTicket): boolean {
  const { subject, body } = useTicketDrafts.getState()
  const hasMore = subject.trim() !== sent.subject || body.trim() !== sent.body
  if (!hasMore) draftTicket({ subject: '', body: '' })
  return hasMore && Boolean(subject.trim() || body.trim())
}

export function draftReply(ticketId: string, text: string): void {
  useTicketDrafts.setState(({ replies }) => ({ replies: new Map(replies).set(ticketId, text) }))
}

/** Takes over a reply that its own, closed ticket accepts no more. */
export function moveReplyToNewTicket(ticketId: string): void {
  const { body, replies } = useTicketDrafts.getState()
  const reply = replies.get(ticketId)
  if (!reply?.trim()) return
  draftTicket({ body: body.trim() ? `${body}\n\n${reply}` : reply })
  draftReply(ticketId, '')
}

holdPageWhile(useTicketDrafts, ({ subject, body, replies }) =>
  [subject, body, ...replies.values()].some((text) => text.trim()),
)

onSignOut('stores', () => useTicketDrafts.setState(EMPTY))
