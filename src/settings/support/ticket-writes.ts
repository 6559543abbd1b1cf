import { statusOf } from '#core/http/failure.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { type SupportTicketsApi, supportTicketsApi } from './support-tickets.ts'
import type {
  CreatedTicket,
  NewSupportTicket,
  SupportTicket,
  SupportTicketSummary,
} from './ticket-records.ts'

type TicketWrite<Known, Words> = Write<CreatedTicket, Known, Words>

/** Tickets and replies carry no id that would make a repetition harmless: they are known by their words. */
export function createTicketWrites(api: SupportTicketsApi) {
  async function findTicket(
    known: readonly SupportTicketSummary[],
    { subject, body }: NewSupportTicket,
  ): Promise<CreatedTicket | null> {
    const isNew = (one: SupportTicketSummary) =>
      !known.some(({ ticketId }) => ticketId === one.ticketId)
    for (const one of (await api.list()).filter(isNew)) {
      if (one.subject !== subject) continue
      const { messages } = await api.get(one.ticketId)
      if (messages[0]?.body === body) return one
    }
    return null
  }

  return {
    /** Tickets often read alike: none of those that stood before may pass for the one that is sent. */
    create: (
      ticket: NewSupportTicket,
    ): TicketWrite<SupportTicketSummary[] | null, NewSupportTicket> => ({
      carries: ticket,
      // Better read twice than never.
      second: 'double',
      known: () =>
        api.list().catch((failure: unknown) => {
          if (statusOf(failure) === null) throw failure
          return null
        }),
      send: () => api.create(ticket),
      find: async (known) => known && findTicket(known, ticket),
    }),

    /** `shown` is the thread as the person saw it: they may have said the same before. */
    reply(shown: SupportTicket, body: string): TicketWrite<void, string> {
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
