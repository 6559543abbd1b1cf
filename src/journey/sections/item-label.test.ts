import { expect, test } from 'vitest'
import { itemLabel, itemText, labelIsDerived } from './item-label.ts'

const letters = (count: number) => 'a'.repeat(count)

test.each([
  ['the title', ' Bath ', 'Warm water', 'Bath'],
  ['the text, without a title', ' ', ' Warm water ', 'Warm water'],
  ['the beginning of a long text', '', letters(600), letters(500)],
  ['never half an emoji', '', `${letters(499)}🛁`, letters(499)],
  ['an emoji that just fits', '', `${letters(498)}🛁 and`, `${letters(498)}🛁`],
])('a label is %s', (_, title, value, label) => {
  expect(itemLabel(title, value)).toBe(label)
})

test.each([
  [' ', true],
  ['Warm ', true],
  ['water', false],
])('the label "%s" of " Warm water" is derived: %s', (label, isDerived) => {
  expect(labelIsDerived({ label, value: ' Warm water' })).toBe(isDerived)
})

test.each([
  [' Bath ', ' Warm water ', 'Bath: Warm water'],
  ['Bath', ' ', 'Bath'],
  [' ', 'Warm water', 'Warm water'],
  [letters(500), letters(600), letters(600)],
])('a reader is told no word twice', (label, value, text) => {
  expect(itemText({ label, value })).toBe(text)
})
