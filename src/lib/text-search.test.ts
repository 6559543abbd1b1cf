/*
 * Checks that names are found across keyboards and word order. A query of nothing but spaces and
 * half-spaces finds every name, as each word shrinks to an empty text.
 */
import { expect, test } from 'vitest'
import { matchesNameQuery } from './text-search.ts'

test.each([
  [' \u200c ', 'نیکا', true],
  ['نيكا', 'نیکا صبوری', true],
  ['صبورى  نیک', 'نیکا صبوری', true],
  ['اراد', 'آراد', true],
  ['امیرعلی', 'امیر\u200cعلی', true],
  ['مـحمد', 'مُحَمَّد', true],
  ['فاطمة', 'فاطمه', true],
  ['SAM ۲', 'Sam 2', true],
  ['نیکا کاویانی', 'نیکا صبوری', false],
  ['نیکاصبوری', 'نیکا صبوری', false],
])('"%s" finds "%s": %s', (query, name, isFound) => {
  expect(matchesNameQuery(query, name)).toBe(isFound)
})
