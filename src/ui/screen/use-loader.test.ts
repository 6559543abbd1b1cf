import { QueryClient } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { refreshEverything } from '#core/cache/refresh-everything.ts'
import { createLoader } from './use-loader.ts'

/** An open loader, whose reads the test answers by their number. */
function opened() {
  const reads: { resolve(data: string): void; reject(failure: Error): void }[] = []
  const onFailure = vi.fn()
  const loader = createLoader(
    () => new Promise<string>((resolve, reject) => reads.push({ resolve, reject })),
    onFailure,
  )
  async function answer(read: number, data: string | Error) {
    if (data instanceof Error) reads[read]?.reject(data)
    else reads[read]?.resolve(data)
    await Promise.resolve()
  }
  return { ...loader, close: loader.open(), reads, answer, onFailure }
}

const failure = new Error('no answer')
const ready = (data: string, stale = false) => ({ status: 'ready', data, stale })

test.each([
  ['last', 'old', [1, 0]],
  ['first', 'old', [0, 1]],
  ['last', failure, [1, 0]],
  ['first', failure, [0, 1]],
])('an overtaken read that ends %s with %s is dropped', async (_, old, order) => {
  const { reload, answer, state, subscribe, onFailure } = opened()
  const shown: unknown[] = []
  subscribe(() => shown.push(state()))
  void reload({ quiet: true })
  for (const read of order) await answer(read, read === 0 ? old : 'new')
  expect(shown).toEqual([ready('new')])
  expect(onFailure).not.toHaveBeenCalled()
})

test('a quiet read that fails takes nothing away; a loud one starts from nothing', async () => {
  const { reload, answer, state, onFailure } = opened()
  await answer(0, 'first')
  void reload({ quiet: true })
  expect(state()).toEqual(ready('first'))
  await answer(1, failure)
  expect(state()).toEqual(ready('first', true))
  expect(onFailure).toHaveBeenCalledExactlyOnceWith(failure)

  void reload()
  expect(state()).toEqual({ status: 'loading' })
  await answer(2, failure)
  void reload({ quiet: true })
  expect(state()).toEqual({ status: 'error', failure })
  await answer(3, 'second')
  expect(state()).toEqual(ready('second'))
})

test('the network that comes back brings what has failed, and nothing else', async () => {
  const { reload, readFailed, answer, state, reads } = opened()
  await answer(0, failure)
  void readFailed()
  expect(state()).toEqual({ status: 'loading' })
  await answer(1, 'first')
  void readFailed()
  expect(reads).toHaveLength(2)

  void reload({ quiet: true })
  await answer(2, failure)
  void readFailed()
  expect(state(), 'nothing is taken away meanwhile').toEqual(ready('first', true))
  await answer(3, 'second')
  expect(state()).toEqual(ready('second'))
})

test('what is known to be outdated stays only while it is read again', async () => {
  const { reload, answer, state } = opened()
  await answer(0, 'first')
  void reload({ quiet: true, outdated: true })
  expect(state()).toEqual(ready('first'))
  await answer(1, failure)
  expect(state()).toEqual({ status: 'error', failure })
})

test('the answer to a write overtakes a read, whose caller still gets it', async () => {
  const { read, put, answer, state } = opened()
  const reading = read()
  put('written')
  await answer(1, 'older')
  expect(await reading).toBe('older')
  expect(state()).toEqual(ready('written'))
})

test('a screen that has gone hears of nothing, and reads nothing more', async () => {
  const { close, reload, answer, reads, onFailure } = opened()
  close()
  await answer(0, failure)
  await reload()
  expect(onFailure).not.toHaveBeenCalled()
  expect(reads).toHaveLength(1)
})

test('an app-wide refresh waits for the read', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const over = vi.fn()
  void refreshEverything(new QueryClient()).then(over)
  const { answer } = opened()
  await vi.advanceTimersByTimeAsync(1000)
  expect(over).not.toHaveBeenCalled()
  await answer(0, 'fresh')
  await vi.advanceTimersByTimeAsync(0)
  expect(over).toHaveBeenCalled()
})
