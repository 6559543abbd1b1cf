import { expect, test } from 'vitest'
import { type Reply, scriptedService } from '#skills/testing/scripted-service.ts'
import { createPlanApi } from './plan-api.ts'

function answering(...replies: Reply[]) {
  const { http, calls } = scriptedService(...replies)
  return { api: createPlanApi('', http), calls }
}

test('keeps the steps that can be shown, each with what belongs to its type', async () => {
  const metadata = { practitioner: 'Sara', mode: 'by_post', notes: 'Slowly', group: true }
  const provenance = { authorDisplay: { name: 'Reza', role: 'therapist' } }
  const step = (stepTypeKey: string, status: string, timezone?: string) => {
    const schedule = { startsAt: 'then', timezone }
    const all = { metadata, provenance, schedule, joinAvailable: true, rescheduled: 'true' }
    return { id: 's', title: 'Speech', stepTypeKey, status, ...all }
  }
  const { api, calls } = answering([
    200,
    [
      null,
      step('session', 'to_do'),
      step('letter', 'to_do'),
      step('session', 'upcoming', 'Mars/Olympus'),
      step('home_task', 'to_do', 'Europe/Berlin'),
      step('home_task', 'overdue', '  '),
    ],
  ])
  expect(await api.getAgenda({ ownerRef: 'c', subjectRef: 'a/b#' }, 'F', 'T')).toMatchObject([
    {
      schedule: { timezone: 'Asia/Tehran' },
      joinAvailable: true,
      rescheduled: false,
      author: null,
      meta: { service: 'Speech', practitioner: 'Sara', mode: null, notes: null, group: true },
    },
    {
      schedule: { timezone: 'Europe/Berlin' },
      joinAvailable: false,
      author: { name: 'Reza' },
      meta: { service: null, practitioner: null, notes: 'Slowly', group: false },
    },
    { schedule: null },
  ])
  expect(calls).toMatchObject([
    { request: 'GET /v1/persons/a%2Fb%23/agenda', params: { ownerRef: 'c', from: 'F', to: 'T' } },
  ])
})

test('records only what was given, under the key if there is one', async () => {
  const { api, calls } = answering([200], [200])
  await api.recordProgress('s', { note: '  ', attachmentRefs: [] })
  await api.recordProgress('s', { note: ' Twice ', attachmentRefs: ['a'] }, 'k')
  expect(calls.map(({ body, headers }) => [body, headers])).toEqual([
    [{}, undefined],
    [{ note: 'Twice', attachmentRefs: ['a'] }, { 'Idempotency-Key': 'k' }],
  ])
})

test.each<[Reply, object]>([
  [[503, { message: 'store_down' }], { name: 'PlanUnavailableError', code: 'store_down' }],
  [[503, { message: 'Store down' }], { name: 'PlanUnavailableError', code: 'unavailable' }],
  [[200, {}], { name: 'PlanUnavailableError', code: 'evidence_unavailable' }],
  [[409, { code: 'not_open', message: 'Wait' }], { status: 409, code: 'not_open', detail: 'Wait' }],
  [[422, { reason: 'TOO_BIG' }], { name: 'PlanRefusedError', code: 'TOO_BIG', reason: 'TOO_BIG' }],
  [[403, 'Forbidden'], { name: 'PlanRefusedError', code: 'refused' }],
  [[400, { code: 'bad' }], { name: 'HttpError' }],
  ['lost', { name: 'HttpError' }],
])('a write that meets %j fails as %j', async (reply, failure) => {
  const file = { contentType: 'image/png', size: 1, filename: 'a.png' }
  await expect(answering(reply).api.startEvidence('s', file)).rejects.toMatchObject(failure)
})

const join = (descriptor: unknown) => answering([200, { descriptor }]).api.join('s')
const link = (url: string) => ({ kind: 'external_url', url })
const room = (roomId: string) => ({ kind: 'quorel_hosted', roomId, eventId: 'evt:1' })
const longest = 'https://meet.example/'.padEnd(2048, 'x')

test('joins a room, or a link that is shown as sent and leads where it says', async () => {
  expect(await join(room('r.1'))).toEqual(room('r.1'))
  expect(await join(link(longest))).toMatchObject({ url: longest })
  expect(await join(link('https:meet.example/x'))).toMatchObject({
    url: 'https:meet.example/x',
    href: 'https://meet.example/x',
  })
})

test('refuses a destination that is unsafe or would change a path', async () => {
  const links = ['http://a.example', 'https://me@a.example', ' https://a.example', `${longest}x`]
  const rooms = ['.', '..', 'a b', 'r'.repeat(201)]
  for (const descriptor of [undefined, { kind: 'phone' }, ...links.map(link), ...rooms.map(room)]) {
    await expect(join(descriptor)).rejects.toMatchObject({ name: 'PlanDescriptorError' })
  }
})
