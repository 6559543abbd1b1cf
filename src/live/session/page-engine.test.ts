import { expect, it, vi } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { isConversationOpen } from '#realtime/chat/open-conversations.ts'
import { mediaStreamManager } from '../capture/manager.ts'
import { createFakeDevices, FakeStream } from '../testing/fake-media.ts'
import { engine } from './page-engine.ts'

it.each([
  ['while the token is valid', () => signOutRegistry.runDevice()],
  ['from another tab', () => signOutRegistry.runNow('sockets')],
])('a sign-out %s closes the devices and lets go of the page', async (_, signOut) => {
  const devices = createFakeDevices()
  const permissions = { query: async () => ({ state: 'granted' }) }
  vi.stubGlobal('MediaStream', FakeStream)
  vi.stubGlobal('navigator', { mediaDevices: devices, permissions })
  useAuthStore.setState({ userId: 'me' })
  const held = () => [devices.live().length > 0, isPageHeld(), isConversationOpen('room')]

  engine.enter('room')
  await mediaStreamManager.getStream()
  expect(held()).toEqual([true, true, true])
  await signOut()
  expect(held()).toEqual([false, false, false])
})
