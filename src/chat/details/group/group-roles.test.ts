/*
 * Checks who may do what in one small group with an owner and two admins, then the order and the
 * search of the member list that is built on the same roles. The functions are called directly
 * with plain records, so no service or cache takes part.
 */
import { expect, it } from 'vitest'
import type { Conversation } from '#core/records/conversation.ts'
import { groupMembers, membersMatching } from './group-members.ts'
import { isLastAdmin, memberRights } from './group-roles.ts'

const people = (...ids: string[]) => ids.map((userId) => ({ userId, name: userId }))
const group = { ownerId: 'owner', admins: ['admin', 'second'], participants: [] }

// The third column names the rights that come out true, in the order in which memberRights returns
// them; an empty text means none.
it.each([
  ['owner', 'admin', 'removeAdmin remove'],
  ['owner', 'member', 'makeAdmin remove'],
  ['admin', 'member', 'makeAdmin remove'],
  ['admin', 'second', ''],
  ['admin', 'owner', ''],
  ['admin', 'admin', ''],
  ['member', 'other', ''],
  [null, 'member', ''],
])('lets %s do to %s: %s', (me, other, allowed) => {
  const rights = Object.entries(memberRights(group, me, other))
  expect(rights.flatMap(([right, isAllowed]) => (isAllowed ? [right] : [])).join(' ')).toBe(allowed)
})

// Admins count just while they take part: in the first row the group still lists two, but neither
// is a participant, so the owner is the last. An owner alone is not, since nobody would be left
// behind.
it.each([
  ['the owner among members', 'owner', people('owner', 'a'), true],
  ['the owner beside an admin', 'owner', people('owner', 'a', 'admin'), false],
  ['the owner alone', 'owner', people('owner'), false],
  ['a member', 'a', people('owner', 'a'), false],
])('knows who is the last admin: %s', (_who, userId, participants, isLast) => {
  expect(isLastAdmin({ ...group, participants }, userId)).toBe(isLast)
})

it('lists the owner first, then admins, then members, each by name, and finds them', () => {
  const participants = [
    { userId: '1', name: 'Zahra' },
    { userId: 'second', name: 'Sara' },
    { userId: '2', name: 'amir' },
    { userId: 'owner', name: 'Yas' },
    { userId: 'admin', name: 'Babak' },
  ]
  const conversation: Conversation = {
    ...group,
    participants,
    conversationId: 'g',
    type: 'group',
    title: null,
    avatarUrl: null,
    metadata: null,
    batchIds: [],
    totalBatches: 0,
  }
  // The name given here, Yasaman, takes the place of Yas from the participants.
  const members = groupMembers(conversation, 'owner', 'Yasaman')
  // The collator puts amir before Zahra; by character codes the capital would come first.
  expect(members.map(({ name }) => name)).toEqual(['Yasaman', 'Babak', 'Sara', 'amir', 'Zahra'])
  expect(membersMatching(members, ' AR').map(({ name }) => name)).toEqual(['Sara'])
})
