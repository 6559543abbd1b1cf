import { expect, test, vi } from 'vitest'
import type { ListedProfile } from '#skills/api/records.ts'
import { practitionerCarePlanItems } from '#skills/care-plan/practitioner-plan.ts'
import { type CarePlanItem, normaliseCarePlanItem } from '#skills/care-plan/records.ts'
import { listPractitionerClients } from '../clients/clients.ts'
import { type GivenTask, groupGivenTasks, loadGivenTasks } from './given-tasks.ts'

vi.mock('../clients/clients.ts', () => ({ listPractitionerClients: vi.fn() }))
vi.mock('#skills/care-plan/practitioner-plan.ts', () => ({
  practitionerCarePlanItems: { list: vi.fn() },
}))

const item = (id: string, fields = {}) =>
  normaliseCarePlanItem({ id, status: 'open', ...fields }) as CarePlanItem
const ids = (tasks: GivenTask[]) => tasks.map(({ item }) => item.id)

/** The plan of "down" cannot be read, that of "idle" is empty, and that of "silent" never comes. */
function loadFor(children: (string | null)[]) {
  const clients = children.map((subjectRef) => ({ subjectRef }) as ListedProfile)
  vi.mocked(listPractitionerClients).mockResolvedValue(clients)
  vi.mocked(practitionerCarePlanItems.list).mockImplementation(async (childRef) => {
    if (childRef === 'down') throw new Error('outage')
    if (childRef === 'silent') return new Promise(() => {})
    return childRef === 'idle' ? [] : [item(childRef)]
  })
  return loadGivenTasks()
}

test.each([
  [
    ['b', 'down', null, 'a'],
    ['b', 'a'],
  ],
  [['idle'], []],
  [[null], []],
  [[], []],
])('the children %j have the tasks %j', async (children, tasks) => {
  expect(ids(await loadFor(children))).toEqual(tasks)
})

test('one silent service holds up the others for a moment only', async () => {
  vi.useFakeTimers()
  const loading = loadFor(['silent', 'a'])
  const over = vi.fn()
  void loading.then(over)
  await vi.advanceTimersByTimeAsync(2900)
  expect(over).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
  expect(ids(await loading)).toEqual(['a'])
})

test.each([[[null, 'down', 'down']], [['idle', 'down']]])(
  'with the children %j there is a failure, not an empty list',
  (children) => expect(loadFor(children)).rejects.toThrow('outage'),
)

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
