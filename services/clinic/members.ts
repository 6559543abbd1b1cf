/*
 * Stores one membership for each pair of practitioner and centre, which bookings check on their
 * way in and the seed and the driver set.
 */
import type { Ground } from '../ground/ground.ts'
import { recordsIn, recordTables } from '../ground/records.ts'

export const membersSchema = recordTables('clinicMembers')

export interface Member {
  id: string
  uid: string
  clinicId: string
  status: 'active' | 'suspended'
}

/** Which practitioner works at which centre. */
export function createMembers({ db }: Ground) {
  const members = recordsIn<Member>(db, 'clinicMembers')
  // Made from the pair, so a second set for the same two changes the record and adds none.
  const idOf = (uid: string, clinicId: string) => `${clinicId}/${uid}`

  return {
    of: (uid: string) => members.where((one) => one.uid === uid),
    find: (uid: string, clinicId: string) => members.find(idOf(uid, clinicId)),

    set(uid: string, clinicId: string, status: Member['status'] | 'none'): void {
      const id = idOf(uid, clinicId)
      // "none" is never stored; it means that no record exists.
      if (status === 'none') members.remove(id)
      else members.put({ id, uid, clinicId, status })
    },
  }
}
