import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { type ChatClient, createChatClient } from '../messages/testing/chat-client.ts'
import { denialError } from './chat-errors.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let chat: string

beforeEach(async () => {
  setLanguage('en', { store: false })
  clock = createFakeClock()
  lab = createLab({ clock })
  chat = lab.driver.direct(MARYAM, AMIR)
  client = createChatClient(lab, clock)
  await client.connect(MARYAM)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const newest = async () => (await client.rest.getMessages(chat, { limit: 1 })).messages[0]

describe('a message', () => {
  it('is refused in the service’s place when no answer comes, whatever comes later', async () => {
    lab.driver.fault({ event: 'chat:append', delay: 16_000 })
    const sending = client.api.append({ conversationId: chat, messageId: 'm1', body: 'Hello' })
    await clock.advance(14_999)
    expect(await Promise.race([sending, 'still waiting'])).toBe('still waiting')
    await clock.advance(5000)
    expect(await sending).toEqual({
      level: 'rejected',
      conversationId: chat,
      messageId: 'm1',
      code: 'ACK_TIMEOUT',
      message: 'No response from the server.',
    })
  })

  it('never goes out once it has been reported as failed', async () => {
    const before = await newest()
    lab.driver.restart(60_000)
    await clock.settle()
    const sending = client.api.append({ conversationId: chat, body: 'Too late' })
    await clock.advance(15_000)
    expect(await sending).toMatchObject({ level: 'rejected', messageId: expect.any(String) })
    await clock.advance(90_000)
    expect(client.socket.isConnected()).toBe(true)
    expect(await newest()).toEqual(before)
  })
})

it.each([
  [undefined, { ok: true }],
  [{}, { ok: true }],
  [
    { ok: false, code: 'NOT_EDITABLE', message: 'No' },
    { ok: false, code: 'NOT_EDITABLE', message: 'No' },
  ],
])('an edit answered with %o gives %o', async (answer, result) => {
  lab.driver.fault({ event: 'chat:edit', answer: answer ?? null })
  expect(await client.api.editMessage(chat, 'm1', 'New')).toEqual(result)
})

describe('unblocking', () => {
  it('fails at once without a connection', async () => {
    lab.driver.restart(1000)
    await clock.settle()
    await expect(client.api.unblockUserDirect('u')).rejects.toMatchObject({
      message: expect.stringContaining("You're not connected right now"),
      cause: 'chat-v2 socket not connected (chat:unblock-user)',
    })
  })

  it('fails when it takes too long, or is refused', async () => {
    lab.driver.fault({ event: 'chat:unblock-user', lose: 'request' })
    const late = expect(client.api.unblockUserDirect('u')).rejects.toThrow('That took too long')
    await clock.advance(10_000)
    await late
    lab.driver.fault({ event: 'chat:unblock-user', answer: { ok: false, message: 'No' } })
    await expect(client.api.unblockUserDirect('u')).rejects.toThrow("That didn't go through")
  })
})

it.each([
  ['MEMBER_LIMIT', 'Full', 'This group has reached its member limit.', 'MEMBER_LIMIT on add: Full'],
  [
    'constructor',
    '',
    "That didn't go through. Please try again.",
    'constructor on add: (no message)',
  ],
  [
    undefined,
    undefined,
    "That didn't go through. Please try again.",
    'NO_CODE on add: (no message)',
  ],
])('a refusal with the code %s says why', (code, message, text, cause) => {
  expect(denialError(code, message, 'add')).toMatchObject({ message: text, cause, code })
})
