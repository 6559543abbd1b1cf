/*
 * Checks which payloads count as activity events, and how the store times one person's run of
 * activity on a fake clock.
 */
import { expect, it } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createActivityStore, isCurrent, readActivityEvent } from './activity.ts'

it.each([
  ['an empty kind', { kind: '' }],
  ['no user', { userId: undefined }],
  ['another state', { state: 'pause' }],
])('ignores an event with %s', (_what, change) => {
  const event = { conversationId: 'c', userId: 'u', kind: 'typing', state: 'start' }
  expect(readActivityEvent({ ...event, ...change })).toBeNull()
  // An unknown kind is still an activity, unlike an empty one.
  expect(readActivityEvent({ ...event, kind: 'composing_music' })?.kind).toBe('working')
})

it('follows one run of activity through its kinds', async () => {
  const clock = createFakeClock()
  const store = createActivityStore(clock).getState
  const tell = (kind: 'typing' | 'voice', state: 'start' | 'stop') =>
    store().apply({ conversationId: 'c', userId: 'u', kind, state })
  const entry = () => store().byConversation.get('c')?.get('u')

  const began = clock.now()
  tell('typing', 'start')
  await clock.advance(5000)
  tell('voice', 'start')
  // Only 5000 ms have passed, within the 8000 an activity lives, so `since` stays at the first
  // start while `at` moves on.
  expect(entry()).toEqual({ kind: 'voice', at: clock.now(), since: began })

  // One millisecond past the limit, which itself still counts as current; the next start therefore
  // begins a new run.
  await clock.advance(8001)
  const last = entry()
  expect(last && isCurrent(last, clock.now())).toBe(false)
  tell('voice', 'start')
  expect(entry()?.since).toBe(clock.now())

  // A stop ends whatever the person does: here one for typing removes a voice entry.
  tell('typing', 'stop')
  expect(entry()).toBeUndefined()
})
