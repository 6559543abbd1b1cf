import { expect, test } from 'vitest'
import { parseAmount } from './withdrawals.ts'

test.each([
  ['1,500', 1500],
  ['۱٬۵۰۰ ', 1500],
  ['١٥٠٠', 1500],
  ['1499.5', 1500],
  ['0.4', null],
  ['-5', null],
  ['', null],
  ['all', null],
])('"%s" asks for %s', (typed, amount) => {
  expect(parseAmount(typed)).toBe(amount)
})
