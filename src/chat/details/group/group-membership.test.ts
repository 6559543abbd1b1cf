/*
 * Runs followGroupMembership against a lab service and a fake clock, and watches its two effects:
 * how often the conversation lists are invalidated, and for which group a removal is reported. The
 * subscription made before a test counts invalidations in a shared counter, and the removal
 * callback collects ids in a shared array. Invalidation waits on a timer, so the clock has to be
 * moved on before a count means anything.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { queryKeys } from '#core/cache/query-keys.ts'
import { type ChatClient, createChatClient } from '#realtime/messages/testing/chat-client.ts'
import { createLab, type Lab } from '../../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../../services/testing/people.ts'
import { followGroupMembership } from './group-membership.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let family: string
let removedFrom: string[]
let stop: () => void
let reads: number

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock })
  client = createChatClient(lab, clock)
  await client.connect(AMIR)
  family = lab.driver.group('همراهان نیکا')
  removedFrom = []
  reads = 0
  client.cache.setQueryData(queryKeys.conversations.list(), {})
  client.cache.getQueryCache().subscribe(({ type, ...event }) => {
    // An invalidation stands for a read. Setting data is reported as an update too, but with
    // another action, so it is not counted.
    if (type === 'updated' && 'action' in event && event.action.type === 'invalidate') reads++
  })
  stop = followGroupMembership(family, {
    cache: client.cache,
    clock,
    on: client.onChatV2Event,
    ownUserId: () => lab.driver.person(AMIR).uid,
    onRemoved: (id) => removedFrom.push(id),
  })
})

afterEach(() => {
  stop()
  lab.close()
})

async function readsAfter(event: string, payload: object): Promise<number> {
  // Fresh data clears the invalidated mark; a query that still has it would not report a second
  // invalidation, and the count would stay 0.
  client.cache.setQueryData(queryKeys.conversations.list(), {})
  reads = 0
  lab.driver.tell(AMIR, '/chat-v2', event, payload)
  // Longer than the 200 ms in which changes are collected, so the timer has run.
  await clock.advance(1000)
  return reads
}

it('reads the lists once for many changes to this group', async () => {
  const uidOf = (digit: number) => lab.driver.person(`+98912111000${digit}`).uid
  for (const digit of [3, 4, 5]) {
    const member = { conversationId: family, userId: uidOf(digit) }
    lab.driver.as(MARYAM).act('chat:add-admin', member)
  }
  await clock.advance(1000)
  expect(reads).toBe(1)
  expect(await readsAfter('chat:admin-added', { conversation: { id: family } })).toBe(1)
  // An event that names no group may be about this one, so it leads to a read; one that names
  // another group does not.
  expect(await readsAfter('chat:conversation', {})).toBe(1)
  expect(await readsAfter('chat:conversation', { conversationId: 'another' })).toBe(0)
})

it('knows when the person was removed from this very group', async () => {
  const { uid } = lab.driver.person(AMIR)
  const other = lab.driver.person(MARYAM).uid
  // Without a group id the lists are read, but no removal is reported.
  expect(await readsAfter('chat:user-removed', { userId: uid })).toBe(1)
  await readsAfter('chat:user-removed', { userId: uid, conversationId: 'another' })
  await readsAfter('chat:user-removed', { userId: other, conversationId: family })
  expect(removedFrom).toEqual([])
  lab.driver.as(MARYAM).act('chat:remove-user', { conversationId: family, userId: uid })
  await clock.settle()
  expect(removedFrom).toEqual([family])
})
