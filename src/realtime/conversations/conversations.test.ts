/*
 * Checks the conversations client, the page fetcher and the list loader without a network. The
 * first tests run the real client over a fake `get`, which gives one fixed answer and notes each
 * address with its params. The later ones feed the loader from a function of the cursor and note
 * the cursors asked for. Requests are compared as well as results.
 */
import { describe, expect, it } from 'vitest'
import type { HttpClient, HttpOptions } from '#core/http/http-client.ts'
import { createConversationListLoader } from './conversation-list.ts'
import type { WireConversation } from './conversation-records.ts'
import { createConversationsClient } from './conversations-client.ts'
import { createMessagePageFetcher } from './message-page-fetcher.ts'

/** Answers every reading with the same, and notes what was asked. */
function clientThatGets(data: unknown) {
  const asked: { url: string; params: HttpOptions['params'] }[] = []
  const get = async (url: string, options?: HttpOptions) => {
    // Null and undefined are taken out before noting, so expectations name just what has a value.
    // A 0 stays, since it is not null.
    const given = Object.entries(options?.params ?? {}).filter(([, value]) => value != null)
    asked.push({ url, params: Object.fromEntries(given) })
    return { status: 200, data }
  }
  // The fake has only `get`, so a method that puts or posts would throw here.
  return { ...createConversationsClient({ get } as unknown as HttpClient, 'https://api'), asked }
}

it('asks for just what is given, and writes ids as they travel', async () => {
  const { conversationSettingsApi, conversationsRestApi, asked } = clientThatGets({
    messages: [],
    nextCursor: null,
  })
  // The same 0 goes in twice: the search drops it, the reading of messages keeps it.
  await conversationSettingsApi.search('c:a:b', 'rain', 0)
  await conversationsRestApi.getMessages('c:a:b', { beforeSeq: 0 })
  // Without a sequence only the page size is left among the params, which gives the limit of 50
  // below.
  const page = await createMessagePageFetcher(conversationsRestApi).fetchPage('g')
  expect(page).toEqual({ messages: [], nextSeq: null })
  const conversations = 'https://api/chat-v2/conversations'
  expect(asked).toEqual([
    { url: `${conversations}/c%3Aa%3Ab/search`, params: { q: 'rain' } },
    { url: `${conversations}/c%3Aa%3Ab/messages`, params: { beforeSeq: 0 } },
    { url: `${conversations}/g/messages`, params: { limit: 50 } },
  ])
})

/**
 * The least that a group needs, titled by its id; `rest` is spread last and so can replace any of
 * it.
 */
const entry = (conversationId: string, rest: Partial<WireConversation> = {}) => ({
  ...{ conversationId, type: 'group' as const, title: conversationId, avatarUrl: null },
  ...rest,
})

it('lists conversations without those that have a screen of their own', async () => {
  const careGroup = { windowId: 'w', startsAt: '1', endsAt: '2' }
  // Of the three, only the practitioner_assistant conversation is to be left out; a care group
  // stays in the list.
  const { conversationsRestApi, asked } = clientThatGets({
    conversations: [
      entry('walks', { left: { leftAt: '2026-03-01' }, participants: [{ userId: 'u', name: '' }] }),
      entry('clients', { kind: 'practitioner_assistant' }),
      entry('care', { kind: 'care_group', careGroup }),
    ],
    nextCursor: 'more',
  })
  const list = await createConversationListLoader(conversationsRestApi).fetchAll()
  expect(asked[0]?.params).toEqual({ limit: 100 })
  expect(list).toMatchObject({
    nextCursor: 'more',
    hasMore: true,
    conversations: [
      {
        conversationId: 'walks',
        left: { leftAt: '2026-03-01' },
        participants: [{ userId: 'u', name: '', avatarUrl: null }],
        unreadCount: 0,
        metadata: { lastMessageText: '' },
      },
      { conversationId: 'care', kind: 'care_group', careGroup, closedAt: null },
    ],
  })
  // `toMatchObject` passes over surplus fields, so that this one is absent needs a check of its
  // own.
  expect(list.conversations[0]).not.toHaveProperty('closedAt')
})

describe('a conversation that is not on the first page', () => {
  /** What each page answers, by its cursor; the first page has none. */
  function find(answer: (cursor: string) => [ids: string[], nextCursor?: string]) {
    const asked: string[] = []
    // The loader gets just the one method that it calls here; a missing cursor is noted as ''.
    const { findFrom } = createConversationListLoader({
      async listConversations({ cursor = '' } = {}) {
        asked.push(cursor)
        const [ids, nextCursor] = answer(cursor)
        return { conversations: ids.map((id) => entry(id)), nextCursor }
      },
    })
    // A miss becomes null, while a rejection still comes through, so the tests can tell "nowhere"
    // from "gave up".
    const found = findFrom('2', 'walks').then((it) => it?.conversationId ?? null)
    return { asked, found }
  }

  // The pages run '', 2, 3. The search starts at 2, goes on to 3 and then reads the first page,
  // where the conversation may have moved meanwhile. It does not follow that page's cursor to 2
  // again, so a miss costs three requests.
  it.each([
    ['is found on a later one', { 2: ['a'], 3: ['walks'], '': [] }, 'walks', ['2', '3']],
    ['has come there meanwhile', { 2: ['a'], 3: [], '': ['walks'] }, 'walks', ['2', '3', '']],
    ['is nowhere', { 2: ['a'], 3: ['b'], '': ['c'] }, null, ['2', '3', '']],
  ])('%s', async (_, pages, id, cursors) => {
    const { asked, found } = find((cursor) => [
      pages[cursor as keyof typeof pages],
      { '': '2', 2: '3' }[cursor],
    ])
    expect(await found).toBe(id)
    expect(asked).toEqual(cursors)
  })

  // The cursors run 2, 3, 2 in one case and 2, 2+, 2++ in the other. Neither reaches an end, so
  // null would claim more than is known.
  it.each([
    ['repeat themselves', (cursor: string) => (cursor === '2' ? '3' : '2')],
    ['never end', (cursor: string) => `${cursor}+`],
  ])('is not called missing when the pages %s', async (_, next) => {
    const { asked, found } = find((cursor) => [[], next(cursor)])
    await expect(found).rejects.toThrow()
    expect(asked.length).toBeLessThanOrEqual(50)
  })
})
