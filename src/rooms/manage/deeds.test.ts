/*
 * Checks that `timesOf` keeps only the entries that match in each wanted field, and gives their
 * times newest first.
 */
import { expect, test } from 'vitest'
import { timesOf } from './deeds.ts'
import { auditEntryOf } from './records.ts'

const NOON = Date.parse('2026-03-01T12:00:00Z')

/** Kamran's warnings, by whom and for what, so many seconds after noon. */
const history = [
  { after: 3600, byUid: 'colleague' },
  { after: 5, action: 'room.member.ban' },
  { after: 4, targetUid: 'leila' },
  { after: 3, reasonId: 'other' },
  { after: 2 },
  { after: 1 },
  { after: -600 },
].flatMap(({ after, ...other }) => {
  const at = new Date(NOON + after * 1000).toISOString()
  const warning = { action: 'room.member.warn', byUid: 'me', targetUid: 'kamran', reasonId: 'spam' }
  // `other` is spread last, so the first four rows each spoil one field of a matching warning. The
  // `?? []` lets `flatMap` drop a null record.
  return auditEntryOf({ ...warning, at, ...other }) ?? []
})

test("the history tells one's own deed from every other", () => {
  const deed = { action: 'room.member.warn', targetUid: 'kamran', reasonId: 'spam' } as const
  // Reversed, the history runs oldest first, so the expected order can only come from the sorting
  // in `timesOf`.
  const times = timesOf([...history].reverse(), deed, 'me')
  expect(times).toEqual([2, 1, -600].map((after) => NOON + after * 1000))
})
