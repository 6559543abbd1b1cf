import type { PersonaCode } from './accounts.ts'
import type { Fault, SocketFault } from './faults.ts'
import type { Ground } from './ground.ts'

/** What a test does behind the client's back. People are named by their phone numbers. */
export function createDriver(
  { db, clock, accounts, tokens }: Ground,
  addFault: (fault: Fault | SocketFault) => void,
) {
  const person = (phone: string) => {
    const account = accounts.byPhone(phone)
    if (!account) throw new Error(`Nobody has the number ${phone}`)
    return account
  }

  return {
    person,

    /** Adds something that goes wrong; of several that fit a call, the oldest hits it. */
    fault: addFault,

    /** Opens a session on another device, without a code. */
    signIn(phone: string, apc: PersonaCode = 'family') {
      const account = person(phone)
      if (!accounts.personasOf(account.uid).includes(apc)) {
        throw new Error(`${phone} has no persona ${apc}`)
      }
      return { uid: account.uid, ...tokens.issue(account, apc) }
    },

    /** Every access token issued so far is refused from now on, whatever it says about itself. */
    expireAccessTokens: tokens.expireAccessTokens,

    /** The refresh tokens of a person that would still be accepted. */
    liveRefreshTokens: (phone: string) => tokens.liveOf(person(phone).uid),

    revokeRefreshToken: tokens.revoke,

    /** The registrations of a person's phones and browsers for push messages. */
    pushSubscriptions: (phone: string) =>
      db
        .all<{ id: string }>('SELECT id FROM pushSubscriptions WHERE uid = ?', person(phone).uid)
        .map(({ id }) => id),

    reviewLicence(phone: string, status: 'verified' | 'rejected', reason?: string): void {
      const { uid } = person(phone)
      db.run(
        'UPDATE licences SET status = ?, rejectionReason = ? WHERE uid = ?',
        status,
        reason ?? null,
        uid,
      )
    },

    /** Ends the time of grace at once. */
    delete(phone: string, persona: PersonaCode | 'account'): void {
      db.put('deletions', { uid: person(phone).uid, persona, scheduledFor: clock.now() })
    },
  }
}
