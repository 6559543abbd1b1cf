import { expect, test } from 'vitest'
import { guardianGrowthPath, legacyPathFor } from './legacy-paths.ts'

test.each([
  // old address, practitioner, guardian
  ['/settings/security', '/practitioner/settings', '/settings'],
  ['/settings/account/deletion//', '/practitioner/settings/delete', '/settings/delete'],
  ['/clinic', '/practitioner', '/'],
  ['/clinic/bookings/7', '/practitioner', '/'],
  ['/clinics', null, null],
  ['/journey/growth/2', '/practitioner', '/journey'],
  ['/chat/', '/practitioner/chat', '/'],
  ['/chat/42', '/practitioner/chat', null],
  ['/', null, null],
  ['/practitioner/tasks', null, null],
])('%s has become %s, or %s', (path, practitioner, guardian) => {
  expect(legacyPathFor(path, 'practitioner')).toBe(practitioner)
  expect(legacyPathFor(path, 'guardian')).toBe(guardian)
})

test.each([
  [true, true, '/today'],
  [true, false, '/journey?view=growth'],
  [false, true, '/journey'],
])('growth with skills %s and the assistant shell %s: %s', (skills, shell, path) => {
  const flags = { skills: () => skills, assistantShell: () => shell }
  expect(guardianGrowthPath(flags)).toBe(path)
})
