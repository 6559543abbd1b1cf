import { expect, test } from 'vitest'
import { lookUp } from './look-up.ts'

test.each([
  ['never', 0],
  ['later', undefined],
  ['constructor', undefined],
  ['__proto__', undefined],
  [['never'], undefined],
  [null, undefined],
])('%j finds %j', (word, expected) => {
  expect(lookUp({ never: 0, null: 1 }, word)).toBe(expected)
})
