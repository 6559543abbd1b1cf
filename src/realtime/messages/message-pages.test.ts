/*
 * Checks how pages of messages are merged and changed, on pages built in memory with neither cache
 * nor service. They come from `toMessagePage`, as those of a reading do, and are listed newest
 * first. Results are compared by content, and by identity where an unchanged page or array has to
 * stay the same object.
 */
import { describe, expect, it } from 'vitest'
import type { ChatMessage } from '#core/records/message.ts'
import {
  applyServerMessages,
  changeMessage,
  completeUpTo,
  createPageMerge,
  findMessage,
  mergeMessagePages,
  removeMessages,
} from './message-pages.ts'
import { toMessagePage } from './message-readings.ts'
import { normaliseMessage } from './message-records.ts'
import { dedupeMessages } from './ordered-messages.ts'

/** The text tells copies of one message apart. */
const message = (id: string, minute: number, rest: Partial<ChatMessage> = {}): ChatMessage => ({
  ...normaliseMessage({
    ...{ messageId: id, conversationId: 'c', senderId: 'u', type: 'text', body: 'first' },
    createdAt: new Date(Date.UTC(2026, 2, 1, 10, minute)).toISOString(),
  }),
  ...rest,
})
const page = (...messages: ChatMessage[]) => toMessagePage({ messages })
const ids = (messages: readonly ChatMessage[]) => messages.map(({ _id }) => _id)
const LATER = '2026-03-02T00:00:00Z'
const second = { text: 'second' }

describe('two copies of a message', () => {
  it.each([
    [{}, second, 'second'],
    [{ editedAt: LATER }, second, 'first'],
    [{}, { ...second, editedAt: LATER }, 'second'],
    [{ editedAt: LATER }, { ...second, editedAt: LATER }, 'second'],
  ])('within a page, %o and then %o, leave the %s', (one, other, kept) => {
    const copies = [message('a', 1, one), message('a', 1, other)]
    expect(dedupeMessages(copies).map(({ text }) => text)).toEqual([kept])
  })

  // The first copy lies in the newer page, but the merge goes from the oldest page on. At equal
  // times the older page's copy therefore stays, as `supersedes` accepts a difference of 0.
  it.each([
    [{ editedAt: LATER }, second, 'first'],
    [{ editedAt: LATER }, { ...second, deletedAt: LATER }, 'second'],
    [{}, second, 'second'],
  ])('in two pages, %o and then %o, leave the %s', (one, other, kept) => {
    const pages = [page(message('a', 1, one)), page(message('a', 1, other))]
    expect(mergeMessagePages(pages).map(({ text }) => text)).toEqual([kept])
  })
})

it('orders messages by time, and those of one moment as the service counted them', () => {
  const pages = [
    page(message('d', 5), message('c', 3, { serverSeq: 12 })),
    page(message('b', 3, { serverSeq: 11 }), message('a', 1)),
  ]
  expect(ids(mergeMessagePages(pages))).toEqual(['a', 'b', 'c', 'd'])
})

it('merges the same after every change, whichever page it is in', () => {
  const merge = createPageMerge()
  const [newest, older, oldest] = [page(message('c', 3)), page(message('b', 2)), page()]
  // One merge runs through all steps, so what it remembers of one is there in the next. Sharing
  // `older` lets the history be kept; the page with "a", built anew in the fourth step, forces it
  // to be rebuilt. Where the newest page reaches back to "b" or "a", the stretches overlap and all
  // pages are merged.
  const changes = [
    [newest],
    [newest, older],
    [newest, older, page(message('a', 1))],
    [newest, older, page(message('a', 1)), page(message('a', 1), message('b', 2, second))],
    [newest, older],
    [page(message('c', 3), message('d', 4)), older],
    [page(message('b', 2, { ...second, editedAt: LATER }), message('c', 3)), older],
    [page(message('a', 1), message('c', 3)), older],
    [newest, page(message('b', 2, second)), oldest],
    [page(), older],
    [],
  ]
  for (const pages of changes) expect(merge(pages)).toEqual(mergeMessagePages(pages))
})

it('replaces a message where it is, and touches no other page', () => {
  const pages = [page(message('b', 2)), page(message('a', 1))]
  // "c" is earlier than both held messages and still joins the newest page, which takes whatever
  // no page holds.
  const next = applyServerMessages(pages, [message('a', 1, second), message('c', 0)])
  expect(next.map(({ orderedIds }) => orderedIds)).toEqual([['b', 'c'], ['a']])
  expect(applyServerMessages(pages, [message('a', 1, second)])[0]).toBe(pages[0])
  expect(changeMessage(pages, 'unknown', () => message('x', 1))).toBe(pages)
})

it('loses nothing of a page that has become full', () => {
  const many = (from: number) =>
    Array.from({ length: 80 }, (_, index) =>
      message(`m${from + index}`, from + index, { serverSeq: from + index }),
    )
  let pages = [toMessagePage({ messages: many(1), nextSeq: 1 })]
  // The first page grows to 100 and is closed; 101 to 200 and 201 to 240 go into two more. The
  // mark stays at 80 because adding carries it to the new page without raising it.
  for (const each of [...many(81), ...many(161)]) pages = applyServerMessages(pages, [each])
  expect(pages.length).toBeGreaterThan(1)
  expect(mergeMessagePages(pages)).toHaveLength(240)
  expect(completeUpTo(pages)).toBe(80)
  expect(pages[pages.length - 1]).toMatchObject({ hasMore: true, nextSeq: 1 })
})

// Plain objects inherit both names, so an unguarded lookup would find something in a page that
// holds just "a".
it.each(['constructor', '__proto__'])('holds a message whose sender gave it the id "%s"', (id) => {
  const before = [page(message('a', 1))]
  expect(findMessage(before, id)).toBeUndefined()
  expect(changeMessage(before, id, (found) => ({ ...found, ...second }))).toBe(before)
  const pages = applyServerMessages(before, [message(id, 2)])
  expect(ids(mergeMessagePages(pages))).toEqual(['a', id])
  expect(findMessage(removeMessages(pages, new Set(['a'])), id)?._id).toBe(id)
})
