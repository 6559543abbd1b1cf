import { expect, test, vi } from 'vitest'
import { profile } from '#core/config/profile.ts'
import { textsIn } from '#core/language/language.ts'
import { auditActionLabel, auditTargetLabel } from '../manage/labels.ts'
import { customPauseMinutes, typedAmount } from '../manage/tables.ts'
import { eventShareUrl, roomShareUrl } from './addresses.ts'
import { appealWaitText, eventDenialKey, roomDenialKey } from './denials.ts'
import { eventPrimaryAction, eventStatusChip, groupEventsBySection } from './events.ts'
import { pinPreviewText, roomCategoryLabel } from './labels.ts'
import { roomTint } from './rooms.ts'
import '../manage/texts.ts'

const t = textsIn('en', 'rooms')
const NOW = Date.parse('2026-03-01T12:00:00Z')
const inMinutes = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()
const TAKEN = { capacity: 20, registrationCount: 12, seatsTaken: 20 }

test.each([
  [{ status: 'live', registered: true, ...TAKEN }, 'joinLive'],
  [{ status: 'live' }, 'register'],
  [{ status: 'scheduled', registered: true, ...TAKEN }, 'registered'],
  [{ status: 'scheduled', ...TAKEN }, 'full'],
  [{ status: 'scheduled', ...TAKEN, holdExpiresAt: inMinutes(1) }, 'register'],
  [{ status: 'scheduled', ...TAKEN, holdExpiresAt: inMinutes(-1) }, 'full'],
  [{ status: 'scheduled', ...TAKEN, capacity: 0 }, 'register'],
  [{ status: 'ended', recording: { status: 'ready', durationMs: 0 } }, 'watchRecording'],
  [{ status: 'ended', recording: { status: 'processing', durationMs: 0 } }, 'recordingProcessing'],
  [{ status: 'cancelled', recording: { status: 'failed', durationMs: 0 } }, 'none'],
])('the event %j offers %s', (event, action) => {
  expect(eventPrimaryAction(event, NOW)).toBe(action)
})

test.each([
  [inMinutes(61), 'upcoming'],
  [inMinutes(60), 'soon'],
  [inMinutes(-5), 'soon'],
  ['', 'upcoming'],
])('an event scheduled for "%s" is %s', (startAt, chip) => {
  expect(eventStatusChip({ status: 'scheduled', startAt }, NOW)).toBe(chip)
})

test('what comes is listed soonest first, all else newest first', () => {
  const events = ['live', 'live', 'scheduled', 'scheduled', 'ended', 'cancelled'].map(
    (status, place) => ({ status, place, startAt: inMinutes(place) }),
  )
  const sections = Object.values(groupEventsBySection(events))
  expect(sections.map((list) => list.map(({ place }) => place))).toEqual([
    [1, 0],
    [2, 3],
    [5, 4],
  ])
})

test('codes of rooms match exactly, those of events in any case and by other names', () => {
  expect(['ROOM_PRIVATE', 'room_private'].map(roomDenialKey)).toEqual(['denial.ROOM_PRIVATE', null])
  expect(['EVENT_FULL', 'ROOM_BLOCKED', 'constructor', undefined].map(eventDenialKey)).toEqual([
    'eventDenial.capacity_full',
    'denial.ROOM_BLOCKED',
    null,
    null,
  ])
})

test.each([
  [null, 1, 'minutes'],
  [90, 2, 'minutes'],
  [3599, 1, 'hours'],
  [5400, 2, 'hours'],
])('a wait of %s seconds is %i %s', (seconds, value, unit) => {
  expect(appealWaitText(seconds)).toEqual({ value, unit })
})

test('tints follow the hash of an id, also once it has overflown', () => {
  expect(['', 'a', 'b', 'polygenelubricants'].map(roomTint)).toEqual([
    'sage',
    'honey',
    'info',
    'info',
  ])
})

test('what has no text of ours is still readable', () => {
  expect(roomCategoryLabel(' Categories.Daily_Independence', t)).toBe('Daily independence')
  expect(roomCategoryLabel(null, t)).toBe('')
  expect(pinPreviewText({ kind: 'deleted', preview: 'Secret' }, t)).toBe('Message was deleted')
  expect(pinPreviewText({ kind: 'poll', preview: '' }, t)).toBe('Pinned message')
  expect(auditActionLabel(t, 'room.new.thing')).toBe('room.new.thing')
})

test.each([
  ['room.event.start', 'Sara', '', 'Event'],
  ['room.member.ban', 'Sara', 'u1', 'Sara'],
  ['room.pin.add', '', '123E4567-e89b-12d3-a456-426614174000', null],
  ['room.controls.slowmode', '', '', null],
])('%s on "%s" (%s) names %s', (action, targetName, targetUid, target) => {
  expect(auditTargetLabel(t, { action, targetName, targetUid })).toBe(target)
})

test.each([
  ['9', 'minutes', null],
  ['۱۰', 'minutes', 10],
  ['1.5', 'hours', 900],
  ['30', 'days', 43_200],
  ['31', 'days', null],
  ['', 'days', null],
] as const)('a pause of "%s" %s lasts %s minutes', (typed, unit, minutes) => {
  expect(customPauseMinutes(typedAmount(typed), unit)).toBe(minutes)
})

test('what is shared from the Android app can be opened elsewhere', () => {
  vi.stubGlobal('location', new URL('http://localhost/rooms'))
  const { app } = profile.apiBases
  expect([roomShareUrl('a'), eventShareUrl('b')]).toEqual([`${app}/r/a`, `${app}/events/b`])
  vi.unstubAllGlobals()
})
