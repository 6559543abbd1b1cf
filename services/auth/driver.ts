import type { PersonaCode } from '../ground/accounts.ts'
import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { type DeletionObstacle, pendingDeletionsOf } from './deletion.ts'
import { beginPractice, reviewLicence, type Verdict } from './practice.ts'

/** What happens to an account without its owner. */
export function createAuthDriver(ground: Ground, { person }: DriverTools) {
  const { db, clock } = ground

  return {
    /** The number waits for its verdict. Whoever was no practitioner becomes one. */
    submitLicence(phone: string, number = '13862'): void {
      const { uid, profession } = person(phone)
      beginPractice(ground, uid, profession ?? 'speech_therapist', number)
    },

    /** The person hears of it by a push. */
    reviewLicence: (phone: string, verdict: Verdict, reason?: string) =>
      reviewLicence(ground, person(phone).uid, verdict, reason),

    pendingDeletionsOf: (phone: string) => pendingDeletionsOf(ground, person(phone).uid),

    obstructDeletion(phone: string, obstacle: DeletionObstacle): void {
      db.put('deletionObstacles', { uid: person(phone).uid, obstacle })
    },

    /** Ends the time of grace at once. */
    delete(phone: string, persona: PersonaCode | 'account'): void {
      db.put('deletions', { uid: person(phone).uid, persona, scheduledFor: clock.now() })
    },
  }
}
