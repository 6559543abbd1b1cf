import { expect, test } from 'vitest'
import { hasProperName } from './proper-name.ts'

test.each([
  [{ displayName: 'Nasrin', username: 'qu_812' }, true],
  [{ displayName: 'qu_812', username: 'qu_812' }, false],
  [{ displayName: ' QU_812  qu_812 ', username: 'qu_812' }, false],
  [{ displayName: 'qu_812 Nasrin', username: 'qu_812' }, true],
  [{ displayName: ' ', firstName: 'Nasrin', lastName: 'Azadi', username: 'qu_812' }, true],
  [{ displayName: 'qu_812', firstName: 'Nasrin', username: 'qu_812' }, false],
  [{ displayName: '', firstName: ' ', lastName: ' ' }, false],
  [{ displayName: 'Nasrin', username: ' ' }, true],
  [{}, false],
])('hasProperName(%o) is %s', (me, proper) => {
  expect(hasProperName(me)).toBe(proper)
})
