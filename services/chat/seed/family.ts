import type { Ground } from '../../ground/ground.ts'

const DAY_MS = 24 * 60 * 60 * 1000

/** People are named by the last digit of their numbers. Nika's grandfather has not answered yet. */
const MEMBERS = [
  { owner: 1, member: 2, label: 'بابای نیکا', relation: 'father', daysAgo: 40, accepted: true },
  { owner: 1, member: 3, label: 'مامان', relation: 'grandparent', daysAgo: 33, accepted: true },
  { owner: 1, member: 5, label: 'باباحمید', relation: 'grandparent', daysAgo: 2, accepted: false },
  { owner: 3, member: 1, label: 'مریم', relation: 'other', daysAgo: 30, accepted: true },
]

export function seedFamily({ db, clock, accounts, random }: Ground): void {
  const uidOf = (digit: number) => accounts.byPhone(`+98912111000${digit}`)?.uid
  for (const { owner, member, daysAgo, accepted, ...called } of MEMBERS) {
    const createdAt = clock.now() - daysAgo * DAY_MS
    db.put('familyMembers', {
      ...called,
      id: random.id(),
      ownerUid: uidOf(owner),
      uid: uidOf(member),
      createdAt,
      acceptedAt: accepted ? createdAt + DAY_MS : null,
    })
  }
}
