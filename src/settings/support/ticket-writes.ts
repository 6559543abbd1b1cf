import type { Write } from '#core/writes/create-writes.ts'
import { type SupportTicketsApi, supportTicketsApi } from './support-tickets.ts'
import type {
  CreatedTicket,
  NewSupportTicket,
  SupportTicket,
  SupportTicketSummary,
} from './ticket-records.ts'

type TicketWrite<Words> = Write<CreatedTicket, void, Words>

/** Tickets and replies carry no id that would make a repetition harmless: they are known by their words. */
export function createTicketWrites(api: SupportTicketsApi) {
  return {
    /** `known` are the tickets that stood before: one of them may read the same. */
    create(
      ticket: NewSupportTicket,
      known: readonly SupportTicketSummary[] = [],
    ): TicketWrite<NewSupportTicket> {
      const couldBeIt = (one: SupportTicketSummary) =>
        one.subject === ticket.subject &&
        (one.familyState === 'open' || one.familyState === 'answered') &&
        !known.some(({ ticketId }) => ticketId === one.ticketId)
      return {
        carries: ticket,
        second: 'double',
        send: () => api.create(ticket),
        async find() {
          for (const candidate of (await api.list()).filter(couldBeIt)) {
            const { messages } = await api.get(candidate.ticketId)
            if (messages[0]?.body === ticket.body) return candidate
          }
          return null
        },
      }
    },

    /** `shown` is the thread as the person saw it: they may have said the same before. */
    reply(shown: SupportTicket, body: string): TicketWrite<string> {
      const timesSaid = ({ messages }: SupportTicket) =>
        messages.filter((message) => message.author === 'user' && message.body === body).length
      return {
        carries: body,
        second: 'double',
        send: () => api.reply(shown.ticketId, body).then(() => shown),
        find: async () =>
          timesSaid(await api.get(shown.ticketId)) > timesSaid(shown) ? shown : null,
      }
    },
  }
}

export const ticketWrites = createTicketWrites(supportTicketsApi)
