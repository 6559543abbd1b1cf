/*
 * Runs the plan client against scripted replies, handed out in order, and checks both what it
 * returns and which requests it made. `lost` is a request that gets no answer. The cases set apart
 * the writes that are repeated, completing and removing, from attaching, which is sent once.
 */
import { expect, test, vi } from 'vitest'
import { systemClock } from '#core/page/clock.ts'
import { type Reply, scriptedService } from '../testing/scripted-service.ts'
import { createPlanClient } from './plan-client.ts'

function answering(...replies: Reply[]) {
  const { http, calls } = scriptedService(...replies)
  const deleteEvidenceObject = vi.fn(async () => undefined)
  // The check reads this object when it is asked, so a test can change the person after the client
  // is made.
  const person = { isSame: true }
  const samePersonCheck = () => () => person.isSame
  const page = { clock: systemClock, samePersonCheck, deleteEvidenceObject }
  return { ...createPlanClient('', http, page), calls, person, deleteEvidenceObject }
}

test('lists the tasks that can be read, in their order', async () => {
  const evidence = [
    { objectId: 'o', kind: 'video' },
    { objectId: 'p', kind: 'pdf' },
  ]
  // The archived item and the one without an id are dropped. An empty `at` counts as no
  // completion, and a missing origin as the practitioner's.
  const items = [
    { id: 'b', status: 'open', reminder: { at: 'soon' }, completion: { at: '' }, evidence },
    { id: 'x', status: 'archived' },
    { status: 'open' },
    { id: 'a', status: 'done', origin: 'family', completion: { at: 'then', note: '' } },
  ]
  const { carePlanItems, calls } = answering([200, { items }], [404], [500])
  expect(await carePlanItems.list('p1')).toMatchObject([
    { origin: 'practitioner', reminderAt: 'soon', completion: null, evidence: [{ objectId: 'o' }] },
    { origin: 'family', completion: { at: 'then', note: null } },
  ])
  expect(calls[0]).toMatchObject({
    request: 'GET /v1/children/journey%3Ap1/plan',
    params: { origin: 'practitioner' },
  })
  expect(await carePlanItems.list('p1')).toEqual([])
  await expect(carePlanItems.list('p1')).rejects.toThrow()
})

// A 409 ends without an item and without an error, at once or after a 500. A 429 is not sent
// again, being below 500, and two lost answers end the attempts.
test.each<[Reply[], string | undefined]>([
  [['lost', [200, { id: 'i', status: 'done' }]], 'done'],
  [[[500], [409]], undefined],
  [[[409]], undefined],
  [[[429]], 'failed'],
  [['lost', 'lost'], 'failed'],
])('completing a task that meets %j ends as %s', async (replies, outcome) => {
  const { carePlanItems, calls } = answering(...replies)
  const ended = carePlanItems.complete('p1', 'i', ' Twice ', 'app-1').then(
    (item) => item?.status,
    () => 'failed',
  )
  expect(await ended).toBe(outcome)
  expect(calls[0]).toMatchObject({
    body: { note: 'Twice' },
    headers: { 'Idempotency-Key': 'app_care_app-1' },
  })
  // There are as many requests as replies, and a repeat equals the first in body and key.
  expect(calls).toEqual(replies.map(() => calls[0]))
})

test('a blank note is left out, and never sent again for the next person', async () => {
  const { carePlanItems, calls, person } = answering('lost', [200])
  // The check is asked only after a failure, so the first request still goes out.
  person.isSame = false
  await expect(carePlanItems.complete('p1', 'i', '  ', 'app-1')).rejects.toThrow()
  expect(calls.map(({ body }) => body)).toEqual([{}])
})

test('evidence is attached once, and known without the service telling it back', async () => {
  const { evidenceApi, calls } = answering([204], 'lost')
  const attach = () => evidenceApi.attach('journey:p1', 'i', 'o', 'audio', 'app-1')
  expect(await attach()).toMatchObject({ objectId: 'o', kind: 'audio', seenAt: null })
  await expect(attach()).rejects.toThrow()
  const headers = { 'Idempotency-Key': 'app_evidence_app-1' }
  // Two calls make two requests, so the lost one was not repeated. Both carry the same key, as the
  // caller gave the same event id.
  expect(calls).toMatchObject([{ headers }, { headers }])
})

test('the file of a piece is deleted only once its record is gone', async () => {
  // The 403 ends the first removal. In the second, the lost answer leads to a repeat, whose 404
  // counts as removed.
  const { evidenceApi, deleteEvidenceObject } = answering([403], 'lost', [404])
  await expect(evidenceApi.remove('journey:p1', 'i', 'o')).rejects.toThrow()
  expect(deleteEvidenceObject).not.toHaveBeenCalled()
  // Its answer is lost, and the file would be left without a button.
  await evidenceApi.remove('journey:p1', 'i', 'o')
  expect(deleteEvidenceObject).toHaveBeenCalledWith('o')
})
