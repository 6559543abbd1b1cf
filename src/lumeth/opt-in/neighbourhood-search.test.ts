/*
 * Checks that a name is found despite Arabic or Persian letter forms, spacing and letter case, and
 * that the result is cut at thirty.
 */
import { expect, test } from 'vitest'
import { neighbourhoodsMatching } from './neighbourhood-search.ts'

const places = (names: string[]) => names.map((name) => ({ key: name, name, lat: 0, lng: 0 }))

test.each([
  ['كريم', 'کریم‌خان'],
  ['کریمخان', 'کریم‌خان'],
  [' کریم   خان ', 'کریم‌خان'],
  ['اکباتان', 'اكباتان'],
  ['ارژانتين', 'آرژانتین'],
  ['vANAK', 'Vanak'],
])('"%s" finds %s', (typed, name) => {
  const all = places(['کریم‌خان', 'اكباتان', 'آرژانتین', 'Vanak'])
  // Compares the whole result, so the other three names must not match.
  expect(neighbourhoodsMatching(all, typed)).toEqual(places([name]))
})

test('of many neighbourhoods the first thirty that match are shown', () => {
  const many = places(Array.from({ length: 45 }, (_, index) => `کوی ${index}`))
  const all = [...places(['ونک']), ...many]
  expect(neighbourhoodsMatching(all, 'کوی')).toEqual(many.slice(0, 30))
  // Empty text matches every name; only the cut limits it.
  expect(neighbourhoodsMatching(all, '')).toHaveLength(30)
})
