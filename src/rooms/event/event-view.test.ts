import { expect, test } from 'vitest'
import { normalisePublicEvent, roomEventOf } from '../api/event-records.ts'
import { canStartEvent, mainActionOf, mergeEventViews, recordingLineKey } from './event-view.ts'

const NOW = Date.parse('2026-03-01T12:00:00Z')
const eventWith = (fields: object) =>
  normalisePublicEvent({ status: 'scheduled', startAt: '2026-03-01T14:00:00Z', ...fields })

test('the public view wins, and blanks nothing that only the room knows', () => {
  const known = { description: 'About sleep', durationMinutes: 45, recorded: true }
  const ofRoom = roomEventOf({ eventId: 'e', status: 'scheduled', reminderSet: true, ...known })
  expect(mergeEventViews(ofRoom ?? undefined, eventWith({ status: 'live' }))).toMatchObject({
    ...known,
    status: 'live',
    reminderSet: true,
  })
})

test.each([
  [{ scope: 'public', status: 'live' }, 'register'],
  [{ scope: 'public', status: 'live', registered: true }, 'join'],
  [{ scope: 'public', registered: true }, null],
  [{ scope: 'public', status: 'cancelled', recording: { status: 'ready' } }, null],
  [{ scope: 'public', status: 'ended', recording: { status: 'ready' } }, 'watch'],
  [{ status: 'ended', recording: { status: 'processing' } }, null],
  [{ startAt: '2026-03-01T11:00:00Z' }, 'view'],
])('the main action of %j is %s', (fields, action) => {
  expect(mainActionOf(eventWith(fields), NOW)).toBe(action)
})

test.each([
  ['cohost', 'scheduled', true],
  ['company', 'scheduled', true],
  ['moderator', 'scheduled', false],
  ['host', 'live', false],
])('a %s and a %s event: may start it is %s', (role, status, may) => {
  expect(canStartEvent(eventWith({ status }), role)).toBe(may)
})

test.each([
  [{ status: 'cancelled', recorded: true, recording: { status: 'ready' } }, null],
  [{ recorded: true, recording: { status: 'failed' } }, 'recording.failed'],
  [{ recording: { status: 'queued' } }, 'recording.processing'],
  [{ recorded: false, recording: { status: 'none' } }, 'eventDetails.recordedNo'],
  [{}, null],
])('the recording line of %j is %s', (fields, key) => {
  expect(recordingLineKey(eventWith(fields))).toBe(key)
})
