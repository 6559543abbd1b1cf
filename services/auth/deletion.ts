/*
 * Plans the deletion of a persona or a whole account, confirmed by a one-time code, and lets the
 * owner call it off. A plan is a row with a due time, and nothing is removed from the account
 * here. Whether a plan is pending or final follows from comparing that time with the clock: later
 * than now is pending, and anything else is final. Obstacles are read from a table of their own
 * and can stop either the sending of the code or the planning.
 */
import type { PersonaCode } from '../ground/accounts.ts'
import { personaCode, sixDigits } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { createCodes } from './codes.ts'

/**
 * Fourteen days, or 1,209,600,000 ms.
 */
const GRACE_MS = 14 * 24 * 60 * 60 * 1000

/**
 * `persona` is "account" when the plan covers the whole account and not one persona.
 */
interface Deletion {
  persona: PersonaCode | 'account'
  scheduledFor: number
}

/** What stands between an account and its deletion; null for nothing. */
export type DeletionObstacle = 'undeliverableCode' | 'supportOnly' | null

export const deletionObstaclesSchema = `
  CREATE TABLE deletionObstacles (uid TEXT PRIMARY KEY, obstacle TEXT) STRICT;
`

const described = ({ persona, scheduledFor }: Deletion) => ({
  persona,
  scheduledFor: new Date(scheduledFor).toISOString(),
})

const deletionsOf = ({ db }: Ground, uid: string) =>
  db.all<Deletion>('SELECT persona, scheduledFor FROM deletions WHERE uid = ?', uid)

/**
 * Leaves out plans that have come due, including one due at this very moment. The result is an
 * empty list when nothing is planned.
 */
export function pendingDeletionsOf(ground: Ground, uid: string) {
  return deletionsOf(ground, uid)
    .filter(({ scheduledFor }) => scheduledFor > ground.clock.now())
    .map(described)
}

/** Planning the end of a persona or of the account, and calling it off. */
export function createDeletion(ground: Ground): Route[] {
  const { db, clock, random, accounts } = ground
  // A locked check answers 401 here, while asking for a code during the lock still answers 429.
  const codes = createCodes(db, clock, random, 'deletion', 401)

  // A token without an account is a fault of the system and not of the request, hence a plain
  // error and not a `Refusal`.
  const phoneOf = (uid: string) => {
    const account = accounts.find(uid)
    if (!account) throw new Error(`The token's account ${uid} is missing`)
    return account.phone
  }

  // Undefined without a row and null for a cleared obstacle; both mean that nothing stands in the
  // way.
  const obstacleOf = (uid: string) =>
    db.get<{ obstacle: DeletionObstacle }>(
      'SELECT obstacle FROM deletionObstacles WHERE uid = ?',
      uid,
    )?.obstacle

  return [
    route('POST', '/identity/me/deletion/otp', { bearer: true }, ({ caller }) => {
      // Refuses before `send`, so the failed delivery neither starts the pause between codes nor
      // counts towards the quota.
      if (obstacleOf(caller.uid) === 'undeliverableCode') {
        throw new Refusal(503, 'The text message could not be delivered')
      }
      return { devCode: codes.send(phoneOf(caller.uid)) }
    }),

    route(
      'POST',
      '/identity/me/personas/:persona/deletion',
      { bearer: true, params: { persona: personaCode }, body: { code: sixDigits } },
      ({ caller: { uid }, params, body }) => {
        // Accepting the code spends it. When a check below refuses, the next attempt needs a new
        // code.
        codes.check(phoneOf(uid), body.code)
        const held = accounts.personasOf(uid)
        // Past this point at least one persona is held, so a count that is not above 1 means that
        // this is the last one.
        if (!held.includes(params.persona)) {
          throw new Refusal(403, 'No such persona', { code: 'PERSONA_NOT_HELD' })
        }
        if (obstacleOf(uid) === 'supportOnly') {
          throw new Refusal(409, 'Only support can delete this account', {
            code: 'ACCOUNT_NOT_SELF_DELETABLE',
          })
        }
        // Deleting the only persona deletes the account.
        const persona = held.length > 1 ? params.persona : 'account'
        // The time of grace starts when the code is accepted, not when it was sent.
        const scheduledFor = clock.now() + GRACE_MS
        db.put('deletions', { uid, persona, scheduledFor })
        return described({ persona, scheduledFor })
      },
    ),

    route(
      'DELETE',
      '/identity/me/personas/:persona/deletion',
      { bearer: true, params: { persona: personaCode } },
      ({ caller, params }) => {
        // A plan for the whole account matches whichever persona the path names, because it would
        // end that persona too.
        const planned = deletionsOf(ground, caller.uid).find(
          ({ persona }) => persona === params.persona || persona === 'account',
        )
        if (!planned) {
          throw new Refusal(404, 'Nothing is planned', { code: 'DELETION_NOT_FOUND' })
        }
        // The counterpart of the filter in `pendingDeletionsOf`: a plan that is no longer listed
        // as pending can no longer be called off.
        if (planned.scheduledFor <= clock.now()) {
          throw new Refusal(409, 'It has been deleted', { code: 'DELETION_FINALISED' })
        }
        // Uses the persona of the plan found, not the one in the path, since the row may be stored
        // under "account".
        db.run('DELETE FROM deletions WHERE uid = ? AND persona = ?', caller.uid, planned.persona)
      },
    ),
  ]
}
