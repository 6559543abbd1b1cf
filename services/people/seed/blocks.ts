import type { Ground } from '../../ground/ground.ts'
import { MARYAM } from '../../testing/people.ts'

/** A stranger who offered Nika's mother a miracle cure in a room. The name is invented. */
export function seedBlocks({ db, accounts }: Ground): void {
  const stranger = accounts.create({
    phone: '+989121110090',
    firstName: 'بهمن',
    lastName: 'چاوشی',
    dateOfBirth: '1975-04-11',
    country: 'IR',
    personas: ['family'],
  })
  const uid = accounts.byPhone(MARYAM)?.uid
  if (uid) db.put('blocks', { uid, blockedUid: stranger.uid, origin: 'room' })
}
