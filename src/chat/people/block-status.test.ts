import { afterEach, beforeEach, expect, it } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { type ChatClient, createChatClient } from '#realtime/messages/testing/chat-client.ts'
import { createBlockUser } from '#realtime/operations/block-user.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createBlockStatus } from './block-status.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let status: ReturnType<typeof createBlockStatus>
let stop: () => void
let isSamePerson: boolean

beforeEach(async () => {
  isSamePerson = true
  setLanguage('en', { store: false })
  clock = createFakeClock()
  lab = createLab({ clock })
  client = createChatClient(lab, clock)
  await client.connect(MARYAM)
  const { api, outcomes, settings, errors } = client
  status = createBlockStatus(lab.driver.person(AMIR).uid, {
    onUserBlocked: api.onUserBlocked,
    onUserUnblocked: api.onUserUnblocked,
    getBlockStatus: settings.getBlockStatus,
    blockUser: createBlockUser(api, outcomes, settings),
    unblockUser: api.unblockUserDirect,
    showError: (text) => errors.push(text),
    samePersonCheck: () => () => isSamePerson,
  })
  stop = status.watch()
  await clock.settle()
})

afterEach(() => {
  stop()
  expect(lab.complaints).toEqual([])
  lab.close()
})

const isBlocked = () => status.useStatus.getState().blockedByMe

it('shows a wish at once, and follows the other devices', async () => {
  const blocking = status.block()
  expect(isBlocked()).toBe(true)
  expect(await blocking).toBe(true)
  expect(isBlocked()).toBe(true)

  const blockedUserId = lab.driver.person(AMIR).uid
  lab.driver.as(MARYAM).act('chat:unblock-user', { blockedUserId })
  await clock.settle()
  expect(isBlocked()).toBe(false)

  lab.driver.as(MARYAM).act('chat:block-user', { blockedUserId, origin: 'chat' })
  stop()
  stop = status.watch()
  await clock.settle()
  expect(isBlocked()).toBe(true)
})

it('says so when a wish was not fulfilled, and shows how things are', async () => {
  await status.block()
  lab.driver.cutSockets(MARYAM)
  await clock.settle()
  expect(await status.unblock()).toBe(false)
  expect(isBlocked()).toBe(true)
  expect(client.errors).toHaveLength(1)

  await clock.advance(10_000)
  expect(await status.unblock()).toBe(true)
  expect(isBlocked()).toBe(false)
  expect(client.errors).toHaveLength(1)
})

it('believes the news when only the answer was lost', async () => {
  await status.block()
  lab.driver.fault({ event: 'chat:unblock-user', lose: 'answer' })
  const unblocking = status.unblock()
  await clock.advance(10_000)
  expect(await unblocking).toBe(true)
  expect(isBlocked()).toBe(false)
  expect(client.errors).toEqual([])
})

it('tells the next person nothing of a wish that was not fulfilled', async () => {
  lab.driver.fault({ event: 'chat:unblock-user', lose: 'request' })
  const unblocking = status.unblock()
  isSamePerson = false
  await clock.advance(10_000)
  expect(await unblocking).toBe(false)
  expect(client.errors).toEqual([])
})
