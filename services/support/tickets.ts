/*
 * Stores tickets and their messages in two tables and keeps each ticket's state in step with its
 * talk. Messages are added through write, which also sets the state and updatedAt, so "open"
 * normally means that the family wrote last and staff have to answer.
 */
import type { Ground } from '../ground/ground.ts'

/** So that a ticket's number does not look like a count. */
const FIRST_NUMBER = 1041

export const ticketsSchema = `
  CREATE TABLE tickets (
    id TEXT PRIMARY KEY, number INTEGER, uid TEXT, category TEXT, subject TEXT, locale TEXT,
    careWindowId TEXT, state TEXT, updatedAt INTEGER
  ) STRICT;
  CREATE TABLE ticketMessages (
    id TEXT PRIMARY KEY, ticketId TEXT, author TEXT, body TEXT, createdAt INTEGER
  ) STRICT;
`

export interface Ticket {
  id: string
  number: number
  uid: string
  category: string
  subject: string
  locale: 'fa' | 'en'
  careWindowId: string | null
  state: 'open' | 'answered' | 'resolved' | 'closed'
  updatedAt: number
}

interface TicketMessage {
  id: string
  author: 'staff' | 'family'
  body: string
  createdAt: number
}

type NewTicket = Omit<Ticket, 'id' | 'number' | 'state' | 'updatedAt'>

/** What people asked of support, and what was answered. */
export function createTickets({ db, clock, random }: Ground) {
  // The time can be passed in, so that seeded tickets can lie in the past.
  function setState(id: string, state: Ticket['state'], at = clock.now()): void {
    db.run('UPDATE tickets SET state = ?, updatedAt = ? WHERE id = ?', state, at, id)
  }

  /** Whoever writes hands the ticket to the other side. */
  function write(id: string, author: TicketMessage['author'], body: string, at = clock.now()) {
    db.put('ticketMessages', { id: random.id(), ticketId: id, author, body, createdAt: at })
    setState(id, author === 'staff' ? 'answered' : 'open', at)
  }

  return {
    setState,
    write,

    open(ticket: NewTicket, body: string, at = clock.now()) {
      const id = random.id()
      // Counted before the new row goes in: the first ticket gets 1041, the third 1043. Numbers
      // stay unique only as long as no ticket is deleted.
      const number = FIRST_NUMBER + db.all('SELECT 1 FROM tickets').length
      // The row goes in without state and updatedAt. write sets both by an UPDATE, which would
      // find nothing if it ran before this line.
      db.put('tickets', { ...ticket, id, number })
      write(id, 'family', body, at)
      return { id, number }
    },

    find: (id: string) => db.get<Ticket>('SELECT * FROM tickets WHERE id = ?', id),

    /** The one that changed last comes first. */
    of: (uid: string) =>
      db.all<Ticket>(
        'SELECT * FROM tickets WHERE uid = ? ORDER BY updatedAt DESC, number DESC',
        uid,
      ),

    // rowid follows the order of insertion, which also settles messages of the same millisecond.
    messagesOf: (id: string) =>
      db.all<TicketMessage>('SELECT * FROM ticketMessages WHERE ticketId = ? ORDER BY rowid', id),

    unanswered: () =>
      db.all<Ticket>("SELECT id FROM tickets WHERE state = 'open'").map(({ id }) => id),
  }
}
