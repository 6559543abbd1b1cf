import { expect, test } from 'vitest'
import { createFakeClock } from '../../../../services/testing/fake-clock.ts'
import { createFloaters } from './floaters.ts'

test('the newest eight reactions float, each for its own two and a half seconds', async () => {
  const clock = createFakeClock()
  const { store, push } = createFloaters(clock)
  const shown = () =>
    store
      .getState()
      .floaters.map(({ emoji }) => emoji)
      .join('')
  for (const emoji of '0123456789') {
    push(emoji)
    await clock.advance(100)
  }
  expect(shown()).toBe('23456789')
  await clock.advance(1850)
  expect(shown()).toBe('456789')
  await clock.advance(600)
  expect(shown()).toBe('')
})
