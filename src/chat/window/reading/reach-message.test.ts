import { expect, it, vi } from 'vitest'
import type { ChatMessage } from '#core/records/message.ts'
import type { MessagePage } from '#realtime/messages/message-pages.ts'
import { reachMessage } from './reach-message.ts'

/** A history of one message a page; page 0 is loaded. */
function history(length: number) {
  const pages: MessagePage[] = []
  const addPage = async () => {
    const id = `m${pages.length}`
    const hasMore = pages.length + 1 < length
    const nextSeq = length - pages.length
    pages.push({ orderedIds: [id], byId: { [id]: { _id: id } as ChatMessage }, hasMore, nextSeq })
  }
  void addPage()
  return { pages: () => pages, loadOlder: vi.fn(addPage), isWanted: () => true }
}

it.each([
  [{ messageId: 'm0' }, 40, true, 0],
  [{ messageId: 'm3' }, 40, true, 3],
  [{ messageId: 'm15' }, 40, true, 15],
  [{ messageId: 'm16' }, 40, false, 15],
  [{ messageId: 'nowhere' }, 3, false, 2],
  [{ messageId: 'm30', serverSeq: 10 }, 40, true, 30],
  [{ messageId: 'deleted', serverSeq: 35 }, 40, false, 5],
])('looks for %o in %i pages: %s after loading %i', async (sought, length, isReached, loaded) => {
  const list = history(length)
  expect(await reachMessage(sought, list)).toBe(isReached)
  expect(list.loadOlder).toHaveBeenCalledTimes(loaded)
})

it('reads no further once the message is no longer wanted', async () => {
  const list = history(40)
  const isWanted = () => list.pages().length < 4
  expect(await reachMessage({ messageId: 'm30', serverSeq: 10 }, { ...list, isWanted })).toBe(false)
  expect(list.loadOlder).toHaveBeenCalledTimes(3)
})
