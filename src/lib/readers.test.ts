import { expect, test } from 'vitest'
import * as read from './readers.ts'

test.each<[unknown, string, string, string | null, string | null, string | null]>([
  [' a ', ' a ', ' a ', ' a ', ' a ', ' a '],
  [' \n', ' \n', ' \n', ' \n', ' \n', null],
  ['', '', '', '', null, null],
  [0, '', '0', null, null, null],
  [null, '', '', null, null, null],
  [undefined, '', '', null, null, null],
  [{ toString: 1 }, '', '', null, null, null],
])('%j as text, converted, any, non-empty and non-blank', (value, ...expected) => {
  const { textOf, convertedTextOf, textOrNull, nonEmptyTextOrNull, nonBlankTextOrNull } = read
  const readers = [textOf, convertedTextOf, textOrNull, nonEmptyTextOrNull, nonBlankTextOrNull]
  expect(readers.map((reader) => reader(value))).toEqual(expected)
})

test.each<[unknown, number | null, number, boolean]>([
  [0, 0, 0, false],
  [-1.5, -1.5, -1.5, false],
  ['3', null, 0, false],
  [Number.POSITIVE_INFINITY, null, 0, false],
  ['true', null, 0, false],
  [true, null, 0, true],
])('%s as a number and as a flag', (value, ...expected) => {
  expect([read.numberOrNull(value), read.numberOf(value), read.flagOf(value)]).toEqual(expected)
})

test('a list keeps what can be read, empty and zero too', () => {
  const entries = [{ n: 0 }, null, 'text', [1], { n: 2 }]
  expect(read.listOf(entries, (entry) => read.numberOrNull(read.fieldsOf(entry).n))).toEqual([0, 2])
  expect(read.textsOf(['a', 1, '', null])).toEqual(['a', ''])
  expect(read.textsOf('abc')).toEqual([])
  expect(read.fieldsOf(['a']).length).toBeUndefined()
})

test.each([
  ['paused', 'paused'],
  ['Paused', null],
  [['paused'], null],
])('%j among fixed words is %j', (value, expected) => {
  expect(read.oneOf(['active', 'paused'], value)).toBe(expected)
  expect(read.oneOf(['active', 'paused'], value, 'stopped')).toBe(expected ?? 'stopped')
})
