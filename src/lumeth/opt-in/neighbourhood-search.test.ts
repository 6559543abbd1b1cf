import { expect, test } from 'vitest'
import { neighbourhoodSearch } from './neighbourhood-search.ts'

const places = (names: string[]) => names.map((name) => ({ key: name, name, lat: 0, lng: 0 }))

test.each([
  ['كريم', 'کریم‌خان'],
  ['کریمخان', 'کریم‌خان'],
  [' کریم   خان ', 'کریم‌خان'],
  ['اکباتان', 'اكباتان'],
  ['vANAK', 'Vanak'],
])('"%s" finds %s', (typed, name) => {
  expect(neighbourhoodSearch(places(['کریم‌خان', 'اكباتان', 'Vanak']))(typed)).toEqual(
    places([name]),
  )
})

test('of many neighbourhoods the first thirty that match are shown', () => {
  const many = places(Array.from({ length: 45 }, (_, index) => `کوی ${index}`))
  const search = neighbourhoodSearch([...places(['ونک']), ...many])
  expect(search('کوی')).toEqual(many.slice(0, 30))
  expect(search('')).toHaveLength(30)
})
