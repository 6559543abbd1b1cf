import { keepForms } from '#core/page/kept-forms.ts'
import type { SupportTicketCategory } from './ticket-records.ts'

/** What a link to the form for a new ticket says, where another names its ticket. */
export const NEW_TICKET = 'new'

/** What is written but not sent, by ticket; a reply has no subject. People leave to look something up. */
export const ticketDrafts = keepForms(
  { subject: '', body: '' },
  ({ subject, body }) => subject + body,
)

/** The last choice stands for the next ticket too. */
export const ticketCategories = keepForms<{ category: SupportTicketCategory }>(
  { category: 'support' },
  () => '',
)
