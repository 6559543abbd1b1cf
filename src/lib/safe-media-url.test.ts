/*
 * Checks that a permitted address comes back unchanged and all else as an empty text; the pattern
 * starts at the first character, so a leading space is refused.
 */
import { expect, test } from 'vitest'
import { safeMediaUrl } from './safe-media-url.ts'

test.each([
  ['https://files.example/a.png', true],
  ['http://files.example/a.png', true],
  ['blob:https://app.example/1', true],
  ['data:image/png,', true],
  ['javascript:alert(1)//https://', false],
  [' https://files.example/a.png', false],
  ['//files.example/a.png', false],
  ['/a.png', false],
  [null, false],
])('%j may be shown: %s', (address, isSafe) => {
  expect(safeMediaUrl(address)).toBe(isSafe ? address : '')
})
