import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM, SARA } from '../../../services/testing/people.ts'
import { type ChatClient, createChatClient } from '../messages/testing/chat-client.ts'
import { createNotificationsSocket } from '../sockets/notifications-socket.ts'
import { createConversationListLoader } from './conversation-list.ts'
import { keepListsCurrent } from './keep-lists-current.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let reads: number
let stops: (() => void)[]

const uidOf = (phone: string) => lab.driver.person(phone).uid
const list = () => client.cache.getQueryState<ConversationList>(queryKeys.conversations.list())
const titles = () => list()?.data?.conversations.map(({ title }) => title)

function makeGroup(): void {
  const participants = [AMIR, SARA].map(uidOf)
  const group = { title: 'School', participants, adminOnlyMessages: false, isPublic: false }
  lab.driver.as(MARYAM).act('chat:create-group', group)
}

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock })
  client = createChatClient(lab, clock)
  client.socket.connect(client.signIn(AMIR))
  const notifications = createNotificationsSocket(client.page, lab.config.apiBaseUrl)
  const loader = createConversationListLoader(client.rest)
  reads = 0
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
      ownUserId: () => uidOf(AMIR),
    }),
  ]
  notifications.connect(client.signIn(AMIR))
  await clock.advance(2000)
})

afterEach(() => {
  for (const stop of stops) stop()
  lab.close()
})

it('lists a group for whoever is added to it, until they are taken out', async () => {
  makeGroup()
  await clock.advance(1000)
  expect(titles()).toContain('School')
  expect(reads).toBe(2)

  const conversationId = lab.driver.group('School')
  lab.driver.as(MARYAM).act('chat:add-admin', { conversationId, userId: uidOf(SARA) })
  await clock.advance(1000)
  expect(reads).toBe(2)
  expect(list()?.isInvalidated).toBe(true)

  lab.driver.as(MARYAM).act('chat:remove-user', { conversationId, userId: uidOf(AMIR) })
  await clock.advance(1000)
  expect(titles()).not.toContain('School')
})

it('reads the lists again after a time without a connection', async () => {
  expect(reads).toBe(1)
  lab.driver.cutSockets(AMIR)
  lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, AMIR), 'Missed')
  await clock.advance(20_000)
  expect(reads).toBe(2)
})

it('reads the lists again when only the chat was away', async () => {
  client.signal('offline')
  makeGroup()
  client.signal('online')
  await clock.advance(20_000)
  expect(titles()).toContain('School')
  expect(reads).toBe(2)
})
