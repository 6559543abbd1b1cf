import { afterEach, beforeEach, expect, it } from 'vitest'
import { wasRefused } from '#core/http/failure.ts'
import { setLanguage } from '#core/language/language.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { type ChatClient, createChatClient } from '../messages/testing/chat-client.ts'
import { createConversationAdmin } from './conversation-admin.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let admin: ReturnType<typeof createConversationAdmin>

const uidOf = (digit: number) => lab.driver.person(`+98912111000${digit}`).uid
const create = (title: string, ...others: number[]) =>
  admin.createGroup({
    title,
    participants: others.map(uidOf),
    avatarUrl: null,
    coverUrl: null,
    adminOnlyMessages: false,
    isPublic: false,
  })

beforeEach(async () => {
  setLanguage('en', { store: false })
  clock = createFakeClock()
  lab = createLab({ clock, seed: 1 })
  client = createChatClient(lab, clock)
  admin = createConversationAdmin(client.emitChatV2WithAck)
  await client.connect(MARYAM)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

it('makes a group and changes who is in it', async () => {
  const { id } = await create('Swimming', 2, 3)
  await admin.addParticipants(id, [uidOf(4)])
  await admin.grantAdmin(id, uidOf(2))
  await admin.removeParticipant(id, uidOf(3))
  await admin.updateConversation(id, { title: 'Diving' })
  await admin.leaveConversation(id, uidOf(2))
  expect(lab.driver.group('Diving')).toBe(id)
  const refusal = await admin.deactivateConversation(id).catch((error) => error)
  expect(refusal).toMatchObject({ message: expect.any(String), code: expect.any(String) })
})

it.each([
  ['MEMBER_LIMIT', 'This group has reached its member limit.'],
  ['SOMETHING_NEW', "That didn't go through. Please try again."],
])('tells why the service refused: %s', async (code, message) => {
  const answer = { ok: false, code, message: 'no' }
  lab.driver.fault({ event: 'chat:create-group', answer })
  const failure = await create('Swimming', 2, 3).catch((error) => error)
  expect(failure).toMatchObject({ code, message })
  expect(wasRefused(failure), 'as a refusal over HTTP').toBe(true)
})

it('fails at once without a connection, and sends nothing later', async () => {
  lab.driver.restart(500)
  await clock.settle()
  await expect(create('Swimming', 2, 3)).rejects.toThrow("You're not connected right now")
  await clock.advance(10_000)
  expect(() => lab.driver.group('Swimming')).toThrow()
})
