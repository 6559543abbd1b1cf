import type { Ground } from '../../ground/ground.ts'
import { MARYAM } from '../../testing/people.ts'

/** Nika's day begins early, so her mother has moved the morning message. */
export function seedCompanions({ db, accounts }: Ground): void {
  const uid = accounts.byPhone(MARYAM)?.uid
  const times = { morning: '07:00', evening: '20:30', timezone: 'Asia/Tehran' }
  if (uid) db.put('companions', { uid, enabled: 1, ...times })
}
