/*
 * Checks how giving a task fails: a scripted reply goes in, and the assignment must reject with
 * the matching error after a single call.
 */
import { expect, test } from 'vitest'
import { type Reply, scriptedService } from '../testing/scripted-service.ts'
import { createPractitionerCarePlan } from './practitioner-plan.ts'

const task = { nodeKey: 'n', toolId: 'n.a', title: 'Beads' }

// The third row shows that `code` goes before `error`: with `code` 'other', the read-only text in
// `error` does not count.
test.each<[Reply, object]>([
  [[403, { code: 'care_level_read_only' }], { name: 'CareLevelReadOnlyError' }],
  [[403, { error: 'care_level_read_only' }], { name: 'CareLevelReadOnlyError' }],
  [[403, { code: 'other', error: 'care_level_read_only' }], { name: 'HttpError' }],
  [[201, {}], { message: 'plan: assign returned no item' }],
  ['lost', { name: 'HttpError' }],
])('a task that meets %j is not given, and not sent again', async (reply, failure) => {
  const { http, calls } = scriptedService(reply)
  await expect(
    createPractitionerCarePlan('', http).assign('journey:p1', task, 'app-1'),
  ).rejects.toMatchObject(failure)
  expect(calls).toHaveLength(1)
})
