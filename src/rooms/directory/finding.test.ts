import { expect, test } from 'vitest'
import type { RoomSummary } from '../api/records.ts'
import { categoriesOf, matchingRooms } from './finding.ts'

const rooms = [
  { title: 'Nights', category: 'Sleep', description: 'Waking up', isMember: true },
  { title: 'Naps', category: 'categories.sleep', description: '', isMember: false },
  { title: 'پدرها', category: 'family', description: 'Waking early', isMember: false },
  { title: 'Other', category: ' ', description: 'خانواده‌های آرش', isMember: false },
] as RoomSummary[]

test.each([
  ['  ', '', ['Nights'], ['Naps', 'پدرها', 'Other']],
  [' WAKING ', '', ['Nights'], ['پدرها']],
  ['famil', '', [], ['پدرها']],
  ['خانواده  هاي ارش', '', [], ['Other']],
  ['', 'sleep', ['Nights'], ['Naps']],
  ['early', 'sleep', [], []],
])('"%s" in the category "%s"', (search, category, joined, toDiscover) => {
  const found = matchingRooms(rooms, { search, category })
  expect(found.joined.map(({ title }) => title)).toEqual(joined)
  expect(found.toDiscover.map(({ title }) => title)).toEqual(toDiscover)
})

test('each category has one chip, in the order of the alphabet and not of the code points', () => {
  const labelOf = (key: string) => (key === 'sleep' ? 'خواب' : 'پدر و مادر')
  expect(categoriesOf(rooms, labelOf, 'fa').map(({ key }) => key)).toEqual(['family', 'sleep'])
})
