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
    pages.push({ orderedIds: [id], byId: { [id]: { _id: id } as ChatMessage }, hasMore })
  }
  void addPage()
  return { pages: () => pages, loadOlder: vi.fn(addPage) }
}

it.each([
  ['m0', 40, true, 0],
  ['m3', 40, true, 3],
  ['m15', 40, true, 15],
  ['m16', 40, false, 15],
  ['nowhere', 3, false, 2],
])('looks for %s in %i pages: %s after loading %i', async (id, length, isReached, loaded) => {
  const list = history(length)
  expect(await reachMessage(id, list)).toBe(isReached)
  expect(list.loadOlder).toHaveBeenCalledTimes(loaded)
})
