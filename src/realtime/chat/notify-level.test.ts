import { expect, it } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createNotifyLevels } from './notify-level.ts'

it('lets a conversation be heard as its member has chosen', async () => {
  const clock = createFakeClock()
  const levels = createNotifyLevels(clock)
  const mute = (until: number | string | null) =>
    levels.setConversationMuteState(
      'c',
      true,
      typeof until === 'number' ? new Date(clock.now() + until).toISOString() : until,
    )
  const isHeard = (mentioned = false) => levels.shouldNotify('c', mentioned)

  expect(isHeard()).toBe(true)
  mute(-1)
  expect(isHeard()).toBe(true)
  mute('for ever')
  expect(isHeard(true)).toBe(false)
  mute(60_000)
  expect(isHeard()).toBe(false)
  await clock.advance(60_000)
  expect(isHeard()).toBe(true)

  mute(null)
  levels.setConversationNotifyLevel('c', 'mentions')
  expect([isHeard(), isHeard(true)]).toEqual([false, true])
})
