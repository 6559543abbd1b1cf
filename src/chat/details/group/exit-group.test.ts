import { afterEach, expect, it, vi } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { toast } from '#ui/toast.ts'
import { answeredOrGone, exitGroup } from './exit-group.ts'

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

it('takes a group for left that the list still has, to be read', async () => {
  const read = (left?: object) => {
    const conversations = [{ conversationId: 'walks', left }]
    queryClient.setQueryData(queryKeys.conversations.list(), { conversations, hasMore: false })
  }
  read()
  const end = answeredOrGone('walks', new Promise(() => {}))
  read({ leftAt: '2026-03-01T10:00:00Z' })
  await end
})

const TEXTS = { done: 'done', failed: 'failed' }

afterEach(() => useAuthStore.setState({ userId: null }))

it.each([
  ['succeeds', () => Promise.resolve()],
  ['fails', () => Promise.reject(new Error('late'))],
])('leaves the next person alone when a first step %s late', async (_, answer) => {
  const told = [vi.spyOn(toast, 'success'), vi.spyOn(toast, 'error')]
  const secondStep = vi.fn()
  useAuthStore.setState({ userId: 'maryam' })
  const changing = exitGroup(async (isSamePerson) => {
    await answer()
    if (isSamePerson()) secondStep()
  }, TEXTS)
  useAuthStore.setState({ userId: 'amir' })
  expect(await changing).toBe(false)
  for (const call of [secondStep, ...told]) expect(call).not.toHaveBeenCalled()
})
