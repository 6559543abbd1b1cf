/*
 * Keeps announced files and hands out short-lived addresses for moving their bytes. `expect`
 * writes an incomplete row and signs a PUT address; the receiving route turns the ticket back into
 * that row and holds the upload to the announced type and size. Reading works the same way with a
 * ticket signed for GET. Who may have an address is settled by the callers of `sign` and `expect`,
 * because the ticket routes ask for no bearer.
 */
import { BASES, MEASURING_STORAGE } from '../ground/config.ts'
import { Malformed, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'

/**
 * Five minutes.
 */
const ADDRESS_MS = 300_000
export const MEGABYTE = 1024 * 1024

export interface Attachment {
  id: string
  uid: string
  conversationId: string
  contentType: string
  size: number
  filename: string
  kind?: string | null
  completed: number
  /** Set on the photos of a host’s home, which other families may see. */
  isPublic?: number | null
}

/** An address of the storage, good for one method and a short time. */
interface Ticket {
  ticket: string
  attachmentId: string
  method: string
  expiresAt: number
}

/** The storage knows no people: whoever has a signed address may use it until it expires. */
export function createStorage({ db, clock, random }: Ground) {
  // Throws instead of returning nothing, so callers can use the result without a check.
  const find = (id: string) => {
    const attachment = db.get<Attachment>('SELECT * FROM attachments WHERE id = ?', id)
    if (!attachment) throw new Refusal(404, 'There is no such attachment')
    return attachment
  }

  function sign(attachmentId: string, method: string, origin: string, place = '/storage') {
    // Clears out expired tickets whenever a new one is made. Others linger until then, which is
    // why `admitted` compares the time itself.
    db.run('DELETE FROM storageTickets WHERE expiresAt <= ?', clock.now())
    const ticket = random.id(40)
    // A ticket signed at 1,000,000 expires at 1,300,000: it works at 1,299,999 and is refused at
    // 1,300,000.
    const expiresAt = clock.now() + ADDRESS_MS
    db.put('storageTickets', { ticket, attachmentId, method, expiresAt })
    const url = `${origin}${BASES.uploaderBaseUrl}${place}/${ticket}`
    return { url, expiresAt: new Date(expiresAt).toISOString() }
  }

  // Gives the same refusal for an unknown ticket, a wrong method and a late use. The ticket is not
  // used up, so an upload can be tried again within its time.
  function admitted(ticket: string, method: string): Attachment {
    const found = db.get<Ticket>('SELECT * FROM storageTickets WHERE ticket = ?', ticket)
    if (!found || found.method !== method || found.expiresAt <= clock.now()) {
      throw new Refusal(403, 'The address has expired, or was never signed')
    }
    return find(found.attachmentId)
  }

  const byTicket = { params: { ticket: text() } }

  // Builds the upload route for one place. Both places check type and size alike; with `keeps`
  // false the row is stored with null bytes, so the file counts as arrived but cannot be read
  // back.
  const receiving = (place: string, keeps: boolean) =>
    route('PUT', `${place}/:ticket`, { ...byTicket, file: true }, (call) => {
      const { id, contentType, size } = admitted(call.params.ticket, 'PUT')
      // Compares the whole header, parameters included, which is why `expect` tells the client the
      // exact `Content-Type` to send.
      if (call.headers.get('content-type') !== contentType) {
        throw new Malformed('Content-Type', `must be ${contentType}, as was said before`)
      }
      // The size must be equal, not merely within a limit. A mismatch throws before anything is
      // stored.
      if (call.size !== size) {
        throw new Malformed('body', `must have ${size} bytes, as was said before`)
      }
      db.put('storedFiles', { attachmentId: id, bytes: keeps ? call.file : null })
    })

  const routes = [
    receiving('/storage', true),
    receiving(MEASURING_STORAGE, false),

    route('GET', '/storage/:ticket', byTicket, ({ params }) => {
      const { id, contentType, filename } = admitted(params.ticket, 'GET')
      const stored = db.get<{ bytes: Uint8Array<ArrayBuffer> | null }>(
        'SELECT bytes FROM storedFiles WHERE attachmentId = ?',
        id,
      )
      // Null bytes are what the measuring place leaves behind.
      if (!stored?.bytes) throw new Refusal(410, 'The file was too large to be kept')
      // The extended `filename*` form takes percent-encoded UTF-8, so "a b.png" is sent as
      // "a%20b.png". Encoding also keeps names with letters outside Latin-1 from breaking the
      // header.
      const name = encodeURIComponent(filename)
      return new Response(stored.bytes, {
        headers: {
          'Content-Type': contentType,
          // Browsers save a file of another origin under its name only when they are told to.
          'Content-Disposition': `attachment; filename*=UTF-8''${name}`,
        },
      })
    }),
  ]

  return {
    routes,
    find,
    sign,

    /** Tells a client where to send a file that it has announced. */
    expect(file: Omit<Attachment, 'id' | 'completed'>, origin: string, keeps = true) {
      const id = random.id()
      // `completed` is set after the spread, so a new row starts incomplete whatever `file` holds.
      db.put('attachments', { id, ...file, completed: 0 })
      return {
        attachmentId: id,
        uploadUrl: sign(id, 'PUT', origin, keeps ? undefined : MEASURING_STORAGE).url,
        method: 'PUT',
        requiredHeaders: { 'Content-Type': file.contentType },
      }
    },

    // Asks whether a row exists and leaves its bytes alone, since they are null for files that
    // were not kept.
    hasArrived: (id: string) =>
      Boolean(db.get('SELECT 1 FROM storedFiles WHERE attachmentId = ?', id)),

    complete: (id: string) => void db.run('UPDATE attachments SET completed = 1 WHERE id = ?', id),
  }
}
