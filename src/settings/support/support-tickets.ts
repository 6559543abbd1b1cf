import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { serverCodeOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, listOf } from '#lib/readers.ts'
import {
  type CreatedTicket,
  type NewSupportTicket,
  readCreatedTicket,
  readTicket,
  readTicketSummary,
  type SupportTicket,
  type SupportTicketSummary,
} from './ticket-records.ts'

const PAGE_SIZE = 50

export function supportErrorCode(failure: unknown): string | null {
  return serverCodeOf(failure)
}

function needed<Ticket>(ticket: Ticket | null): Ticket {
  if (!ticket) throw new Error('The answer names no ticket')
  return ticket
}

/** The service takes a repeated write twice: screens write through `ticketWrites`. */
export function createSupportTicketsApi(client: HttpClient, baseUrl: string) {
  const base = `${baseUrl}/chat-v2/support/tickets`
  const ticketAt = (id: string) => `${base}/${pathSegment(id)}`

  return {
    async create(ticket: NewSupportTicket): Promise<CreatedTicket> {
      return needed(readCreatedTicket((await client.post(base, ticket)).data))
    },

    async list(cursor?: string): Promise<SupportTicketSummary[]> {
      const { data } = await client.get(base, { params: { limit: PAGE_SIZE, cursor } })
      return listOf(fieldsOf(data).items, readTicketSummary)
    },

    async get(ticketId: string): Promise<SupportTicket> {
      return needed(readTicket((await client.get(ticketAt(ticketId))).data))
    },

    async reply(ticketId: string, body: string): Promise<void> {
      await client.post(`${ticketAt(ticketId)}/messages`, { body })
    },
  }
}

export type SupportTicketsApi = ReturnType<typeof createSupportTicketsApi>

export const supportTicketsApi = createSupportTicketsApi(apiClient, apiBaseUrl)
