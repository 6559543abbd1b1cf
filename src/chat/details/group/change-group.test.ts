import { expect, it } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { answeredOrGone } from './change-group.ts'

it('takes a group for ended only when no page of the list has it any more', async () => {
  const read = (ids: string[]) => {
    const conversations = ids.map((conversationId) => ({ conversationId }))
    queryClient.setQueryData(queryKeys.conversations.list(), { conversations, hasMore: true })
  }
  let hasEnded = false
  read(['walks'])
  const end = answeredOrGone('walks', new Promise(() => {})).then(() => {
    hasEnded = true
  })
  read(['newer'])
  await new Promise((resolve) => setTimeout(resolve))
  expect(hasEnded, 'pushed out by a later one').toBe(false)
  queryClient.setQueryData(queryKeys.conversations.beyondList('walks'), null)
  await end
})
