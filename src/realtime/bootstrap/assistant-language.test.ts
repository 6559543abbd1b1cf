/*
 * Checks syncAssistantLanguage with a fake clock and one plain object that plays both the device
 * and the assistant, so that each test reads the outcome from that object after moving the clock.
 */
import { expect, it } from 'vitest'
import type { Language } from '#core/config/profile.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { syncAssistantLanguage } from './assistant-language.ts'

function createSides(stored: Language | null, locale: Language | undefined, failures = 0) {
  const clock = createFakeClock()
  const state = { stored, page: stored ?? 'en', locale, failures, agreed: 0 }
  const stop = syncAssistantLanguage(
    {
      clock,
      storedLanguage: () => state.stored,
      currentLanguage: () => state.page,
      setLanguage: (language) => Object.assign(state, { stored: language, page: language }),
      async getPreferences() {
        // Counts down with every call, failed or not: 4 gives four rejections and a fifth call
        // that answers, while 5 ends at exactly 0 only if no sixth call is made.
        if (state.failures-- > 0) throw new Error('offline')
        return { locale: state.locale }
      },
      async setPreferences(language) {
        state.locale = language
      },
    },
    () => state.agreed++,
  )
  return { clock, state, stop }
}

it.each([
  ['the choice on this device', 'en', 'fa', 'en'],
  ['what the assistant knows', null, 'fa', 'fa'],
  ['what the page shows', null, undefined, 'en'],
] as const)('agrees on %s', async (_what, stored, locale, expected) => {
  const { clock, state } = createSides(stored, locale)
  await clock.settle()
  expect(state).toMatchObject({ page: expected, locale: expected, agreed: 1 })
})

it('tries five times, twenty seconds apart', async () => {
  const late = createSides('fa', 'en', 4)
  // The first attempt starts at once, so the fifth falls at 4 × 20,000 = 80,000 ms; a millisecond
  // earlier the assistant still has its old language.
  await late.clock.advance(79_999)
  expect(late.state.locale).toBe('en')
  await late.clock.advance(1)
  expect(late.state.locale).toBe('fa')

  const never = createSides('fa', 'en', 5)
  await never.clock.advance(200_000)
  expect(never.state).toMatchObject({ locale: 'en', failures: 0 })
})
