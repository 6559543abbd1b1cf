import { expect, test } from 'vitest'
import { areaAt, arrivalQuery } from './journey-area.ts'

test.each([
  { search: '', hasLumeth: true, area: 'profile', drawsTop: true, instead: 'area=lumeth' },
  { search: '', hasLumeth: false, area: 'profile', drawsTop: true, instead: null },
  { search: '', today: true, hasLumeth: true, area: 'profile', hasSwitch: false, instead: null },
  { search: 'section=calms', hasLumeth: true, area: 'profile', drawsTop: false, instead: null },
  { search: 'view=carer', hasLumeth: true, area: 'profile', drawsTop: false, instead: null },
  { search: 'area=other', hasLumeth: true, area: 'profile', drawsTop: true, instead: null },
  { search: 'area=lumeth', hasLumeth: true, area: 'lumeth', drawsTop: true, instead: null },
  { search: 'area=lumeth&view=x', hasLumeth: false, area: 'profile', drawsTop: true, instead: '' },
])(
  'somebody who was last in peer care opens $search (offered: $hasLumeth, today: $today)',
  ({ search, today = false, hasLumeth, instead, ...shown }) => {
    const isInside = /section|view/.test(search)
    const place = { query: new URLSearchParams(search), isInside, today, hasLumeth }
    expect(areaAt(place)).toMatchObject(shown)
    expect(arrivalQuery(place, 'lumeth')).toBe(instead)
  },
)
