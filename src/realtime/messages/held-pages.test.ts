/*
 * Takes one page holder through a whole sequence of page lists, so each expectation depends on
 * what the holder showed before it. The lists come from the real page functions, because the
 * holder compares pages and messages by identity.
 */
import { expect, it } from 'vitest'
import { createPageHolder } from './held-pages.ts'
import { applyServerMessages, changeMessage, type MessagePage } from './message-pages.ts'
import { toMessagePage } from './message-readings.ts'
import { normaliseMessage } from './message-records.ts'

const message = (id: string, minute: number) =>
  normaliseMessage({
    ...{ messageId: id, conversationId: 'c', senderId: 'u', type: 'text', body: id },
    createdAt: new Date(Date.UTC(2026, 2, 1, 10, minute)).toISOString(),
  })
const page = (...messages: ReturnType<typeof message>[]) => toMessagePage({ messages })

it('keeps only what arrives at the end from somebody who moves through older messages', () => {
  let isPassing = true
  const holder = createPageHolder(() => isPassing)
  // The newest page comes first, and the holder lets only that one differ when it holds something
  // back.
  const first = [page(message('b', 2)), page(message('a', 1))]
  expect(holder.show(first)).toBe(first)

  const arrival = applyServerMessages(first, [message('c', 3)])
  expect(holder.show(arrival)).toBe(first)
  expect(holder.isHolding()).toBe(true)
  isPassing = false
  expect(holder.show(arrival)).toBe(arrival)
  expect(holder.isHolding()).toBe(false)

  isPassing = true
  const shown = (pages: MessagePage[]) => holder.show(pages) === pages
  // None of these merely adds at the end: the edit replaces the older page, the deletion replaces
  // a message already shown, and the last list has a page more.
  const edited = changeMessage(arrival, 'a', (old) => ({ ...old, text: 'edited' }))
  const deleted = changeMessage(edited, 'c', (old) => ({ ...old, deletedAt: old.createdAt }))
  expect([edited, deleted, [...deleted, page(message('0', 0))]].map(shown)).toEqual([
    true,
    true,
    true,
  ])
})
