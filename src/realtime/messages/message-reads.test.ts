/*
 * Runs the reading of a conversation against a lab service on a fake clock. One person writes
 * through the lab's driver while another, signed in at the client, reads, and the numbered texts
 * in the client's cache are compared. Several tests delay an answer by 5000 ms and change the chat
 * or the cache meanwhile, to see what a late answer may still do.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { updateMessagePages } from './message-cache.ts'
import { applyServerMessages, completeUpTo } from './message-pages.ts'
import { normaliseMessage } from './message-records.ts'
import { type ChatClient, createChatClient } from './testing/chat-client.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let chat: string
let written: number

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  // A conversation that nobody has begun yet.
  const amir = lab.driver.as(AMIR)
  const made = amir.act('chat:create-group', {
    title: 'Walks',
    participants: [lab.driver.person(MARYAM).uid, lab.driver.person('+989121110003').uid],
    avatarUrl: null,
    coverUrl: null,
    adminOnlyMessages: false,
    isPublic: false,
  }) as { conversation: { id: string } }
  chat = made.conversation.id
  client = createChatClient(lab, clock)
  client.signIn(MARYAM)
  written = 0
})

afterEach(() => lab.close())

/** Messages are numbered by their texts. */
const write = (count: number) =>
  Array.from({ length: count }, () => lab.driver.as(AMIR).send(chat, String(++written)))
/**
 * Texts that are not plain numbers are left out, such as the empty one of a tombstone.
 */
const texts = () =>
  client
    .messages(chat)
    .map(({ text }) => text)
    .filter((text) => /^\d+$/.test(text))
const numbers = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => String(from + index))

it('loads older pages down to the beginning, each once', async () => {
  write(120)
  await client.read(chat)
  expect(texts()).toEqual(numbers(71, 120))
  // The second call gets the promise of the first, so one page of 50 is added and not two.
  await Promise.all([client.reads.loadOlder(chat), client.reads.loadOlder(chat)])
  expect(texts()).toEqual(numbers(21, 120))
  await client.reads.loadOlder(chat)
  await client.reads.loadOlder(chat)
  expect(texts()).toEqual(numbers(1, 120))
})

describe('reading again', () => {
  it('keeps what is loaded, and the identity of what is as before', async () => {
    const [first = ''] = write(80)
    await client.read(chat)
    await client.reads.loadOlder(chat)
    const before = client.messages(chat)
    lab.driver.as(AMIR).remove(first)
    write(60)
    await client.read(chat)
    expect(texts()).toEqual(numbers(2, 140))
    const same = client.messages(chat).filter((message) => before.includes(message))
    // The removed first message alone has lost its object: `replaceEqualDeep` hands back the old
    // one for an equal copy.
    expect(same).toHaveLength(before.length - 1)
  })

  it('does not undo what happened while the answer was on its way', async () => {
    const [deleted = '', hidden = ''] = write(3)
    await client.read(chat)
    lab.driver.fault({ path: '/messages', delay: 5000 })
    const reading = client.read(chat)
    await clock.settle()

    const [arrived = ''] = write(1)
    const message = (await client.rest.getMessages(chat)).messages.find(
      ({ messageId }) => messageId === arrived,
    )
    updateMessagePages(client.cache, chat, (pages) =>
      applyServerMessages(pages, message ? [normaliseMessage(message)] : []),
    )
    await client.actions.deleteMessage({ conversationId: chat, messageId: deleted })
    await client.actions.deleteMessage({ conversationId: chat, messageId: hidden, scope: 'me' })
    // Message 4 was not in the pages the read began with, so it does not count as gone if the
    // answer lacks it.
    await clock.advance(5000)
    await reading
    expect(texts()).toEqual(['3', '4'])
  })

  it('drops what is gone, but no live message that the answer may lack yet', async () => {
    const [gone = ''] = write(1)
    await client.read(chat)
    lab.driver.as(MARYAM).act('chat:delete', {
      conversationId: chat,
      messageId: gone,
      scope: 'me',
    })
    // Message 1 is now older than the 120 seconds by which a reading may lag, so its absence from
    // the answer counts as a deletion. The live one, 30 seconds old, is within them and stays.
    await clock.advance(180_000)
    const live = {
      ...{ messageId: 'live', conversationId: chat, senderId: 'u', type: 'text', body: '2' },
      ...{ serverSeq: 99, createdAt: new Date(clock.now() - 30_000).toISOString() },
    }
    updateMessagePages(client.cache, chat, (pages) =>
      applyServerMessages(pages, [normaliseMessage(live)]),
    )
    await client.read(chat)
    expect(texts()).toEqual(['2'])
  })
})

