import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import {
  normaliseConversation,
  type WireConversation,
} from '#realtime/conversations/conversation-records.ts'
import { conversationsRestApi } from '#realtime/conversations/conversations-client.ts'
import { toast } from '#ui/toast.ts'
import { endsWithList } from './unsent-ends.ts'
import { changeComment, changeUnsent, unsentIn } from './unsent-messages.ts'

const GROUP: WireConversation = {
  conversationId: 'group',
  type: 'group',
  kind: 'care_group',
  title: 'Nika',
  avatarUrl: null,
}
const AT = '2026-03-21T12:00:00Z'

/** What the service answers to whoever looks for a conversation on all pages. */
const search = vi.spyOn(conversationsRestApi, 'listConversations')
const told = vi.spyOn(toast, 'warning').mockImplementation(() => {})

/** The list is read again, and whoever follows it has heard. */
async function readList(...conversations: WireConversation[]): Promise<void> {
  const list = { conversations: conversations.map(normaliseConversation), hasMore: false }
  queryClient.setQueryData(queryKeys.conversations.list(), list)
  await new Promise((resolve) => setTimeout(resolve, 20))
}

beforeEach(async () => {
  useAuthStore.setState({ isAuthenticated: true })
  search.mockResolvedValue({ conversations: [] })
  await readList(GROUP)
  endsWithList('group')
  changeUnsent('group', { text: 'Half a thought' })
  changeComment('group', 'cakes', 'And half a comment')
})

afterEach(() => {
  signOutRegistry.runNow('stores')
  signOutRegistry.runNow('words')
  told.mockClear()
})

test.each<[string, WireConversation[]]>([
  ['the time of care is over', [{ ...GROUP, closedAt: AT }]],
  ['its writer has left on another device', [{ ...GROUP, left: { leftAt: AT } }]],
  ['somebody has ended the group', []],
])('words that nobody can send any more hold no page, and can be copied: %s', async (_, list) => {
  expect(isPageHeld()).toBe(true)
  await readList(...list)
  expect(isPageHeld()).toBe(false)
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.anything(),
    expect.objectContaining({ description: 'Half a thought\n\nAnd half a comment' }),
  )
})

test('words that have outlasted their group while nobody was signed in end once their writer is back', async () => {
  useAuthStore.getState().clearAuth(true)
  signOutRegistry.runNow('stores')
  await readList()
  expect([unsentIn('group').text, told.mock.calls.length]).toEqual(['Half a thought', 0])
  useAuthStore.setState({ isAuthenticated: true })
  await readList()
  expect([isPageHeld(), told.mock.calls.length]).toEqual([false, 1])
})

test.each<[string, () => void, WireConversation[]]>([
  ['the group has changed', () => {}, [{ ...GROUP, title: 'Nika and Amir' }]],
  ['nobody could look for it', () => search.mockRejectedValue(new Error('offline')), []],
  ['it stands on a later page', () => search.mockResolvedValue({ conversations: [GROUP] }), []],
])('words that can still be sent stay: %s', async (_, answer, list) => {
  answer()
  await readList(...list)
  expect(unsentIn('group').text).toBe('Half a thought')
  expect(told).not.toHaveBeenCalled()
})

test('a room of which the list knows nothing does not end with it', async () => {
  changeUnsent('room', { text: 'Hello' })
  await readList(GROUP)
  expect(unsentIn('room').text).toBe('Hello')
})
