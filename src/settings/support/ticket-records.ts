import {
  convertedTextOf,
  fieldsOf,
  listOf,
  nonEmptyTextOrNull,
  oneOf,
  textOf,
} from '#lib/readers.ts'

export const SUPPORT_TICKET_CATEGORIES = ['support', 'family_app', 'safety', 'other'] as const
export type SupportTicketCategory = (typeof SUPPORT_TICKET_CATEGORIES)[number]

const STATES = ['open', 'answered', 'resolved', 'closed'] as const
export type SupportTicketState = (typeof STATES)[number]

/** The longest subject, and the longest text, that the service takes. */
export const TICKET_SUBJECT_MAX = 200
export const TICKET_BODY_MAX = 8000

/** What a ticket is about, for the staff to look at. */
interface SupportTicketContext {
  kind: 'care_window'
  ref: string
}

export interface NewSupportTicket {
  category: SupportTicketCategory
  subject: string
  body: string
  locale: 'fa' | 'en'
  context?: SupportTicketContext
}

export interface CreatedTicket {
  ticketId: string
  ticketNumber: string
}

interface TicketHead extends CreatedTicket {
  subject: string
  familyState: SupportTicketState
}

export interface SupportTicketSummary extends TicketHead {
  /** Staff may file a ticket under a category that the form does not offer. */
  category: string
  lastMessageAt: string | null
  updatedAt: string
}

export interface SupportTicketMessage {
  messageId: string
  author: 'staff' | 'user'
  createdAt: string
  body: string
}

export interface SupportTicket extends TicketHead {
  messages: SupportTicketMessage[]
}

/** Reads left to right in every language. */
export function ticketRef({ ticketNumber }: CreatedTicket): string {
  return `#${ticketNumber}`
}

/** The thread with a reply that the service has taken, unless a read has brought it already. */
export function withReply(ticket: SupportTicket, body: string, createdAt: string): SupportTicket {
  const { messages } = ticket
  if (messages.filter(({ author }) => author === 'user').pop()?.body === body) return ticket
  const reply = { messageId: `sent-${createdAt}`, author: 'user', createdAt, body } as const
  return { ...ticket, messages: [...messages, reply] }
}

export function readCreatedTicket(value: unknown): CreatedTicket | null {
  const fields = fieldsOf(value)
  const ticketId = convertedTextOf(fields.ticketId)
  return ticketId ? { ticketId, ticketNumber: convertedTextOf(fields.ticketNumber) } : null
}

function readHead(value: unknown): TicketHead | null {
  const created = readCreatedTicket(value)
  const { subject, familyState } = fieldsOf(value)
  if (!created) return null
  return { ...created, subject: textOf(subject), familyState: oneOf(STATES, familyState) ?? 'open' }
}

export function readTicketSummary(value: unknown): SupportTicketSummary | null {
  const head = readHead(value)
  const fields = fieldsOf(value)
  if (!head) return null
  return {
    ...head,
    category: textOf(fields.category),
    lastMessageAt: nonEmptyTextOrNull(fields.lastMessageAt),
    updatedAt: textOf(fields.updatedAt),
  }
}

function readMessage(value: unknown): SupportTicketMessage | null {
  const fields = fieldsOf(value)
  const messageId = convertedTextOf(fields.messageId)
  if (!messageId) return null
  return {
    messageId,
    author: fields.author === 'staff' ? 'staff' : 'user',
    createdAt: textOf(fields.createdAt),
    body: textOf(fields.body),
  }
}

export function readTicket(value: unknown): SupportTicket | null {
  const head = readHead(value)
  return head && { ...head, messages: listOf(fieldsOf(value).messages, readMessage) }
}
