/*
 * Offers support tickets over HTTP and gives tests a hand on the staff's side. The routes check
 * the input and the owner, then leave storage and state changes to createTickets. Both writing
 * routes first ask whether the desk is reachable; the reading ones do not. Staff answers go
 * through answer, either from the list of waiting tickets or from the driver, and move the ticket
 * to "answered".
 */
import { BASES } from '../ground/config.ts'
import { language, numeral, oneOf, optional, record, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { seedTickets } from './seed/tickets.ts'
import { createTickets, type Ticket, ticketsSchema } from './tickets.ts'

const TICKETS = '/chat-v2/support/tickets'
/**
 * The route's upper bound for limit is one above this. A client that asks for one ticket more than
 * it shows can tell whether another page follows.
 */
const LONGEST_PAGE = 50

const USUAL_ANSWER = {
  fa: 'سلام. پیامتان را خواندیم و پیگیری می‌کنیم.',
  en: 'Hello. We have read your message and are looking into it.',
}

/**
 * One non-blank character, or two with anything between them. For atMost 200 the middle holds up
 * to 198, which makes 200 with both ends. The "s" flag lets the middle contain line breaks.
 */
const trimmed = (atMost: number) =>
  text(
    new RegExp(`^\\S(.{0,${atMost - 2}}\\S)?$`, 's'),
    `must have 1 to ${atMost} characters without blanks around them`,
  )

const instant = (at: number) => new Date(at).toISOString()

const headOf = ({ id, number, subject, state }: Ticket) => ({
  ticketId: id,
  ticketNumber: number,
  subject,
  familyState: state,
})

/** Tickets: how people reach the staff. A write that comes twice is taken twice. */
export function createSupport(ground: Ground) {
  const tickets = createTickets(ground)
  const ofTicket = { id: text() }
  // Kept in memory for this one service object, not in the database; the driver's
  // setSupportReachable changes it.
  let isReachable = true

  function needDesk(): void {
    if (!isReachable) throw new Refusal(503, 'Support is down', { code: 'support_unavailable' })
  }

  // An unknown ticket and somebody else's get the same 404, so the answer does not reveal which
  // ids exist.
  function own(uid: string, id: string): Ticket {
    const ticket = tickets.find(id)
    if (ticket?.uid !== uid) throw new Refusal(404, 'There is no such ticket')
    return ticket
  }

  function summaryOf(ticket: Ticket) {
    // messagesOf lists in the order of writing, so the last entry is the newest message. With no
    // message, lastMessageAt is undefined and JSON leaves the field out.
    const last = tickets.messagesOf(ticket.id).at(-1)
    return {
      ...headOf(ticket),
      category: ticket.category,
      lastMessageAt: last && instant(last.createdAt),
      updatedAt: instant(ticket.updatedAt),
    }
  }

  // Without a body, the usual answer goes out in the ticket's own language. It does not ask
  // needDesk, so staff can answer while the desk is unreachable for families.
  function answer(id: string, body = USUAL_ANSWER[tickets.find(id)?.locale ?? 'fa']): void {
    tickets.write(id, 'staff', body)
  }

  return {
    base: BASES.apiBaseUrl,
    schema: ticketsSchema,
    seed: seedTickets,
    routes: [
      route(
        'GET',
        TICKETS,
        {
          bearer: true,
          query: { limit: numeral(1, LONGEST_PAGE + 1), cursor: optional(numeral(0)) },
        },
        ({ caller, query: { limit, cursor = 0 } }) => ({
          items: tickets
            .of(caller.uid)
            .slice(cursor, cursor + limit)
            .map(summaryOf),
        }),
      ),

      route(
        'POST',
        TICKETS,
        {
          bearer: true,
          body: {
            category: oneOf('support', 'family_app', 'safety', 'other'),
            subject: trimmed(200),
            body: trimmed(8000),
            locale: language,
            context: optional(record({ kind: oneOf('care_window'), ref: text() })),
          },
        },
        ({ caller: { uid }, body: { body, context, ...about } }) => {
          // Comes before anything is stored, so a refused request leaves no ticket behind.
          needDesk()
          const careWindowId = context?.ref ?? null
          const { id, number } = tickets.open({ ...about, uid, careWindowId }, body)
          return { ticketId: id, ticketNumber: number }
        },
      ),

      route('GET', `${TICKETS}/:id`, { bearer: true, params: ofTicket }, ({ caller, params }) => ({
        ...headOf(own(caller.uid, params.id)),
        messages: tickets.messagesOf(params.id).map(({ id, author, body, createdAt }) => ({
          messageId: id,
          author,
          body,
          createdAt: instant(createdAt),
        })),
      })),

      route(
        'POST',
        `${TICKETS}/:id/messages`,
        { bearer: true, params: ofTicket, body: { body: trimmed(8000) } },
        ({ caller, params, body }) => {
          needDesk()
          // Only "closed" refuses a message. A "resolved" ticket still takes one, and write then
          // turns it back to "open".
          if (own(caller.uid, params.id).state === 'closed') {
            throw new Refusal(409, 'The staff have closed it', { code: 'ticket_closed' })
          }
          tickets.write(params.id, 'family', body.body)
        },
      ),
    ],

    staff: [{ waiting: tickets.unanswered, finish: (id) => answer(id) }],

    driver: ({ person }) => ({
      /** The one that changed last comes first. */
      ticketsOf: (phone: string) =>
        tickets.of(person(phone).uid).map((ticket) => ({
          ...ticket,
          texts: tickets.messagesOf(ticket.id).map(({ body }) => body),
        })),
      answerTicket: answer,
      closeTicket: (id: string, state: 'closed' | 'resolved' = 'closed') =>
        tickets.setState(id, state),
      /** While it is not, tickets can be read but nothing can be written. */
      setSupportReachable(reachable: boolean): void {
        isReachable = reachable
      },
    }),
  } satisfies Service
}
