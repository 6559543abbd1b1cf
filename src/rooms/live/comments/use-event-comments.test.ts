import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { CannotTellError } from '#core/writes/press.ts'
import type { EventComment } from '../../api/event-records.ts'
import { eventCommentsKey } from '../../api/keys.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { isCommentRemoved, knownComments, readCommentsAgain } from './use-event-comments.ts'

const queryKey = eventCommentsKey('r', 'e')
const written: EventComment[] = []
const write = (commentId: string, removed = false) =>
  written.push({ commentId, removed } as EventComment)
const idsOf = (comments: EventComment[]) => comments.map(({ commentId }) => commentId)

beforeEach(async () => {
  written.length = 0
  vi.spyOn(roomsApi, 'eventComments').mockImplementation(async () => ({
    comments: [...written],
    nextCursor: null,
  }))
  write('first')
  await queryClient.prefetchInfiniteQuery({
    queryKey,
    queryFn: () => roomsApi.eventComments('r', 'e'),
    initialPageParam: undefined,
    getNextPageParam: () => undefined,
  })
})

afterEach(() => {
  onlineManager.setOnline(true)
  queryClient.clear()
  vi.restoreAllMocks()
})

test('what stood before a comment has the one just written, though the list does not show it yet', async () => {
  expect(idsOf(await knownComments('r', 'e'))).toEqual(['first'])
  expect(roomsApi.eventComments).toHaveBeenCalledTimes(1)
  write('second')
  await queryClient.invalidateQueries({ queryKey })
  expect(idsOf(await knownComments('r', 'e'))).toEqual(['first', 'second'])
})

test('a comment that newer ones have pushed out of the list does not count as removed', async () => {
  const isFirstRemoved = () => isCommentRemoved('r', 'e', 'first')
  expect(await isFirstRemoved()).toBe(false)
  written.length = 0
  write('newer')
  await expect(isFirstRemoved()).rejects.toThrow(CannotTellError)
  write('first', true)
  expect(await isFirstRemoved()).toBe(true)
})

test('nobody takes what was read before for what stands now, without a network or a first read', async () => {
  onlineManager.setOnline(false)
  await expect(readCommentsAgain('r', 'e')).rejects.toThrow()
  onlineManager.setOnline(true)
  queryClient.clear()
  await expect(knownComments('r', 'e')).rejects.toThrow()
})
