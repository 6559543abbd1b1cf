import { describe, expect, it } from 'vitest'
import { readStatusFor, receiptBreakdown } from './receipts.ts'

const own = {
  isOwn: true,
  seenTicksAllowed: true,
  serverSeq: 12,
  peerSeenUpToSeq: 0,
  peerDeliveredUpToSeq: 0,
  mySeenOff: false,
}

it.each([
  [{ peerSeenUpToSeq: 12 }, 'seen'],
  [{ peerSeenUpToSeq: 12, mySeenOff: true }, 'delivered'],
  [{ peerSeenUpToSeq: 11, peerDeliveredUpToSeq: 12 }, 'delivered'],
  [{ peerSeenUpToSeq: 11, peerDeliveredUpToSeq: 11 }, 'sent'],
  [{ peerSeenUpToSeq: 12, isOwn: false }, 'sent'],
  [{ peerSeenUpToSeq: 12, seenTicksAllowed: false }, 'sent'],
  [{ peerSeenUpToSeq: 12, serverSeq: undefined }, 'sent'],
])('shows %o as %s', (situation, status) => {
  expect(readStatusFor({ ...own, ...situation })).toBe(status)
})

describe('who has seen a message', () => {
  const receipts = [
    { userId: 'me', lastSeenSeq: 12, lastDeliveredSeq: 12 },
    { userId: 'sara', lastSeenSeq: 12, lastDeliveredSeq: 3 },
    { userId: 'amir', lastSeenSeq: 4, lastDeliveredSeq: 12 },
    { userId: 'left', lastSeenSeq: 20, lastDeliveredSeq: 20 },
    { userId: 'away', lastSeenSeq: 4, lastDeliveredSeq: 11 },
  ]
  const people = [{ userId: 'sara', name: 'Sara' }]

  it('is told by name, and nobody stands in both lists', () => {
    const summary = { identitiesWithheld: false, receipts }
    expect(receiptBreakdown(summary, 12, people, 'me')).toEqual({
      showNames: true,
      seenBy: [people[0], { userId: 'left' }],
      deliveredTo: [{ userId: 'amir' }],
      seenCount: 2,
      deliveredCount: 1,
    })
  })

  it('is only counted where the names are withheld', () => {
    const summary = { identitiesWithheld: true, receipts }
    expect(receiptBreakdown(summary, 12, people, 'me')).toMatchObject({
      showNames: false,
      seenBy: [],
      seenCount: 2,
    })
  })
})
