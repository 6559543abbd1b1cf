/*
 * Checks the sentence that summarizeActivity makes for nobody, one, two and more actors, in
 * English and once in Persian. The clock stands still at NOW and each start is reckoned back from
 * it, so the waiting times are exact to the millisecond.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import type { ActivityKind } from '#realtime/chat/activity.ts'
import { summarizeActivity } from './activity-text.ts'

/**
 * The ids c and bot have no entry, as the cases with them end in a count or in the assistant's own
 * words.
 */
const PEOPLE = [
  { userId: 'a', name: 'Amir' },
  { userId: 'b', name: 'Sara' },
]
const NOW = 1_000_000

// The language is shared by the tests and the last one changes it, so it is set anew before each.
beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  setLanguage('en')
})
afterEach(() => {
  vi.useRealTimers()
})

type Acting = readonly [userId: string, kind: ActivityKind, forMs?: number]
const summary = (acting: readonly Acting[], withNames = true) =>
  summarizeActivity(
    acting.map(([userId, kind, forMs = 0]) => ({ userId, kind, since: NOW - forMs })),
    PEOPLE,
    withNames,
  )

// Mixed kinds are counted and all called typing, the assistant included. The pauses begin exactly
// at their limits: 19,999 ms is still plain, 20,000 ms is not.
it.each<[readonly Acting[], string | null]>([
  [[], null],
  [[['a', 'voice']], 'Amir is sending a voice message…'],
  [
    [
      ['b', 'typing'],
      ['a', 'typing'],
    ],
    'Sara and Amir are typing…',
  ],
  [
    [
      ['a', 'typing'],
      ['b', 'voice'],
    ],
    '2 people are typing…',
  ],
  [
    [
      ['a', 'voice'],
      ['b', 'voice'],
      ['c', 'voice'],
    ],
    '3 people are sending voice messages…',
  ],
  [
    [
      ['bot', 'thinking'],
      ['a', 'media'],
    ],
    '2 people are typing…',
  ],
  [[['bot', 'thinking', 19_999]], 'Thinking…'],
  [[['bot', 'thinking', 20_000]], 'Thinking… Taking a little longer…'],
  [[['bot', 'thinking', 45_000]], 'Thinking… This one is taking a while — still on it'],
])('says what %j do', (acting, text) => {
  expect(summary(acting)).toBe(text)
})

it('names nobody where there is only one other person', () => {
  expect(summary([['a', 'typing']], false)).toBe('is typing…')
})

it('counts in Persian', () => {
  setLanguage('fa')
  expect(
    summary([
      ['a', 'typing'],
      ['b', 'media'],
    ]),
  ).toBe('۲ نفر در حال نوشتن…')
})
