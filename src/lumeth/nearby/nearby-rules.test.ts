import { expect, test } from 'vitest'
import { groupCardsByBand, reasonGroupOf, reasonText } from './nearby-rules.ts'

test("the nearest band comes first, and keeps the service's order", () => {
  const bands = ['under_8km', 'same_neighbourhood', 'under_8km'] as const
  const groups = groupCardsByBand(bands.map((distanceBand, id) => ({ distanceBand, id })))
  expect(groups.map(({ band, cards }) => [band, ...cards.map(({ id }) => id)])).toEqual([
    ['same_neighbourhood', 1],
    ['under_8km', 0, 2],
  ])
})

test.each([
  ['reason.both_naps', 'Both nap', 'sleep'],
  ['lumeth.reason.both_naps', 'Both nap', 'sleep'],
  ['both_naps', 'both_naps', 'sleep'],
  ['lumeth.reason.constructor', 'lumeth.reason.constructor', 'other'],
])('the reason %s reads "%s"', (reason, text, group) => {
  expect([reasonText(reason, { both_naps: 'Both nap' }), reasonGroupOf(reason)]).toEqual([
    text,
    group,
  ])
})
