/*
 * Pins down two rules: the order of parts does not change an access, and only another active
 * connection with the same uid keeps it.
 */
import { expect, test } from 'vitest'
import { allowsTheSame, type CareConnection, DEFAULT_CARE_ACCESS } from '../api/records.ts'
import { keepsAccessWithout } from './connections.ts'

test.each([
  [['motor', 'talk'], ['talk', 'motor'], true],
  [[], ['motor'], false],
  [['talk'], ['motor'], false],
])('the parts %j and %j are the same access: %s', (one, other, isSame) => {
  const on = (branches: string[]) => ({ ...DEFAULT_CARE_ACCESS, branches })
  expect(allowsTheSame(on(one), on(other))).toBe(isSame)
})

test.each([
  ['elham', 'elham', 'active', true],
  ['elham', 'elham', 'ended', false],
  ['elham', 'reza', 'active', false],
  [null, null, 'active', false],
])('%s keeps access by a connection of %s that is %s: %s', (uid, otherUid, status, keeps) => {
  // The cast allows for leaving out what `keepsAccessWithout` does not read; a null uid makes the
  // practitioner null, and two unknown ones never match.
  const made = (id: string, uid: string | null, status: string) =>
    ({ id, status, practitioner: uid && { uid } }) as CareConnection
  const ending = made('1', uid, 'active')
  expect(keepsAccessWithout(ending, [ending, made('2', otherUid, status)])).toBe(keeps)
})
