import { expect, test } from 'vitest'
import { formatToman } from './money.ts'

test.each([
  [43_200, 'en', '43,200 Toman'],
  [1_250_000, 'fa', '۱٬۲۵۰٬۰۰۰ تومان'],
  [999.9, 'en', '999 Toman'],
  [-120_000.7, 'en', '-120,000 Toman'],
  [-0.4, 'fa', '۰ تومان'],
])('%d in %s reads %s', (amount, language, expected) => {
  expect(formatToman(amount, language)).toBe(expected)
})
