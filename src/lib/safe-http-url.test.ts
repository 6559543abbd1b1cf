/*
 * Pins which values come back as web links, and that the result is the parser's spelling: trimmed,
 * scheme and host in lower case, with a path.
 */
import { expect, test } from 'vitest'
import { safeHttpUrl } from './safe-http-url.ts'

test.each([
  ['https://bank.example/pay?order=1#top', 'https://bank.example/pay?order=1#top'],
  [' HTTP://Bank.example', 'http://bank.example/'],
  ['java\nscript:alert(1)//https://bank.example', null],
  ['data:text/html,hello', null],
  ['blob:https://bank.example/1', null],
  ['//bank.example/pay', null],
  ['/pay', null],
  ['https://', null],
  [['https://bank.example'], null],
])('%j gives %j', (value, expected) => {
  expect(safeHttpUrl(value)).toBe(expected)
})
