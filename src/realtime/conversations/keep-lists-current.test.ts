/*
 * Runs the upkeep of the conversation lists against the lab's chat service on a fake clock, and
 * counts how often the list is read. `start` signs AMIR in, observes the list query, attaches the
 * upkeep and connects; then MARYAM acts and the clock is advanced. The tests compare the cached
 * titles and previews with what should have come, and `reads` with what it may have cost. Since
 * `start` ends by setting `reads` to 1, a 2 means one further reading.
 */
import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import {
  type ConversationList,
  incrementConversationUnread,
} from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM, SARA } from '../../../services/testing/people.ts'
import { type ChatClient, createChatClient } from '../messages/testing/chat-client.ts'
import { createNotificationsSocket } from '../sockets/notifications-socket.ts'
import { createConversationListLoader } from './conversation-list.ts'
import { keepListsCurrent } from './keep-lists-current.ts'
import { createNoticedPreviews } from './noticed-previews.ts'

/**
 * Clock and lab are new for each test; the rest is set by `start`, which has to run before a test
 * uses it.
 */
let clock: FakeClock
let lab: Lab
let client: ChatClient
let reads: number
let stops: (() => void)[]

const uidOf = (phone: string) => lab.driver.person(phone).uid
/**
 * The whole query state is taken, not just its data, so that `isInvalidated` can be checked too.
 */
const list = () => client.cache.getQueryState<ConversationList>(queryKeys.conversations.list())
const titles = () => list()?.data?.conversations.map(({ title }) => title)

const previews = () => list()?.data?.conversations.map(({ metadata }) => metadata?.lastMessageText)

/**
 * MARYAM makes the group and AMIR is only a participant, so his client has to learn of it from the
 * service.
 */
function makeGroup(): void {
  const participants = [AMIR, SARA].map(uidOf)
  const group = { title: 'School', participants, adminOnlyMessages: false, isPublic: false }
  lab.driver.as(MARYAM).act('chat:create-group', group)
}

async function start(): Promise<void> {
  client = createChatClient(lab, clock)
  client.socket.connect(client.signIn(AMIR))
  const notifications = createNotificationsSocket(client.page, lab.config.apiBaseUrl)
  const loader = createConversationListLoader(client.rest)
  reads = 0
  // An invalidation refetches only queries that are being observed, so without this observer
  // `reads` would never rise. The long `staleTime` keeps a fresh list from being read again
  // without an invalidation.
  const shown = new QueryObserver(client.cache, {
    queryKey: queryKeys.conversations.list(),
    queryFn: () => {
      reads++
      return loader.fetchAll()
    },
    staleTime: 300_000,
  })
  stops = [
    shown.subscribe(() => undefined),
    keepListsCurrent({
      cache: client.cache,
      clock,
      onChatEvent: client.onChatV2Event,
      onConnected: (listener) => notifications.onEvent('connect', listener),
      onNotice: notifications.onMessage,
      ownUserId: () => uidOf(AMIR),
    }),
  ]
  // Comes after the upkeep has its listeners, so that the first connect is heard too.
  notifications.connect(client.signIn(AMIR))
  // Longer than the second for which changes are collected, so the reading caused by connecting
  // falls in here.
  await clock.advance(2000)
  // However many readings the start took, they count as one from here on.
  reads = 1
}

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  // Listeners and the pending timer go before the lab that they depend on is closed.
  for (const stop of stops) stop()
  lab.close()
})

it('lists a group for whoever is added to it, until they are taken out', async () => {
  await start()
  makeGroup()
  await clock.advance(1000)
  expect(titles()).toContain('School')
  expect(reads).toBe(2)

  const conversationId = lab.driver.group('School')
  // The change concerns SARA, and the group is already listed. The list is therefore only marked
  // stale: `reads` stays at 2 while `isInvalidated` becomes true.
  lab.driver.as(MARYAM).act('chat:add-admin', { conversationId, userId: uidOf(SARA) })
  await clock.advance(1000)
  expect(reads).toBe(2)
  expect(list()?.isInvalidated).toBe(true)

  // This time the change concerns AMIR himself, so the list is read again and loses the group.
  lab.driver.as(MARYAM).act('chat:remove-user', { conversationId, userId: uidOf(AMIR) })
  await clock.advance(1000)
  expect(titles()).not.toContain('School')
})

it('reads the lists again after a time without a connection', async () => {
  await start()
  lab.driver.cutSockets(AMIR)
  // Sent while AMIR has no connection, so no notice tells of it; the reading after the reconnect
  // has to.
  lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, AMIR), 'Missed')
  await clock.advance(20_000)
  expect(reads).toBe(2)
})

it('reads the lists again when only the chat was away', async () => {
  await start()
  client.signal('offline')
  // The group begins while the chat is away, so the reading after its return has to bring it, and
  // one is enough.
  makeGroup()
  client.signal('online')
  await clock.advance(20_000)
  expect(titles()).toContain('School')
  expect(reads).toBe(2)
})

it.each([0, 9000])(
  'brings what came before the first connection, when the list takes %i ms',
  async (delay) => {
    // The list is asked for well before the connection stands. When it takes 9000 ms, the reading
    // that the connect asks for finds the first one still without data, and is put off a second at
    // a time until that has come.
    lab.driver.fault({ event: 'connect', delay: 3000, times: 2 })
    lab.driver.fault({ path: '/conversations', delay })
    await start()
    lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, AMIR), 'Missed')
    await clock.advance(15_000)
    expect(previews()).toContain('Missed')
  },
)

it('reads a list again for as long as it shows what a notice told, and is looked at', async () => {
  await start()
  let isVisible = true
  const noticed = createNoticedPreviews({ cache: client.cache, clock, isVisible: () => isVisible })
  const chat = lab.driver.direct(MARYAM, AMIR)
  const id = lab.driver.as(MARYAM).send(chat, 'Regretted')
  noticed.show(chat, 'Regretted')
  // The check after 30 seconds finds the preview still shown and reads the list. The later ones
  // fall into the hidden stretch and only mark it stale, so `reads` stays at 2.
  await clock.advance(45_000)
  isVisible = false
  await clock.advance(300_000)
  expect([previews()?.includes('Regretted'), reads]).toEqual([true, 2])

  isVisible = true
  lab.driver.as(MARYAM).remove(id)
  // Long enough for one more check, whose reading brings the list without the message. The check
  // after that finds the preview gone and forgets it, so `reads` ends at 3.
  await clock.advance(30_000)
  expect(previews()).not.toContain('Regretted')
  await clock.advance(300_000)
  expect(reads).toBe(3)
})

it('reads a list again whose answer a notice has overtaken', async () => {
  await start()
  lab.driver.fault({ path: '/conversations', delay: 3000 })
  void client.cache.invalidateQueries()
  // The list is now on its way for 3000 ms, and the message comes in between. Its notice asks for
  // another reading once that answer is there: one for the invalidation and one for the notice
  // make 3.
  await clock.advance(1000)
  lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, AMIR), 'Meanwhile')
  await clock.advance(5000)
  expect([previews()?.includes('Meanwhile'), reads]).toEqual([true, 3])
})

it('reads a list once for a burst of notices from a conversation that it lacks', async () => {
  await start()
  // The id is in no list, so each of the 200 calls has reason to read; together they may cause
  // only one reading.
  for (let count = 0; count < 200; count++) incrementConversationUnread(client.cache, 'new')
  await clock.settle()
  expect(reads).toBe(2)
})
