import type { PersonaCode } from '../ground/accounts.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import type { Offer } from './connections.ts'

export const CODE_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
export const CODE_LENGTH = 8

const VALID_MS = 7 * 24 * 60 * 60 * 1000
const MOST_OPEN = 20
const MOST_WRONG = 5
/** Wrong codes are forgotten so long after the last of them. */
const WRONG_COUNTS_MS = 15 * 60 * 1000

export const invitesSchema = `
  CREATE TABLE careInvites (
    id TEXT PRIMARY KEY, code TEXT UNIQUE, uid TEXT, issuedBy TEXT, offer TEXT, status TEXT,
    createdAt INTEGER, expiresAt INTEGER
  ) STRICT;
  CREATE TABLE wrongCareCodes (uid TEXT PRIMARY KEY, count INTEGER, lastAt INTEGER) STRICT;
`

export interface Invite {
  id: string
  code: string
  uid: string
  issuedBy: PersonaCode
  /** Null on a practitioner's code: the family says it when it accepts. */
  offer: Offer | null
  status: 'open' | 'redeemed' | 'cancelled' | 'expired'
  createdAt: number
  expiresAt: number
}

export const refusal = (status: number, code: string, message: string) =>
  new Refusal(status, message, { code })

const notFound = () => refusal(404, 'CARE_INVITE_NOT_FOUND', 'There is no such code')

/** The codes that one side makes for the other. Each can be used once. */
export function createCareInvites({ db, clock, random }: Ground) {
  const where = (condition: string, ...values: string[]): Invite[] =>
    db
      .all<Omit<Invite, 'offer'> & { offer: string }>(
        `SELECT * FROM careInvites WHERE ${condition} ORDER BY rowid DESC`,
        ...values,
      )
      .map((row) => ({
        ...row,
        offer: JSON.parse(row.offer),
        status: row.status === 'open' && row.expiresAt <= clock.now() ? 'expired' : row.status,
      }))

  const openOf = (uid: string, side: PersonaCode) =>
    where('uid = ? AND issuedBy = ?', uid, side).filter(({ status }) => status === 'open')

  function close({ id }: Invite, status: 'redeemed' | 'cancelled' | 'expired'): void {
    db.run('UPDATE careInvites SET status = ? WHERE id = ?', status, id)
  }

  const newLetter = () => CODE_ALPHABET[Number(random.digits(5)) % CODE_ALPHABET.length]

  return {
    openOf,
    close,

    issue(uid: string, issuedBy: PersonaCode, offer: Offer | null): Invite {
      if (openOf(uid, issuedBy).length >= MOST_OPEN) {
        throw refusal(409, 'CARE_INVITE_OPEN_LIMIT', `${MOST_OPEN} codes are open already`)
      }
      const invite: Invite = {
        id: random.id(),
        code: Array.from({ length: CODE_LENGTH }, newLetter).join(''),
        uid,
        issuedBy,
        offer,
        status: 'open',
        createdAt: clock.now(),
        expiresAt: clock.now() + VALID_MS,
      }
      db.put('careInvites', { ...invite, offer: JSON.stringify(offer) })
      return invite
    },

    cancel(uid: string, side: PersonaCode, id: string): void {
      const [invite] = where('id = ? AND uid = ? AND issuedBy = ?', id, uid, side)
      if (!invite) throw notFound()
      if (invite.status !== 'open') {
        throw refusal(409, 'CARE_INVITE_NOT_OPEN', `The code is ${invite.status}`)
      }
      close(invite, 'cancelled')
    },

    byCode: (code: string): Invite | undefined => where('code = ?', code)[0],

    /** The open invite of a code that somebody entered. Whoever guesses learns nothing of the others. */
    enter(uid: string, code: string): Invite {
      const wrong = db.get<{ count: number }>(
        'SELECT count FROM wrongCareCodes WHERE uid = ? AND lastAt > ?',
        uid,
        clock.now() - WRONG_COUNTS_MS,
      )
      const count = wrong?.count ?? 0
      if (count >= MOST_WRONG) throw refusal(429, 'CARE_INVITE_ATTEMPTS', 'Too many wrong codes')
      const [invite] = where('code = ?', code)
      if (invite?.status !== 'open') {
        db.put('wrongCareCodes', { uid, count: count + 1, lastAt: clock.now() })
        throw notFound()
      }
      // One's own code would otherwise buy five more guesses at any time.
      if (invite.uid !== uid) db.run('DELETE FROM wrongCareCodes WHERE uid = ?', uid)
      return invite
    },
  }
}
