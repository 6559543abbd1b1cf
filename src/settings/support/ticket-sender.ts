import { statusOf } from '#core/http/failure.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { type SupportTicketsApi, supportErrorCode, supportTicketsApi } from './support-tickets.ts'
import type {
  CreatedTicket,
  NewSupportTicket,
  SupportTicket,
  SupportTicketSummary,
} from './ticket-records.ts'

/** "unknown": no answer came, and the service could not be asked whether it arrived. */
type SendFailure = 'unavailable' | 'closed' | 'failed' | 'unknown'
export type SendOutcome = { sent: CreatedTicket } | { failure: SendFailure }

const ABANDONED: SendOutcome = { failure: 'unknown' }

/** Looks at the service for what a write would have left there. */
type Search = () => Promise<CreatedTicket | null>

/**
 * Tickets and replies carry no id that would make a repetition harmless. So a write without an
 * answer is looked for at once, and once more before the same is sent again: it may have been slow.
 */
export function createTicketSender(api: SupportTicketsApi) {
  /** By what was written. */
  const unanswered = new Map<string, Search>()
  let signOuts = 0

  async function lookFor(content: string): Promise<SendOutcome | null> {
    try {
      const sent = await unanswered.get(content)?.()
      if (!sent) return null
      unanswered.delete(content)
      return { sent }
    } catch {
      return { failure: 'unknown' }
    }
  }

  async function send(content: string, write: () => Promise<CreatedTicket>, search: Search) {
    const signOutsBefore = signOuts
    const earlier = await lookFor(content)
    // From here on, calls would carry the next person's token.
    if (signOuts !== signOutsBefore) return ABANDONED
    if (earlier) return earlier
    try {
      const sent = await write()
      unanswered.delete(content)
      return { sent }
    } catch (error) {
      if (signOuts !== signOutsBefore) return ABANDONED
      const code = supportErrorCode(error)
      if (code === 'support_unavailable') return { failure: 'unavailable' } as const
      if (code === 'ticket_closed') return { failure: 'closed' } as const
      // A server's error may be a proxy's, which gave up while the service went on.
      const status = statusOf(error) ?? 500
      if (status < 500 && status !== 408) return { failure: 'failed' } as const
      unanswered.set(content, search)
      return (await lookFor(content)) ?? ({ failure: 'failed' } as const)
    }
  }

  return {
    /** `known` are the tickets that stood before: one of them may read the same. */
    create(
      ticket: NewSupportTicket,
      known: readonly SupportTicketSummary[] = [],
    ): Promise<SendOutcome> {
      const { category, subject, body, context } = ticket
      const couldBeIt = (one: SupportTicketSummary) =>
        one.subject === subject &&
        (one.familyState === 'open' || one.familyState === 'answered') &&
        !known.some(({ ticketId }) => ticketId === one.ticketId)

      return send(
        JSON.stringify([category, subject, body, context]),
        () => api.create(ticket),
        async () => {
          for (const candidate of (await api.list()).filter(couldBeIt)) {
            const { messages } = await api.get(candidate.ticketId)
            if (messages[0]?.body === body) return candidate
          }
          return null
        },
      )
    },

    /** `shown` is the thread as the person saw it: they may have said the same before. */
    reply(shown: SupportTicket, body: string): Promise<SendOutcome> {
      const timesSaid = ({ messages }: SupportTicket) =>
        messages.filter((message) => message.author === 'user' && message.body === body).length
      // The same words after a new answer of the staff are a new reply.
      const answers = shown.messages.filter(({ author }) => author === 'staff').length

      return send(
        JSON.stringify([shown.ticketId, answers, body]),
        () => api.reply(shown.ticketId, body).then(() => shown),
        async () => (timesSaid(await api.get(shown.ticketId)) > timesSaid(shown) ? shown : null),
      )
    },

    /** Whoever wrote has signed out. */
    forget(): void {
      signOuts++
      unanswered.clear()
    },
  }
}

export const ticketSender = createTicketSender(supportTicketsApi)

onSignOut('stores', ticketSender.forget)
