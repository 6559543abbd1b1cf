import { expect, test } from 'vitest'
import { formatToman, parseToman } from './money.ts'

test.each([
  [43_200, 'en', '43,200 Toman'],
  [1_250_000, 'fa', '۱٬۲۵۰٬۰۰۰ تومان'],
  [999.9, 'en', '999 Toman'],
  [-120_000.7, 'en', '-120,000 Toman'],
  [-0.4, 'fa', '۰ تومان'],
])('%d in %s reads %s', (amount, language, expected) => {
  expect(formatToman(amount, language)).toBe(expected)
})

test.each([
  ['۱۲۰.۰۰۰', 120_000],
  ['۱۲۰٬۰۰۰', 120_000],
  ['۱۲۰٫۰۰۰', 120_000],
  ['۱۲۰،۰۰۰', 120_000],
  ['۱۲۰\u200c۰۰۰', 120_000],
  ['۱۲۰/۰۰۰', 120_000],
  ['120,000', 120_000],
  ['1.200.000', 1_200_000],
  ['1 200 000', 1_200_000],
  ['۱۲۰۰۰۰', 120_000],
  ['١٥٠٠', 1500],
  [' 12.6 ', 13],
  ['۱۲٫۶', 13],
  ['1499.5', 1500],
  ['12.', 12],
  ['0', 0],
  ['', null],
  ['  ', null],
  ['-5', null],
  ['much', null],
  ['1,20', null],
  ['۱۲/۵', null],
  ['0.4', null],
  ['0.500', null],
  ['1200.500', null],
  ['120.0000', null],
  ['۱۲۰.۰۰', null],
  ['120.0', null],
  ['120.000.5', null],
  ['1e5', null],
  ['\u200f۱۵۰٬۰۰۰\u200e', 150_000],
  ['۱٬۲۵۰٬۰۰۰ تومان', 1_250_000],
  ['1,250,000 Toman\n', 1_250_000],
  ['۱۲۰ هزار تومان', null],
  ['تومان', null],
])('"%s" is understood as %s', (text, amount) => {
  expect(parseToman(text)).toBe(amount)
})
