import { expect, it, vi } from 'vitest'
import type { ChatMessage } from '#core/records/message.ts'
import type { MessagePage } from '#realtime/messages/message-pages.ts'
import { reachMessage } from './reach-message.ts'

/** A history of one message a page; page 0 is loaded. All say the same, and a search finds two at once. */
function history(length: number) {
  const pages: MessagePage[] = []
  const addPage = async () => {
    const id = `m${pages.length}`
    const hasMore = pages.length + 1 < length
    const nextSeq = length - pages.length
    pages.push({ orderedIds: [id], byId: { [id]: { _id: id } as ChatMessage }, hasMore, nextSeq })
  }
  void addPage()
  const search = vi.fn(async (_text: string, beforeSeq: number | null) => {
    const newest = (beforeSeq ?? length + 1) - 1
    const places = [newest, newest - 1].filter((serverSeq) => serverSeq > 0)
    const matches = places.map((serverSeq) => ({
      messageId: `m${length - serverSeq}`,
      serverSeq,
      senderId: '',
      type: 'text',
      body: null,
      fileName: null,
      createdAt: '',
    }))
    return { matches, nextBeforeSeq: newest > 2 ? newest - 1 : null }
  })
  return { pages: () => pages, loadOlder: vi.fn(addPage), search, isWanted: () => true }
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

it.each([
  [{ messageId: 'm0', text: 'hi' }, true, 0, 0],
  [{ messageId: 'm20', text: 'hi' }, true, 20, 11],
  [{ messageId: 'm20', text: '' }, false, 15, 0],
  [{ messageId: 'deleted', text: 'hi' }, false, 15, 15],
  [{ messageId: 'm20', text: 'hi', serverSeq: 20 }, true, 20, 0],
])('searches for the place of %o: %s after loading %i and searching %i times', async (...row) => {
  const [sought, isReached, loaded, searched] = row
  const list = history(40)
  expect(await reachMessage(sought, list)).toBe(isReached)
  expect(list.loadOlder).toHaveBeenCalledTimes(loaded)
  expect(list.search).toHaveBeenCalledTimes(searched)
})

it('searches for no half of an emoji, as which a message may end where it was cut', async () => {
  const list = history(40)
  await reachMessage({ messageId: 'm1', text: 'hi 🌱'.slice(0, 4) }, list)
  expect(list.search).toHaveBeenCalledWith('hi ', null)
})

it('reads no further once the message is no longer wanted', async () => {
  const list = history(40)
  const isWanted = () => list.pages().length < 4
  expect(await reachMessage({ messageId: 'm30', serverSeq: 10 }, { ...list, isWanted })).toBe(false)
  expect(list.loadOlder).toHaveBeenCalledTimes(3)
})
