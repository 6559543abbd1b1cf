/*
 * Issues six-digit codes and checks them, with one row per phone and purpose holding the code and
 * its counters. `send` enforces the lock, the pause between codes and the quota before it replaces
 * the row; `check` counts wrong tries in the same row and deletes it on success. Time comes from
 * the given clock and is compared in milliseconds.
 */
import type { Clock } from '../ground/clock.ts'
import type { Database } from '../ground/database.ts'
import type { Random } from '../ground/random.ts'
import { Refusal } from '../ground/router.ts'

export const RESEND_COOLDOWN_SECONDS = 60
/**
 * Five minutes.
 */
const CODE_LIFE_MS = 5 * 60_000
const CODES_IN_WINDOW = 5
const WINDOW_MS = 15 * 60_000
const WRONG_TRIES = 5
const LOCK_MS = 2 * 60_000

interface SentCode {
  phone: string
  purpose: string
  code: string
  sentAt: number
  wrongTries: number
  lockedUntil: number
  windowBegan: number
  sentInWindow: number
}

export const codesSchema = `
  CREATE TABLE codes (
    phone TEXT, purpose TEXT, code TEXT, sentAt INTEGER, wrongTries INTEGER, lockedUntil INTEGER,
    windowBegan INTEGER, sentInWindow INTEGER, PRIMARY KEY (phone, purpose)
  ) STRICT;
`

/**
 * One-time codes for one purpose. `lockedStatus` is how a check is refused after too many tries.
 * Clients tell the refusals apart by words of their messages.
 */
export function createCodes(
  db: Database,
  clock: Clock,
  random: Random,
  purpose: 'signIn' | 'deletion',
  lockedStatus: 401 | 429,
) {
  // The purpose is part of the key, so codes for signing in and for deletion have separate
  // counters and locks.
  const find = (phone: string) =>
    db.get<SentCode>('SELECT * FROM codes WHERE phone = ? AND purpose = ?', phone, purpose)

  // Passes when nothing was sent. A `lockedUntil` of 0 means no lock, as it is never later than
  // the present.
  const refuseWhileLocked = (sent: SentCode | undefined, status: number) => {
    if (sent && sent.lockedUntil > clock.now()) {
      throw new Refusal(status, 'Too many tries. Wait a couple of minutes')
    }
  }

  return {
    send(phone: string): string {
      const now = clock.now()
      const last = find(phone)
      // Has to come first: a new code resets `lockedUntil` to 0, so sending during a lock would
      // lift it.
      refuseWhileLocked(last, 429)
      if (last && last.sentAt + RESEND_COOLDOWN_SECONDS * 1000 > now) {
        throw new Refusal(429, 'A code was just sent to this number')
      }
      // The window is counted from its first code and does not slide. With codes at minutes 0, 1,
      // 2, 3 and 4, a sixth at minute 5 is refused, and at minute 15 a new window begins with a
      // count of 1.
      const window = last && last.windowBegan + WINDOW_MS > now ? last : undefined
      const sentInWindow = (window?.sentInWindow ?? 0) + 1
      if (sentInWindow > CODES_IN_WINDOW) {
        throw new Refusal(429, 'Too many codes were requested for this number')
      }
      const windowBegan = window?.windowBegan ?? now
      const code = random.digits(6)
      // Tries start again with each code, while the window's start and count are carried over;
      // otherwise the quota would never fill.
      const counts = { wrongTries: 0, lockedUntil: 0, windowBegan, sentInWindow }
      db.put('codes', { phone, purpose, code, sentAt: now, ...counts })
      return code
    },

    /** Accepts a code once, or refuses. */
    check(phone: string, code: string): void {
      const sent = find(phone)
      // During a lock even the right code is refused.
      refuseWhileLocked(sent, lockedStatus)
      if (!sent) throw new Refusal(401, 'The code does not match')
      if (sent.sentAt + CODE_LIFE_MS <= clock.now()) throw new Refusal(401, 'The code has expired')
      if (sent.code !== code) {
        // Wrong tries run 1, 2, 3, 4, and the fifth gives 5 % 5 = 0. Zero can arise only there, so
        // it doubles as the sign to lock for two minutes, and counting starts afresh after the
        // lock.
        const wrongTries = (sent.wrongTries + 1) % WRONG_TRIES
        const lockedUntil = wrongTries === 0 ? clock.now() + LOCK_MS : 0
        const after = { ...sent, wrongTries, lockedUntil }
        db.put('codes', { ...after })
        // Reports the lock on the very try that caused it; the other wrong tries fall through to
        // the plain mismatch.
        refuseWhileLocked(after, lockedStatus)
        throw new Refusal(401, 'The code does not match')
      }
      // Removing the row makes the code good for one use. The pause and the window counts go with
      // it.
      db.run('DELETE FROM codes WHERE phone = ? AND purpose = ?', phone, purpose)
    },
  }
}
