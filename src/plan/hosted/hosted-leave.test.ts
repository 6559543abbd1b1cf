import { afterEach, expect, test, vi } from 'vitest'
import { roomsApi } from '#rooms/api/rooms-api.ts'
import { cancelHostedLeave, scheduleHostedLeave } from './hosted-leave.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, (scene: { close(): void; signOut(): void }) => void, number]>([
  ['closes twice', ({ close }) => close(), 1],
  ['opens again at once', () => cancelHostedLeave('e'), 0],
  ['makes way for another event', () => cancelHostedLeave('other'), 1],
  ['closes with a sign-out', ({ signOut }) => signOut(), 0],
])('what the service is told of a stage that %s', async (_, next, leaves) => {
  vi.useFakeTimers()
  const eventLeave = vi.spyOn(roomsApi, 'eventLeave').mockRejectedValue(new Error('Offline'))
  let isSignedIn = true
  const close = () => scheduleHostedLeave('r', 'e', () => isSignedIn)
  close()
  next({ close, signOut: () => (isSignedIn = false) })
  await vi.runAllTimersAsync()
  expect(eventLeave.mock.calls).toEqual(Array(leaves).fill(['r', 'e']))
})
