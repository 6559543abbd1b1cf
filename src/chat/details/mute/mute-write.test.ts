/*
 * Checks when a mute counts as having arrived, from the state before and the state now.
 */
import { expect, it } from 'vitest'
import type { MuteDuration } from '#realtime/conversations/conversations-client.ts'
import { isMutedAsAsked } from './mute-write.ts'

const ASKED_AT = Date.UTC(2026, 2, 21, 20, 0)
/**
 * Gives a state that ends so many hours after the request; 1.01 hours is 36 seconds late for "1h"
 * and still passes, while 8 hours does not.
 */
const until = (hours: number) => ({
  muted: true,
  muteUntil: new Date(ASKED_AT + hours * 3_600_000).toISOString(),
})
const NOT = { muted: false, muteUntil: null }
const ALWAYS = { muted: true, muteUntil: null }

it.each([
  ['1h', NOT, until(1.01), true],
  ['1h', NOT, NOT, false],
  // Chosen on another device, or before.
  ['1h', NOT, until(8), false],
  ['1h', until(0.9), until(0.9), false],
  ['1w', NOT, ALWAYS, false],
  ['forever', until(1), ALWAYS, true],
  ['forever', until(1), until(1), false],
  ['off', ALWAYS, NOT, true],
  ['off', ALWAYS, ALWAYS, false],
] as const)('knows whether "%s" has arrived: from %j to %j', (duration, before, now, isDone) => {
  expect(isMutedAsAsked(duration satisfies MuteDuration, ASKED_AT, before, now)).toBe(isDone)
})
