/*
 * Checks how an account becomes a display name and a name becomes initials; a blank `displayName`
 * falls back to the first and last name, and no account gives an empty text.
 */
import { expect, it } from 'vitest'
import { accountDisplayName, accountInitials } from './account-name.ts'

it.each([
  [{ displayName: ' Sara Amini ', firstName: 'S' }, 'Sara Amini'],
  [{ displayName: ' ', firstName: 'Sara' }, 'Sara'],
  [{ firstName: 'Sara', lastName: 'Amini' }, 'Sara Amini'],
  [undefined, ''],
])('names an account by what is known of it: %o', (account, name) => {
  expect(accountDisplayName(account)).toBe(name)
})

it.each([
  ['لیلا شریفی', 'ل'],
  ['anna maria berg', 'AM'],
  ['user', 'US'],
])('shortens %s to %s', (name, initials) => {
  expect(accountInitials(name)).toBe(initials)
})
