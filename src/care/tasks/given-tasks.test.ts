import { beforeEach, expect, test, vi } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { HttpError } from '#core/http/http-client.ts'
import type { ListedProfile } from '#skills/api/records.ts'
import { practitionerCarePlanItems } from '#skills/care-plan/practitioner-plan.ts'
import { type CarePlanItem, normaliseCarePlanItem } from '#skills/care-plan/records.ts'
import { loaderRead } from '#ui/screen/use-loader.ts'
import { listPractitionerClients } from '../clients/clients.ts'
import {
  type GivenPlans,
  type GivenTask,
  givenTasksOf,
  groupGivenTasks,
  loadGivenPlans,
} from './given-tasks.ts'

vi.mock('../clients/clients.ts', () => ({ listPractitionerClients: vi.fn() }))
vi.mock('#skills/care-plan/practitioner-plan.ts', () => ({
  practitionerCarePlanItems: { list: vi.fn() },
}))

const KEY = ['all tasks']

const item = (id: string, fields = {}) =>
  normaliseCarePlanItem({ id, status: 'open', ...fields }) as CarePlanItem
const ids = (tasks: GivenTask[]) => tasks.map(({ item }) => item.id)

function known() {
  const { tasks, ...rest } = givenTasksOf(queryClient.getQueryData<GivenPlans>(KEY) as GivenPlans)
  return { tasks: ids(tasks), ...rest }
}

/** The plan of "down" cannot be read, that of "shut" may not be, "idle" has none, and "slow" takes 10 s. */
async function read(children: (string | null)[]) {
  const clients = children.map((subjectRef, id) => ({ id: `${id}`, subjectRef }) as ListedProfile)
  vi.mocked(listPractitionerClients).mockResolvedValue(clients)
  vi.mocked(practitionerCarePlanItems.list).mockImplementation(async (childRef) => {
    if (childRef === 'down') throw new Error('outage')
    if (childRef === 'shut') throw new HttpError('refused', { status: 403, data: null })
    if (childRef === 'failing late') {
      await new Promise((resolve) => setTimeout(resolve, 2000))
      throw new Error('outage')
    }
    if (childRef === 'slow') await new Promise((resolve) => setTimeout(resolve, 10_000))
    return childRef === 'idle' ? [] : [item(childRef)]
  })
  const options = loaderRead(KEY, () => loadGivenPlans(KEY))
  const reading = queryClient.fetchQuery({ ...options, gcTime: 60_000 })
  await vi.advanceTimersByTimeAsync(3100)
  await reading
  return known()
}

beforeEach(() => {
  vi.useFakeTimers()
  return async () => {
    queryClient.clear()
    // Requests that are still open would take the places of the next test.
    await vi.advanceTimersByTimeAsync(60_000)
    vi.useRealTimers()
  }
})

test.each([
  [['b', 'down', null, 'a'], ['b', 'a'], true],
  [['idle', 'shut', null], [], false],
  [['idle', 'down'], [], true],
  [[], [], false],
])('the children %j have the tasks %j; whether one could not be read: %j', async (...expected) => {
  const [children, tasks, hasFailed] = expected
  expect(await read(children)).toEqual({ tasks, isWhole: true, hasFailed })
})

test('slow plans hold up the others for a moment only, and all of them come', async () => {
  const slow = Array.from({ length: 20 }, () => 'slow')
  expect(await read(['a', ...slow])).toEqual({ tasks: ['a'], isWhole: false, hasFailed: false })
  await vi.advanceTimersByTimeAsync(40_000)
  expect(known()).toEqual({ tasks: ['a', ...slow], isWhole: true, hasFailed: false })
})

test('what is read anew before all plans have come is still on its way, and nothing of it goes', async () => {
  const slow = Array.from({ length: 20 }, () => 'slow')
  await read(['a', ...slow])
  await vi.advanceTimersByTimeAsync(5000)
  // The first six come while the second round runs.
  const known = { tasks: ['a', ...slow.slice(0, 6)], isWhole: false, hasFailed: false }
  expect(await read(['a', ...slow])).toEqual(known)
  expect((await read(['a', ...slow])).tasks).toEqual(known.tasks)
})

test('what comes while the clients cannot be listed again is still waited for', async () => {
  const slow = Array.from({ length: 20 }, () => 'slow')
  await read(['a', ...slow])
  vi.mocked(listPractitionerClients).mockRejectedValue(
    new HttpError('no', { status: 400, data: null }),
  )
  await expect(queryClient.fetchQuery(loaderRead(KEY, () => loadGivenPlans(KEY)))).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(40_000)
  expect(known()).toEqual({ tasks: ['a', ...slow], isWhole: true, hasFailed: false })
})

test('what came just before it could not be read again stays', async () => {
  await read(['a', 'slow'])
  await vi.advanceTimersByTimeAsync(6000)
  // The first answer comes within a second, the second one fails after two.
  await read(['a', 'failing late'])
  expect(known().tasks).toEqual(['a', 'slow'])
})

test('what has failed is on its way once it is read again', async () => {
  expect(await read(['a', 'down'])).toMatchObject({ isWhole: true, hasFailed: true })
  expect(await read(['a', 'slow'])).toMatchObject({ isWhole: false, hasFailed: false })
})

test('a plan that cannot be read again keeps its tasks, unless the family has shut it', async () => {
  await read(['a', 'b'])
  expect((await read(['down', 'shut'])).tasks).toEqual(['a'])
})

test('the newest come first, those without a time last, and all that is not done is open', () => {
  const { done, open } = groupGivenTasks(
    [
      item('done at no time', { status: 'done', createdAt: '2026-03-09' }),
      item('done early', { status: 'done', completion: { at: '2026-03-01' } }),
      item('done late', { status: 'done', completion: { at: '2026-03-02' } }),
      item('undated'),
      item('old', { createdAt: '2026-03-01' }),
      item('orphan', { status: 'assigner_disconnected', createdAt: '2026-03-02' }),
    ].map((one) => ({ item: one, client: null })),
  )
  expect(ids(done)).toEqual(['done late', 'done early', 'done at no time'])
  expect(ids(open)).toEqual(['orphan', 'old', 'undated'])
})
