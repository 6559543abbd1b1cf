import { expect, test } from 'vitest'
import { bannerAction, newestWarning } from './room-rules.ts'

const NOW = Date.parse('2026-03-01T12:00:00Z')

test.each([
  ['scheduled', 60, true, true, 'view'],
  ['scheduled', -5, true, false, 'view'],
  ['scheduled', 61, true, false, 'remind'],
  ['scheduled', 61, true, true, null],
  ['live', -5, true, true, 'join'],
  ['live', -5, false, false, 'remind'],
  ['live', -5, false, true, null],
  ['ended', -600, true, false, 'view'],
  ['cancelled', 600, true, false, 'view'],
])(
  'a pinned event that is %s, %i minutes ahead (member: %s, reminder: %s) offers %s',
  (status, minutes, isMember, reminderSet, action) => {
    const startAt = new Date(NOW + minutes * 60_000).toISOString()
    expect(bannerAction({ status, startAt, reminderSet }, isMember, NOW)).toBe(action)
  },
)

test('the newest warning is found by its time, in whatever zone, and the first wins a tie', () => {
  const warnings = [
    'no time',
    '2026-03-01T14:00:00+03:30',
    '2026-03-01T11:00:00Z',
    '2026-03-01T14:30:00+03:30',
  ].map((at) => ({ at, reasonId: 'spam', note: '' }))
  expect(newestWarning(warnings)).toBe(warnings[2])
})
