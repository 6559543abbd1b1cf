/*
 * Filters one list of roles through both checks for each actor, so every row states its
 * permissions in full.
 */
import { expect, test } from 'vitest'
import { canModerateMember, canModerateMessageSender } from './room-rank.ts'

const ROLES = ['host', 'cohost', 'moderator', 'company', null]

// A null actor still passes the member check for a null target, since that check looks at the
// target first; messages also need an actor.
test.each([
  ['host', ['cohost', 'moderator', 'company', null], ['cohost', 'moderator', null]],
  ['company', ['cohost', 'moderator', 'company', null], ['cohost', 'moderator', null]],
  ['cohost', ['moderator', 'company', null], ['moderator', null]],
  ['moderator', [null], [null]],
  [null, [null], []],
])('a %s may act on the members %j and on the messages of %j', (actor, members, senders) => {
  expect(ROLES.filter((role) => canModerateMember(actor, role))).toEqual(members)
  expect(ROLES.filter((role) => canModerateMessageSender(actor, role))).toEqual(senders)
})
