/*
 * Checks the logic of a room that needs no screen: reading its record, deriving its people,
 * finding it page by page, writing elapsed time and turning edits into a save. The shared record
 * goes through asConferenceRoom first, so the reader is tested along with what builds on it.
 */
import { describe, expect, it } from 'vitest'
import { findRoom } from './find-room.ts'
import {
  asConferenceRoom,
  type ConferenceRoom,
  deriveRoomParticipants,
  formatElapsed,
} from './record.ts'
import { changesOf, formOf } from './settings-form.ts'

/**
 * The date is made from local parts, so the expected 09:05 holds in any time zone. Its 42 seconds
 * are lost in the form, which must not count as a change.
 */
const ROOM = asConferenceRoom({
  conversationId: 'r',
  title: 'Evening',
  avatarUrl: 'att:face',
  cover_images: ['att:cover'],
  description: 'Weekly',
  links: ['https://example.org'],
  published_at: new Date(2025, 2, 7, 9, 5, 42).toISOString(),
  host: ['h'],
  coHost: ['c', 'h'],
  allowRaisedHands: false,
}) as ConferenceRoom

describe('a save', () => {
  const data = { name: 'Evening', avatar: 'att:face' }

  it('has nothing to say of a form that is as the room is', () => {
    expect(formOf(ROOM)).toMatchObject({ schedule: '2025-03-07T09:05', allowRaiseHand: false })
    expect(changesOf(ROOM, { ...formOf(ROOM), name: ' Evening ' })).toBeNull()
  })

  it.each([
    [{ name: 'Night ' }, 'Night', { meta: { data: { ...data, name: 'Night' } } }],
    [{ isPrivate: false }, undefined, { meta: { data }, membersOnly: false }],
    [
      { summary: ' ', coverImage: '', links: [], schedule: '' },
      undefined,
      { meta: { data, summary: '', cover_url: '', links: [], published_at: null } },
    ],
    [
      { schedule: '2025-03-08T20:00' },
      undefined,
      { meta: { data, published_at: new Date(2025, 2, 8, 20).toISOString() } },
    ],
  ])('says of %j only that', (edits, title, settings) => {
    // toEqual passes over keys that are undefined, so the expectations leave out the unchanged
    // fields.
    expect(changesOf(ROOM, edits)).toEqual({ title, settings })
  })
})

it.each([
  ['last', 'last'],
  ['nowhere', undefined],
])('looks for the room "%s" on every page, once', async (roomId, found) => {
  // The pages run first, second, last and then point to second again. As hasMore stays true, only
  // the repeated cursor ends the search for 'nowhere'.
  const readPage = async (cursor = 'first') => ({
    rooms: [null, { conversationId: cursor }],
    hasMore: true,
    nextCursor: cursor === 'second' ? 'last' : 'second',
  })
  expect((await findRoom(roomId, readPage))?.id).toBe(found)
})

it('lists once, as host, who is in both lists', () => {
  const people = deriveRoomParticipants(ROOM, (name) => ({ name }))
  expect(people.map(({ id, role }) => `${id} ${role}`)).toEqual(['h host', 'c cohost'])
})

it('writes hours only once there are some', () => {
  expect([59, 3599, 3661, 360_000].map(formatElapsed)).toEqual([
    '00:59',
    '59:59',
    '01:01:01',
    '100:00:00',
  ])
})
