import { expect, test } from 'vitest'
import { familyMemberInitials } from './member-names.ts'

test.each([
  ['mum', 'MU'],
  [' sara  jane kaviani', 'SJ'],
  ['سارا کاویانی', 'س'],
  ['🌷 🌻', '🌷🌻'],
  ['  ', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(familyMemberInitials(name)).toBe(initials)
})
