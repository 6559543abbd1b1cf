import type { Write } from '#core/writes/create-writes.ts'
import { type SupportTicketsApi, supportTicketsApi } from './support-tickets.ts'
import type { CreatedTicket, NewSupportTicket, SupportTicket } from './ticket-records.ts'

/** Tickets and replies carry no id that would make a repetition harmless: they are known by their words. */
export function createTicketWrites(api: SupportTicketsApi) {
  return {
    /** Tickets often read alike: none of those that stood before may pass for the one that is sent. */
    create(ticket: NewSupportTicket): Write<CreatedTicket, string[], NewSupportTicket> {
      const ids = async () => (await api.list()).map(({ ticketId }) => ticketId)
      return {
        carries: ticket,
        // Better read twice than never.
        second: 'double',
        known: ids,
        send: () => api.create(ticket),
        async find({ known, beyond }) {
          const added = (await ids()).filter((id) => !known.includes(id))
          const read = await Promise.all(added.map((id) => api.get(id)))
          const isThis = ({ subject, messages }: SupportTicket) =>
            subject === ticket.subject && messages[0]?.body === ticket.body
          return read.filter(isThis)[beyond] ?? null
        },
      }
    },

    /** `shown` is the thread as the person saw it: they may have said the same before. */
    reply(shown: SupportTicket, body: string): Write<CreatedTicket, void, string> {
      const timesSaid = ({ messages }: SupportTicket) =>
        messages.filter((message) => message.author === 'user' && message.body === body).length
      return {
        carries: body,
        second: 'double',
        send: () => api.reply(shown.ticketId, body).then(() => shown),
        find: async ({ beyond }) =>
          timesSaid(await api.get(shown.ticketId)) > timesSaid(shown) + beyond ? shown : null,
      }
    },
  }
}

export const ticketWrites = createTicketWrites(supportTicketsApi)