it('gives nothing of what one person reads to the next', async () => {
  const [hidden = ''] = write(2)
  lab.driver.as(AMIR).act('chat:delete', { conversationId: chat, messageId: hidden, scope: 'me' })
  await client.read(chat)
  lab.driver.fault({ path: '/messages', delay: 5000 })
  // Clearing the cache gives the same chat another entry, and an answer asked for under the old
  // one is rejected. Applied, it would show AMIR the message he has hidden.
  const reading = client.reads.readAgain(chat).catch(() => 'dropped')
  await clock.settle()
  client.cache.clear()
  client.signIn(AMIR)
  await client.read(chat)
  await clock.advance(5000)
  expect(await reading).toBe('dropped')
  expect(texts()).toEqual(['2'])
})

it('says how far the list goes without a gap', async () => {
  write(60)
  await client.read(chat)
  const end = completeUpTo(client.cache.getQueryData(queryKeys.messages.list(chat)))
  expect(end).toBe(client.messages(chat).pop()?.serverSeq)
  // More was missed than one page holds: between the two lies a gap.
  write(70)
  // The list holds 11 to 60 and this page brings 81 to 130. Adding it would hide that 61 to 80 are
  // missing, so the pages stay as they are; the full read below fetches those too.
  await client.reads.readAgain(chat)
  expect(completeUpTo(client.cache.getQueryData(queryKeys.messages.list(chat)))).toBe(end)
  await client.read(chat)
  expect(completeUpTo(client.cache.getQueryData(queryKeys.messages.list(chat)))).toBe(end + 70)
})

it('lets no late page hide the gap behind a list that has begun anew', async () => {
  write(10)
  await client.read(chat)
  lab.driver.fault({ path: '/messages', delay: 5000 })
  const late = client.reads.readAgain(chat)
  await clock.settle()
  write(300)
  // The newest page starts at 261, so 250 messages are missing after 10. That is more than 100,
  // and the list begins anew. Joining the late answer, which ends at 10, would make it seem to
  // reach the beginning.
  await client.read(chat)
  await clock.advance(5000)
  await late
  expect(texts()).toEqual(numbers(261, 310))
})

it('keeps little of a closed chat, from which it goes on', async () => {
  write(120)
  await client.read(chat)
  await client.reads.loadOlder(chat)
  client.reads.trim(chat)
  expect(texts()).toEqual(numbers(91, 120))
  // One request brings 71 to 120, more than the 30 kept, so the next older page ends before 71.
  await client.read(chat)
  await client.reads.loadOlder(chat)
  expect(texts()).toEqual(numbers(21, 120))

  // A read goes back as far as the pages held at its start, so trimming meanwhile does not shorten
  // it.
  const reading = client.read(chat)
  client.reads.trim(chat)
  await reading
  expect(texts()).toEqual(numbers(21, 120))
})

it('removes a message when its time is over', async () => {
  write(1)
  lab.driver.as(AMIR).send(chat, '2', { expiresInMs: 10_000 })
  await client.read(chat)
  const stop = client.watchExpiry(chat)
  await clock.advance(10_000)
  // The timer fires 250 ms after the message's end, so at exactly 10 seconds it is still there.
  expect(texts()).toEqual(['1', '2'])
  await clock.advance(250)
  expect(texts()).toEqual(['1'])
  stop()
})
