import { beforeEach, expect, test, vi } from 'vitest'
import { queryClient } from './query-client.ts'
import { readWithSides } from './side-reads.ts'

const KEY = ['a', 'day']

beforeEach(() => {
  vi.useFakeTimers()
  return () => {
    queryClient.clear()
    vi.useRealTimers()
  }
})

function answering<Value>() {
  let answer: (value: Value) => void = () => {}
  const promise = new Promise<Value>((resolve) => {
    answer = resolve
  })
  return { promise, answer }
}

function read() {
  const tasks = answering<string[]>()
  const steps = answering<string[]>()
  const queryFn = () =>
    readWithSides(
      KEY,
      Promise.resolve({ today: 'Monday' }),
      { tasks: tasks.promise, steps: steps.promise },
      { tasks: [] as string[], steps: [] as string[] },
    )
  const options = { queryKey: KEY, queryFn, staleTime: 0, structuralSharing: false }
  const reading = queryClient.fetchQuery(options)
  return { reading, tasks, steps }
}

test('what answers in time comes at once, and nobody waits for the silent one for long', async () => {
  const { reading, tasks, steps } = read()
  const over = vi.fn()
  void reading.then(over)
  tasks.answer(['Blow'])
  await vi.advanceTimersByTimeAsync(2900)
  expect(over).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200)
  expect(over).toHaveBeenCalledWith({ today: 'Monday', tasks: ['Blow'], steps: [] })

  steps.answer(['Says "more"'])
  await vi.advanceTimersByTimeAsync(0)
  expect(queryClient.getQueryData(KEY)).toEqual({
    today: 'Monday',
    tasks: ['Blow'],
    steps: ['Says "more"'],
  })
})

test('what comes late changes no newer answer', async () => {
  const { tasks, steps } = read()
  await vi.advanceTimersByTimeAsync(3100)
  const newer = { today: 'Tuesday', tasks: ['Sing'], steps: [] }
  queryClient.setQueryData(KEY, newer)
  tasks.answer(['Blow'])
  steps.answer(['Old'])
  await vi.advanceTimersByTimeAsync(0)
  expect(queryClient.getQueryData(KEY)).toBe(newer)
})

test('a side that is read again keeps what it held until it answers', async () => {
  const first = read()
  first.tasks.answer(['Blow'])
  first.steps.answer(['Says "more"'])
  await first.reading

  const again = read()
  again.steps.answer([])
  await vi.advanceTimersByTimeAsync(3100)
  expect(await again.reading).toEqual({ today: 'Monday', tasks: ['Blow'], steps: [] })
})
