/*
 * Tests the plan and its evidence by sending requests to a lab as different people, with the
 * driver setting up grants and tasks behind the API. Every test gets a new lab with a fake clock,
 * and `childRef` is Maryam's child in that lab. After each test the lab must have no complaints.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, REZA, SARA } from '../testing/people.ts'

let lab: Lab
let childRef: string

beforeEach(() => {
  lab = createLab({ clock: createFakeClock() })
  childRef = lab.driver.growth(MARYAM).childRef
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

/**
 * The reference contains a colon, so it is encoded for the path. It is read when this is called,
 * which must therefore be after `beforeEach` has set it.
 */
function planOf(phone: string, apc?: 'practitioner') {
  const base = `${lab.config.planApiBaseUrl}/v1/children/${encodeURIComponent(childRef)}/plan`
  return callerAt(lab, base, phone, apc)
}
const filesOf = (phone: string, apc?: 'practitioner') =>
  callerAt(lab, `${lab.config.uploaderBaseUrl}/attachments`, phone, apc)
const key = (name: string) => ({ 'Idempotency-Key': name })

it('takes a task once from whoever may give it, and lets the family finish it', async () => {
  const [reza, maryam] = [planOf(REZA, 'practitioner'), planOf(MARYAM)]
  const nika = lab.driver.growth(MARYAM)
  const task = { nodeKey: 'motor_7', toolId: 'motor_7.play', title: 'سه خانه' }
  // Every attempt uses the key `a`. The refusals come before the key is looked at, so they do not
  // use it up for the attempt that succeeds.
  const give = () => reza('POST', '/items', task, key('a'))
  expect((await give()).code).toBe('care_not_connected')
  nika.grant(REZA, { level: 'read' })
  expect((await give()).code).toBe('care_level_read_only')
  // The level is high enough now, but `motor_7` lies outside the one branch granted.
  nika.grant(REZA, { level: 'log', branches: ['fine_motor'] })
  expect((await give()).code).toBe('care_branch_not_granted')
  nika.grant(REZA, { level: 'log' })
  const { id } = await give()
  await give()
  // The array must match in length too, so a second row from the repeated `give` would fail here.
  expect((await reza('GET', '?origin=practitioner')).items).toMatchObject([{ id, status: 'open' }])

  nika.withdraw(REZA)
  const { items } = await maryam('GET', '?origin=practitioner')
  // The newest task comes last. The family still finds it after the grant is gone, with only its
  // status changed.
  expect(items.at(-1)).toMatchObject({ id, status: 'assigner_disconnected' })
  const finish = (name: string) =>
    maryam('POST', `/items/${id}:complete`, { note: 'شد' }, key(name))
  await finish('b')
  expect(await finish('b')).toMatchObject({ status: 'done', completion: { note: 'شد' } })
  // The key `b` could be repeated, but a new key counts as a new attempt on a task that is already
  // done.
  expect((await finish('c')).http).toBe(409)
})

it('shows evidence to the guardians and to connected practitioners alone', async () => {
  const tasks = lab.driver.tasks(MARYAM)
  const planItemId = tasks.give(ELHAM, 'motor_7')
  const init = (phone: string, apc?: 'practitioner', changes = {}) =>
    filesOf(phone, apc)('POST', '/init', {
      namespace: 'care-evidence',
      conversationId: `care-evidence:${childRef}`,
      childRef,
      planItemId,
      contentType: 'image/png',
      size: 3,
      filename: 'a.png',
      kind: 'image',
      ...changes,
    })
  expect((await init(SARA)).http).toBe(403)
  expect((await init(ELHAM, 'practitioner')).http).toBe(403)
  expect((await init(MARYAM, undefined, { contentType: 'image/gif' })).http).toBe(415)
  // One byte more than 10 MiB, that is 10,485,761 bytes.
  expect((await init(MARYAM, undefined, { size: 10 * 1024 * 1024 + 1 })).http).toBe(413)

  const { attachmentId: objectId, uploadUrl, requiredHeaders: headers } = await init(MARYAM)
  const path = `/items/${planItemId}/evidence`
  const attach = () => planOf(MARYAM)('POST', path, { objectId, kind: 'image' }, key('a'))
  // The file is announced but not uploaded. The same key works further down, so a refusal thrown
  // inside the keyed write is not kept as its answer.
  expect((await attach()).http).toBe(422)
  await lab.fetch(uploadUrl, { method: 'PUT', headers, body: 'abc' })
  await filesOf(MARYAM)('POST', '/complete', { attachmentId: objectId })
  expect(await attach()).toMatchObject({ objectId, seenAt: null })
  await planOf(ELHAM, 'practitioner')('POST', `${path}/${objectId}:seen`)
  expect(tasks.all().at(-1)?.evidence).toMatchObject([{ seenAt: expect.any(String) }])

  const read = async (phone: string, apc?: 'practitioner') =>
    (await filesOf(phone, apc)('GET', `/${objectId}/download-url`)).http
  expect([await read(AMIR), await read(ELHAM, 'practitioner')]).toEqual([200, 200])
  expect((await filesOf(ELHAM, 'practitioner')('DELETE', `/${objectId}`)).http).toBe(403)
  // The same practitioner could read the file just above; withdrawing the grant is enough to shut
  // her out.
  lab.driver.growth(MARYAM).withdraw(ELHAM)
  expect([await read(SARA), await read(ELHAM, 'practitioner')]).toEqual([403, 403])

  await planOf(AMIR)('DELETE', `${path}/${objectId}`)
  await filesOf(AMIR)('DELETE', `/${objectId}`)
  expect(tasks.all().at(-1)?.evidence).toEqual([])
  expect(await read(MARYAM)).toBe(404)
})

it('seeds the clients of a practitioner with tasks in every state', () => {
  // Each task becomes a string such as `done,true`: its status, then whether each file was seen.
  // Maryam's child is left out, and the set ignores how often a state occurs.
  const kinds = lab.driver.care
    .clientsOf(ELHAM)
    .filter((client) => client.childRef !== childRef)
    .flatMap((client) => lab.driver.tasks(client.childRef).all())
    .map(({ status, evidence }) => [status, ...evidence.map((one) => Boolean(one.seenAt))].join())
  expect(new Set(kinds)).toEqual(new Set(['open', 'done,false', 'done,true']))
})
