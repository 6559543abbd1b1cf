import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { ChatMessage } from '#core/records/message.ts'
import { buildCallChipBody } from '#lib/messages/call-chip.ts'
import { arrivalsSince, dayLabel, rowPlace } from './list-rules.ts'

const said = (_id: string, senderId = 'sara', createdAt = '2026-03-02T10:00:00') =>
  ({ _id, senderId, sender: { userId: senderId }, createdAt }) as ChatMessage

const [a, b, c, d] = [said('a'), said('b'), said('c'), said('d')]

it.each([
  ['one more at the end', [a, b], [a, b, c], ['c']],
  ['an older page', [c], [a, b, c], []],
  ['an older page together with a new message', [b, c], [a, b, c, d], ['d']],
  ['one more while the last one was deleted', [a, b], [a, c, d], ['c', 'd']],
  ['the first messages of all', [], [a, b], []],
  ['a deletion', [a, b], [a], []],
])('tells arrivals from %s', (_what, known, now, arrivals) => {
  expect(arrivalsSince(known, now).map(({ _id }) => _id)).toEqual(arrivals)
})

describe('days', () => {
  beforeEach(() => {
    vi.useFakeTimers({ now: new Date('2026-03-02T12:00:00') })
  })
  afterEach(() => {
    vi.useRealTimers()
  })

  const texts = { today: 'Today', yesterday: 'Yesterday', date: () => 'a date' }

  it.each([
    ['2026-03-02T00:01:00', 'Today'],
    ['2026-03-09T10:00:00', 'Today'],
    ['2026-03-01T23:59:00', 'Yesterday'],
    ['2026-02-28T23:59:00', 'a date'],
    ['once', ''],
  ])('calls %s "%s"', (instant, label) => expect(dayLabel(instant, texts)).toBe(label))
})

it('puts a day above its first message, and a face beside the first of a run', () => {
  const late = said('a', 'sara', '2026-03-01T23:59:00')
  const list = [
    late,
    said('b', 'sara', '2026-03-02T00:01:00'),
    said('c', 'amir'),
    said('d', 'amir'),
  ]
  const places = (hasMoreOlder: boolean) =>
    list.map((_, index) => {
      const { startsDay, startsRun } = rowPlace(list, index, hasMoreOlder)
      return `${startsDay ? 'day' : ''} ${startsRun ? 'run' : ''}`.trim()
    })
  expect(places(false)).toEqual(['day run', 'day', 'run', ''])
  expect(places(true)).toEqual(['run', 'day', 'run', ''])
})

const call = {
  roomId: 'r',
  callType: 'voice',
  callerId: 'sara',
  callerName: '',
  createdAt: '',
} as const

it.each([
  ['words', { text: 'Good night' }, false],
  ['a picture', { type: 'image' }, false],
  ['a word to the parent', { type: 'care_notify' }, false],
  ['a deleted message', { deletedAt: '2026-03-02T10:01:00' }, true],
  ['a call', { text: buildCallChipBody(call) }, true],
  ['an event', { type: 'system' }, true],
])('after %s, the same person is named again or not', (_what, first, isNamed) => {
  expect(rowPlace([{ ...a, ...first } as ChatMessage, b as ChatMessage], 1, false).startsRun).toBe(
    isNamed,
  )
})
