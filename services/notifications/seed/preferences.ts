import type { Ground } from '../../ground/ground.ts'
import { MARYAM, REZA } from '../../testing/people.ts'

const NIGHTS = [
  { phone: MARYAM, startMin: 22 * 60, endMin: 6 * 60 + 30 },
  { phone: REZA, startMin: 20 * 60, endMin: 8 * 60 },
]

/** A mother and a therapist keep their nights quiet; the others have chosen nothing yet. */
export function seedPreferences({ db, accounts }: Ground): void {
  for (const { phone, ...hours } of NIGHTS) {
    const uid = accounts.byPhone(phone)?.uid
    if (uid) db.put('quietHours', { uid, enabled: 1, ...hours, timezone: 'Asia/Tehran' })
  }
}
