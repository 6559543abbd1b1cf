import type { InfiniteData } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createConversationListLoader } from '../conversations/conversation-list.ts'
import { createLiveClient, type LiveClient } from '../testing/live-client.ts'

const LINK = 'https://example.org/'

let clock: FakeClock
let lab: Lab
let client: LiveClient
let chat: string
let amir: ReturnType<Lab['driver']['as']>

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock, seed: 1 })
  client = createLiveClient(lab, clock)
  chat = lab.driver.direct(MARYAM, AMIR)
  amir = lab.driver.as(AMIR)
  await client.connect(MARYAM)
})

afterEach(() => lab.close())

/** Reads both once, and never again: what changes in them comes from the chat. */
async function readListAndMedia(): Promise<void> {
  const list = await createConversationListLoader(client.rest).fetchAll()
  client.cache.setQueryData(queryKeys.conversations.list(), list)
  const media = await client.rest.getMedia(chat, { limit: 50 })
  client.cache.setQueryData(queryKeys.files.chatV2Media(chat), { pages: [media], pageParams: [] })
}

const preview = () =>
  client.cache
    .getQueryData<ConversationList>(queryKeys.conversations.list())
    ?.conversations.find(({ conversationId }) => conversationId === chat)?.metadata?.lastMessageText

const isShared = (id: string) =>
  client.cache
    .getQueryData<InfiniteData<{ items: { messageId: string }[] }>>(
      queryKeys.files.chatV2Media(chat),
    )
    ?.pages.some(({ items }) => items.some(({ messageId }) => messageId === id))

const hide = (messageId: string) =>
  client.actions.deleteMessage({ conversationId: chat, messageId, scope: 'me' })

it.each([
  ['deleted by its writer', (id: string) => amir.remove(id)],
  ['taken away by its reader', hide],
  ['over', () => clock.advance(10_250)],
])('a message that is %s leaves the list and the shared media', async (_how, end) => {
  amir.send(chat, 'before')
  const id = amir.send(chat, LINK, { expiresInMs: 10_000 })
  await readListAndMedia()
  client.open(chat)
  await clock.settle()
  expect([preview(), isShared(id)]).toEqual([LINK, true])
  await end(id)
  await clock.settle()
  expect([preview(), isShared(id)]).toEqual(['before', false])
})

it('a deletion reaches the shared media though its message is not loaded', async () => {
  const id = amir.send(chat, LINK)
  for (let count = 0; count < 60; count++) amir.send(chat, 'later')
  await readListAndMedia()
  client.open(chat)
  await clock.settle()
  amir.remove(id)
  await clock.settle()
  expect(isShared(id)).toBe(false)
})

it('the list follows arrivals and edits of the last message, and of no other', async () => {
  await readListAndMedia()
  client.open(chat)
  await clock.settle()
  const [first, second] = [amir.send(chat, 'one'), amir.send(chat, 'two')]
  await clock.settle()
  expect(preview()).toBe('two')
  amir.edit(second, 'three')
  amir.edit(first, 'four')
  await clock.settle()
  expect(preview()).toBe('three')
})

it('the list learns on opening what became of a message while the chat was closed', async () => {
  amir.send(chat, 'before')
  await client.read(chat)
  const id = amir.send(chat, 'regretted')
  await readListAndMedia()
  amir.remove(id)
  client.open(chat)
  await clock.settle()
  expect(preview()).toBe('before')
})

it('the list is read again when a message that it shows is over after its chat was closed', async () => {
  await readListAndMedia()
  const close = client.open(chat)
  await clock.settle()
  amir.send(chat, 'secret', { expiresInMs: 10_000 })
  await clock.settle()
  close()
  const isDue = () => client.cache.getQueryState(queryKeys.conversations.list())?.isInvalidated
  await clock.advance(9000)
  expect([preview(), isDue()]).toEqual(['secret', false])
  await clock.advance(3000)
  expect(isDue()).toBe(true)
})
