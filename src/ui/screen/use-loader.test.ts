import { onlineManager, QueryObserver } from '@tanstack/react-query'
import { beforeEach, expect, test, vi } from 'vitest'
import { changeHeld, keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { refreshEverything } from '#core/cache/refresh-everything.ts'
import { loaderRead, loadStateOf } from './use-loader.ts'

const KEY = ['something', 'shown']

/** A screen that shows the key, and whose reads the test answers by their number. */
function opened(options = {}) {
  const reads: { resolve(data: string): void; reject(failure: Error): void }[] = []
  const load = () => new Promise<string>((resolve, reject) => reads.push({ resolve, reject }))
  const screen = new QueryObserver(queryClient, loaderRead(KEY, load, options))
  const close = screen.subscribe(() => {})
  async function answer(read: number, data: string | Error) {
    if (data instanceof Error) reads[read]?.reject(data)
    else reads[read]?.resolve(data)
    await vi.advanceTimersByTimeAsync(0)
  }
  return { answer, close, reads, state: () => loadStateOf(screen.getCurrentResult()) }
}

const failure = new Error('no answer')
const ready = (data: string, stale = false) => ({ status: 'ready', data, stale })

beforeEach(() => {
  vi.useFakeTimers()
  queryClient.mount()
  return () => {
    queryClient.unmount()
    queryClient.clear()
    vi.useRealTimers()
  }
})

test.each([
  ['last', 'old', [1, 0]],
  ['first', 'old', [0, 1]],
  ['last', failure, [1, 0]],
  ['first', failure, [0, 1]],
])('a read that set out before a write, and ends %s with %s, is dropped', async (_, old, order) => {
  const { answer, state } = opened()
  const over = vi.fn()
  void readAgain(KEY).then(over)
  for (const read of order) {
    await answer(read, read === 0 ? old : 'new')
    expect(over).toHaveBeenCalledTimes(state().status === 'ready' ? 1 : 0)
  }
  expect(state()).toEqual(ready('new'))
})

test('a read that hangs, or set out before a write, is over with its screen', async () => {
  const before = opened()
  before.close()
  await readAgain(KEY)
  const { answer, state } = opened()
  await before.answer(0, 'old')
  expect(state()).toEqual({ status: 'loading' })
  await answer(0, 'new')
  expect(state()).toEqual(ready('new'))
})

test('a read that fails takes nothing away, unless what is shown is known to be outdated', async () => {
  const { answer, state } = opened()
  await answer(0, 'first')
  void readAgain(KEY)
  expect(state()).toEqual(ready('first'))
  await answer(1, failure)
  expect(state()).toEqual(ready('first', true))

  void readAgain(KEY, { outdated: true })
  expect(state()).toEqual(ready('first', true))
  await answer(2, failure)
  expect(state()).toEqual({ status: 'error', failure })
  void readAgain(KEY)
  expect(state()).toEqual({ status: 'loading' })
  await answer(3, 'second')
  expect(state()).toEqual(ready('second'))
})

test('what a form starts from is read again when it failed, and else only when asked for', async () => {
  const { answer, state, reads } = opened({ once: true })
  const returnOfNetwork = async () => {
    onlineManager.setOnline(false)
    onlineManager.setOnline(true)
    await vi.advanceTimersByTimeAsync(0)
  }
  await answer(0, failure)
  await returnOfNetwork()
  await answer(1, 'first')
  await returnOfNetwork()
  void refreshEverything(queryClient)
  expect(reads).toHaveLength(2)
  void readAgain(KEY)
  await answer(2, 'second')
  expect(state()).toEqual(ready('second'))
})

test('the answer to a write overtakes a read, and comes to no screen that has gone', async () => {
  const { answer, close, state, reads } = opened()
  void keepAnswer(queryClient, KEY, 'written')
  expect(state()).toEqual(ready('written'))
  await answer(0, 'older')
  expect(state()).toEqual(ready('written'))

  close()
  await vi.advanceTimersByTimeAsync(0)
  void keepAnswer(queryClient, KEY, 'late')
  await readAgain(KEY)
  expect(queryClient.getQueryState(KEY)).toBeUndefined()
  expect(reads).toHaveLength(1)
})

test('a change overtakes a read, and has a first one begin anew', async () => {
  const { answer, state } = opened()
  const add = () => changeHeld(queryClient, KEY, (held: string) => `${held}, changed`)
  await add()
  await answer(0, 'older')
  expect(state()).toEqual({ status: 'loading' })
  await answer(1, 'first')
  void readAgain(KEY)
  await add()
  await answer(2, 'older')
  expect(state()).toEqual(ready('first, changed'))
  // What could not be read again stays marked as that.
  await answer(3, failure)
  await add()
  expect(state()).toEqual({ ...ready('first, changed, changed'), stale: true })
})

test.each([
  ['a read that hangs', []],
  ['what is shown', [[0, 'first']]],
] as const)('an app-wide refresh reads anew over %s, and waits for that', async (_, before) => {
  const { answer, state } = opened()
  for (const [read, data] of before) await answer(read, data)
  const over = vi.fn()
  void refreshEverything(queryClient).then(over)
  await vi.advanceTimersByTimeAsync(1000)
  expect(over).not.toHaveBeenCalled()
  await answer(1, 'fresh')
  expect(over).toHaveBeenCalled()
  expect(state()).toEqual(ready('fresh'))
})
