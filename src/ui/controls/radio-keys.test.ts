import { expect, test } from 'vitest'
import { optionAfterKey } from './radio-keys.ts'

test.each([
  ['ArrowUp', 0, false, 2],
  ['ArrowDown', 2, true, 0],
  ['ArrowLeft', 0, true, 1],
  ['ArrowLeft', 0, false, 2],
  ['ArrowRight', 1, true, 0],
  ['Home', 2, true, 0],
  ['End', 0, false, 2],
  ['Tab', 1, false, null],
])('%s on option %i of three (right to left: %s) lands on %s', (key, from, rightToLeft, to) => {
  expect(optionAfterKey(key, from, 3, rightToLeft)).toBe(to)
})
