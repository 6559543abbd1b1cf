/*
 * Checks the wording for the end of a mute against a fixed present, with the real English texts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { textsIn } from '#core/language/language.ts'
import { muteUntilText } from './mute-text.ts'
import '../texts.ts'

// Months count from 0, so now is 20 March 2026, 22:00 local time. An end at 23:30 is still today,
// and 09:00 the next morning is tomorrow, though just eleven hours away.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 20, 22, 0) }))
afterEach(() => vi.useRealTimers())

it.each([
  ['later today', new Date(2026, 2, 20, 23, 30), 'Until 23:30'],
  ['tomorrow', new Date(2026, 2, 21, 9, 0), 'Until tomorrow 09:00'],
  ['in three days', new Date(2026, 2, 23, 9, 0), /^Until Monday, .*23/],
  ['in the past', new Date(2026, 2, 20, 8, 0), 'Until 08:00'],
  ['never', null, 'Until you turn it back on'],
  ['at no time', 'soon', 'Until you turn it back on'],
])('says when a mute ends: %s', (_when, end, text) => {
  // Dates become ISO texts as in a mute state; null and the unreadable "soon" go through as they
  // are.
  const muteUntil = end instanceof Date ? end.toISOString() : end
  const said = muteUntilText(true, muteUntil, textsIn('en', 'details'), 'en')
  expect(said).toEqual(text instanceof RegExp ? expect.stringMatching(text) : text)
})
