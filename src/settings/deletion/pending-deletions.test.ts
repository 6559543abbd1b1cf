import { expect, it } from 'vitest'
import {
  deletionRowLabelKey,
  parsePendingDeletions,
  pendingDeletionFor,
  withoutPendingDeletions,
} from './pending-deletions.ts'

const entry = (persona: string, scheduledFor = '2026-03-01T10:00:00Z') => ({
  persona,
  scheduledFor,
})

it('drops what names no persona of this client, or no day', () => {
  const sent = [null, 'family', entry('admin'), entry('family', ''), entry('family')]
  expect(parsePendingDeletions(sent)).toEqual([entry('guardian')])
  expect(parsePendingDeletions(entry('family'))).toEqual([])
})

it.each([
  [['practitioner'], undefined, ['practitioner']],
  [['guardian', 'practitioner'], 'guardian', ['practitioner']],
  [['account'], 'account', []],
  [['account', 'family'], 'guardian', []],
])('of %j a family sees %s, and cancelling leaves %j', (pending, seen, left) => {
  const me = { pendingDeletions: pending.map((persona) => entry(persona)) }
  expect(pendingDeletionFor(me, 'guardian')?.persona).toBe(seen)
  const after = withoutPendingDeletions(me, 'guardian')
  expect(after?.pendingDeletions.map(({ persona }) => persona)).toEqual(left)
})

it('speaks of the whole account where no other persona would stay', () => {
  expect(deletionRowLabelKey('practitioner', true)).toBe('deletion.rowPractitioner')
  expect(deletionRowLabelKey('practitioner', false)).toBe('p8b.delRow')
})
