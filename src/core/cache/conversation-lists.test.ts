import { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, test } from 'vitest'
import type { Conversation } from '../records/conversation.ts'
import {
  applyRoomSettingsToLists,
  type ConversationList,
  incrementConversationUnread,
  mergeConversationLists,
  setConversationPreview,
  setConversationTitleAvatar,
} from './conversation-lists.ts'
import { queryKeys } from './query-keys.ts'

const conversation = (conversationId: string, rest: Partial<Conversation> = {}): Conversation => ({
  conversationId,
  type: 'direct',
  title: conversationId,
  avatarUrl: null,
  participants: [],
  metadata: null,
  batchIds: [],
  totalBatches: 0,
  ...rest,
})

const listOf = (...conversations: Conversation[]): ConversationList => ({
  conversations,
  hasMore: false,
})

const MAIN = queryKeys.conversations.list()
let cache: QueryClient
const shown = () => cache.getQueryData<ConversationList>(MAIN)?.conversations ?? []

beforeEach(() => {
  cache = new QueryClient()
  // As the list itself is read.
  cache.setQueryDefaults(MAIN, {
    structuralSharing: (before, now) =>
      mergeConversationLists(before as ConversationList | undefined, now as ConversationList),
  })
})

test('a live event changes its conversation alone, and leaves the list as stale as it was', async () => {
  const others = conversation('b')
  cache.setQueryData(
    MAIN,
    listOf(conversation('a', { latestStartedAt: '2026-03-01T10:05:00Z', metadata: {} }), others),
  )
  await cache.invalidateQueries({ queryKey: MAIN })

  // The newest message has expired: the one before it is older than what the list shows.
  const earlier = { text: 'Hello', createdAt: '2026-03-01T09:00:00Z' }
  expect(setConversationPreview(cache, 'a', earlier)).toBe(true)

  expect(shown()[0]).toMatchObject({
    latestStartedAt: earlier.createdAt,
    metadata: { lastMessageText: 'Hello', previewText: 'Hello' },
  })
  expect(shown()[1]).toBe(others)
  expect(cache.getQueryState(MAIN)?.isInvalidated).toBe(true)
})

test('a message in an unknown conversation has the lists read again', () => {
  cache.setQueryData(MAIN, listOf(conversation('a')))
  expect(incrementConversationUnread(cache, 'a')).toBe(true)
  expect(shown()[0]?.unreadCount).toBe(1)
  expect(cache.getQueryState(MAIN)?.isInvalidated).toBe(false)

  expect(incrementConversationUnread(cache, 'new')).toBe(false)
  expect(cache.getQueryState(MAIN)?.isInvalidated).toBe(true)
})

test('what a change leaves out stays', () => {
  cache.setQueryData(
    MAIN,
    listOf(conversation('a', { avatarUrl: 'att:1', metadata: { summary: 'Old', links: ['x'] } })),
  )
  setConversationTitleAvatar(cache, 'a', { avatarUrl: null })
  applyRoomSettingsToLists(cache, 'a', { meta: { links: [] }, allowComments: false })
  expect(shown()[0]).toMatchObject({
    title: 'a',
    avatarUrl: null,
    metadata: { summary: 'Old', links: [], allowComments: false },
  })
})

test.each([
  ['2026-03-01T10:05:00Z', '2026-03-01T10:00:00Z', '2026-03-01T10:05:00Z'],
  ['2026-03-01T10:00:00Z', '2026-03-01T13:00:00+03:30', '2026-03-01T10:00:00Z'],
  ['2026-03-01T10:00:00Z', undefined, '2026-03-01T10:00:00Z'],
  ['never', '2026-03-01T10:00:00Z', '2026-03-01T10:00:00Z'],
  ['2026-03-01T10:00:00Z', 'never', 'never'],
])('with a time of %s cached, an answer of %s gives %s', (before, now, kept) => {
  const merged = mergeConversationLists(
    listOf(conversation('a', { latestStartedAt: before })),
    listOf(conversation('a', { latestStartedAt: now })),
  )
  expect(merged.conversations[0]?.latestStartedAt).toBe(kept)
})

test('the service decides what the list holds; what only the client knows stays', () => {
  const merged = mergeConversationLists(
    listOf(
      conversation('gone'),
      conversation('a', { unreadCount: 3, metadata: { summary: 'S', lastMessageText: 'old' } }),
      conversation('b', { unreadCount: 2 }),
    ),
    listOf(
      conversation('new'),
      conversation('b', { unreadCount: 0 }),
      conversation('a', { title: 'A', metadata: { lastMessageText: 'new' } }),
    ),
  )
  expect(merged.conversations).toMatchObject([
    { conversationId: 'new' },
    { conversationId: 'b', unreadCount: 0 },
    { title: 'A', unreadCount: 3, metadata: { summary: 'S', lastMessageText: 'new' } },
  ])
})
