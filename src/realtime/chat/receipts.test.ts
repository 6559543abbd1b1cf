import { expect, it } from 'vitest'
import { createReceiptsStore } from './receipts.ts'

it('follows the member who is furthest ahead, and never goes back', () => {
  const store = createReceiptsStore()
  const ticks = () => {
    const { peerSeenUpToSeq, peerDeliveredUpToSeq } = store.getState()
    return [peerSeenUpToSeq.get('c'), peerDeliveredUpToSeq.get('c')]
  }
  const { hydrateReceipts, setPeerSeen, setPeerDelivered } = store.getState()
  const receipts = [
    { userId: 'me', lastSeenSeq: 99, lastDeliveredSeq: 99 },
    { userId: 'a', lastSeenSeq: 10, lastDeliveredSeq: 35 },
    { userId: 'b', lastSeenSeq: 30, lastDeliveredSeq: 12 },
  ]
  hydrateReceipts('c', receipts, 'me')
  expect(ticks()).toEqual([30, 35])

  let drawn = 0
  store.subscribe(() => drawn++)
  setPeerSeen('c', 29)
  setPeerDelivered('c', 35)
  setPeerDelivered('c', Number.NaN)
  expect(drawn).toBe(0)

  setPeerSeen('c', 50)
  expect(ticks()).toEqual([50, 50])
})
