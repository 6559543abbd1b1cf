import { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { createLiveSetting } from './live-setting.ts'

interface Times {
  morning: number
  evening: number
}

const queryKey = ['times']
const settle = () => new Promise((resolve) => setImmediate(resolve))

let held: Times
let cache: QueryClient
let setting: ReturnType<typeof createLiveSetting<Times, Partial<Times>>>
/** Writes that have left, and wait for the test to say what becomes of them. */
let onTheirWay: { change: Partial<Times>; end(how?: 'refused' | 'lost'): Promise<unknown> }[]
const onUnseenFailure = vi.fn()

const state = () => setting.store.getState()
const shown = () => ({ ...cache.getQueryData<Times>(queryKey), ...state().unsaved })
const end = (how?: 'refused' | 'lost') => onTheirWay.shift()?.end(how)

beforeEach(() => {
  held = { morning: 8, evening: 20 }
  onTheirWay = []
  onUnseenFailure.mockClear()
  cache = new QueryClient()
  cache.setQueryData(queryKey, held)
  setting = createLiveSetting<Times, Partial<Times>>({
    cache,
    queryKey,
    onUnseenFailure,
    read: async () => held,
    save: (change) =>
      new Promise((resolve, reject) => {
        onTheirWay.push({
          change,
          end(how) {
            if (how !== 'refused') held = { ...held, ...change }
            if (how) reject(new Error(how))
            else resolve(held)
            return settle()
          },
        })
      }),
  })
})

it.each([undefined, 'refused', 'lost'] as const)(
  'sends one write at a time, and ends on the last change (first write: %s)',
  async (first) => {
    setting.change({ evening: 21 })
    for (let step = 1; step <= 10; step++) setting.change({ morning: 8 + step })
    const last = { morning: 18, evening: 21 }
    expect(onTheirWay).toHaveLength(1)

    await end(first)
    expect(shown()).toEqual(last)
    expect(state().hasFailed).toBe(false)
    expect(isPageHeld()).toBe(true)

    await end()
    expect([held, shown(), state().unsaved, onTheirWay]).toEqual([last, last, null, []])
    expect(isPageHeld()).toBe(false)
  },
)

it('lets no read that left earlier put a saved change back', async () => {
  const old = held
  let answer = () => {}
  const queryFn = () => new Promise<Times>((resolve) => (answer = () => resolve(old)))
  void cache.prefetchQuery({ queryKey, queryFn })
  setting.change({ morning: 9 })
  await end()
  answer()
  await settle()
  expect(shown().morning).toBe(9)
})

it('keeps a change that failed through later reads, and sends that one again', async () => {
  setting.watch()
  setting.change({ morning: 9 })
  await end('refused')
  await cache.fetchQuery(setting.query)
  expect([shown().morning, state().hasFailed]).toEqual([9, true])
  expect(onUnseenFailure).not.toHaveBeenCalled()

  setting.retry()
  await end()
  expect([held.morning, state().hasFailed]).toEqual([9, false])
})

it('finds out that a change was saved though its answer was lost', async () => {
  setting.change({ morning: 9 })
  await end('lost')
  expect([shown().morning, state().hasFailed]).toEqual([9, false])
  expect(onUnseenFailure).not.toHaveBeenCalled()
})

it('tells of a failure after the screen was left, and gives up only one that was seen', async () => {
  const leave = setting.watch()
  setting.change({ morning: 9 })
  setting.dismissFailure()
  leave()
  await end('refused')
  expect(onUnseenFailure).toHaveBeenCalledOnce()
  expect(shown().morning).toBe(9)

  setting.dismissFailure()
  expect([shown().morning, state().hasFailed]).toEqual([8, false])
})

it('neither sends nor keeps anything of somebody who has signed out', async () => {
  setting.change({ morning: 9 })
  setting.change({ morning: 10 })
  setting.reset()
  cache.clear()
  await end()
  expect([shown(), onTheirWay]).toEqual([{}, []])
})
