/*
 * Checks the texts of a list row: its time, title, last message and the tone of its face. Most
 * cases start from one bare conversation and change only the fields they are about. The clock
 * stands at a fixed local moment, because the time labels depend on the present day.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { textsIn } from '#core/language/language.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { ASSISTANT_UID } from '#lib/messages/bot-ids.ts'
import { buildCallChipBody } from '#lib/messages/call-chip.ts'
import {
  avatarToneFor,
  careGroupRowTitle,
  previewText,
  relativeDayLabel,
  rowTitle,
} from './row-text.ts'
import '../texts.ts'

const SELF = 'me'
const fa = textsIn('fa', 'chat')
const en = textsIn('en', 'chat')

/**
 * The given fields are spread last and win over the defaults of a direct chat with nobody in it.
 */
const conversation = (rest: Partial<Conversation>): Conversation => ({
  ...{ conversationId: 'c', type: 'direct', title: null, avatarUrl: null, participants: [] },
  ...{ metadata: null, batchIds: [], totalBatches: 0 },
  ...rest,
})

beforeEach(() => {
  // Months count from zero, so this is Wednesday, 18 March.
  vi.useFakeTimers({ now: new Date(2026, 2, 18, 9, 30) })
})
afterEach(() => {
  vi.useRealTimers()
})

// The weekday reaches back six days, to Thursday the 12th at midnight. One millisecond earlier it
// is Wednesday the 11th, which would read like today, so the date is shown.
it.each([
  ['the first moment of today', new Date(2026, 2, 18), '00:00'],
  ['a clock that is ahead', new Date(2026, 2, 19, 8, 5), '08:05'],
  ['the last moment of yesterday', new Date(2026, 2, 17, 23, 59, 59, 999), 'Yesterday'],
  ['six days ago', new Date(2026, 2, 12), 'Thursday'],
  ['a moment earlier', new Date(2026, 2, 11, 23, 59, 59, 999), 'March 11'],
  ['no message yet', new Date(0), ''],
])('dates a row: %s', (_when, time, label) => {
  // The moments are made in local time and only then written as ISO text, so the labels hold in
  // whatever time zone the tests run.
  expect(relativeDayLabel(time.toISOString(), 'en', 'Yesterday')).toBe(label)
})

it.each([undefined, null, '', 'soon'])('shows no time for %j', (time) => {
  expect(relativeDayLabel(time, 'en', 'Yesterday')).toBe('')
})

const startsAt = new Date(2026, 2, 20, 16).toISOString()
// An opening phrase in either language is replaced by that of the reader. With no name after it,
// "Care for " is taken as the name itself. A blank title gives the general name, without the date
// even though a start is known.
it.each([
  ['Care of Nika', startsAt, 'Care for Nika · March 20'],
  ['مراقبت از نیکا', undefined, 'Care for نیکا'],
  ['Nika', undefined, 'Care for Nika'],
  ['Care for ', undefined, 'Care for Care for'],
  [' ', startsAt, 'Care group'],
])('names the care group "%s"', (title, start, name) => {
  const careGroup = start ? { windowId: 'w', startsAt: start, endsAt: start } : undefined
  expect(careGroupRowTitle(conversation({ title, careGroup }), en, 'en')).toBe(name)
})

/**
 * The person's own entry comes first, so a title taken simply from the first participant would
 * fail.
 */
const people = [
  { userId: SELF, name: 'Me' },
  { userId: 'u', name: 'سارا' },
]
/**
 * The name differs from the brand, which shows that the assistant's row is titled by the brand.
 */
const bot = { userId: ASSISTANT_UID, name: 'Bot' }
it.each([
  ['a chat by the other person', { participants: people, title: 'c:me:u' }, 'سارا'],
  ['a chat with nobody else', {}, 'گفت‌وگوی دونفره'],
  ['a group', { type: 'group', participants: people, title: 'Walks' }, 'Walks'],
  ['a group without a title', { type: 'channel' }, 'بدون نام'],
  ['the assistant', { participants: [bot] }, 'کورل'],
  [
    'a care group that the assistant belongs to',
    { type: 'group', kind: 'care_group', title: 'نیکا', participants: [bot] },
    'مراقبت از نیکا',
  ],
] as const)('titles %s', (_what, known, title) => {
  const row = conversation(known as Partial<Conversation>)
  expect(rowTitle(row, SELF, { t: fa, language: 'fa', brand: 'کورل' })).toBe(title)
})

const missedCall = buildCallChipBody({
  ...{ roomId: 'r', callType: 'video', callerId: 'u', callerName: 'سارا' },
  ...{ createdAt: startsAt, outcome: 'missed' },
})
// Known English phrases are matched to the letter: "Member left" is translated, "member left" is
// left as it is. A call body cut after 90 characters still reads as a video call, without word
// that it was missed.
it.each([
  ['Member left', 'یک عضو خارج شد'],
  ['member left', 'member left'],
  ['Attachment', 'پیوست'],
  ['New Message', 'New Message'],
  ['Call me\u202e', 'Call me'],
  [missedCall, 'تماس تصویری بی‌پاسخ'],
  [missedCall.slice(0, 90), 'تماس تصویری'],
])('shows the last message %j in Persian', (lastMessageText, shown) => {
  expect(previewText(conversation({ metadata: { lastMessageText } }), 'fa')).toBe(shown)
})

// Pins fixed pairs, the empty title among them: another way of reckoning the tone would change the
// colour of faces people already know.
it.each([
  ['', 'sage'],
  ['a', 'honey'],
  ['ab', 'honey'],
  ['مادران گفتاردرمانی', 'honey'],
])('gives "%s" the tone %s', (title, tone) => {
  expect(avatarToneFor(title)).toBe(tone)
})
