import { expect, onTestFinished, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { createWrites, type Viewer, type Write } from '#core/writes/create-writes.ts'
import { AMIR, ELHAM, MARYAM, REZA } from '../../../services/testing/people.ts'
import { completingTask, loggingPractice } from '../home-plan/writes.ts'
import { onLab } from '../testing/on-lab.ts'
import { givingTasks, splitSessionProtocol } from './practitioner/give-tasks.ts'
import { addingNote, PartlyRemovedError, stepWrites, takingBack } from './writes.ts'

const nodeKey = 'expressive_language_7'

async function scene(start?: number) {
  const { driver, clientsOf, clock } = onLab(start)
  const nika = driver.growth(MARYAM)
  const { profileId, childRef } = nika
  const place = { profileId, branch: 'expressive_language', nodeKey }
  const [mother, father] = [clientsOf(MARYAM), clientsOf(AMIR)]
  const therapist = clientsOf(ELHAM, 'practitioner')
  nika.grant(REZA)
  const colleague = clientsOf(REZA, 'practitioner')
  const register = createWrites({ clock, isOffline: () => false })
  onTestFinished(register.reset)
  const tools = splitSessionProtocol((await therapist.skills.node(nodeKey)).tools, nodeKey)

  const told: string[] = []
  let result: unknown
  let failure: unknown
  const viewer: Viewer = {
    onSaved(saved) {
      result = saved.result
      told.push('saved')
    },
    onTrouble(trouble) {
      failure = trouble.failure
      told.push(trouble.why)
    },
  }
  register.watch('it', viewer)

  const personId = childRef.replace('journey:', '')
  const taskId = driver.tasks(MARYAM).give(ELHAM, nodeKey)
  const practiceId = nika.addToHomePlan(nodeKey)
  const practice = (await mother.skills.plan(profileId)).find(({ id }) => id === practiceId)
  if (!practice) throw new Error('the plan lacks its practice')
  const form = { toolIds: tools.assignable.map(({ id }) => id), deadline: '', text: ' هر روز ' }

  const press = <R, K, W>(one: Write<R, K, W>) => register.write('it', one, viewer)
  const family = stepWrites(mother.skills, place)

  return {
    driver,
    nika,
    clock,
    mother,
    father,
    colleague,
    given: therapist.given,
    place,
    told,
    last: () => ({ result, failure }),
    press,
    family,
    async removeFromPlan() {
      const plan = await mother.skills.plan(profileId)
      await press(family.removeFromPlan(plan.filter((one) => one.nodeKey === nodeKey)))
    },
    confirm: () => stepWrites(therapist.skills, place).confirm(null),
    note: () => addingNote(therapist.skills, place, 'خوب بود'),
    log: () => loggingPractice(mother.skills, profileId, practice, null),
    complete: () => completingTask(mother.carePlanItems, personId, taskId, 'دو بار'),
    giving(count: number, own: Partial<typeof form> = {}) {
      const { assignable } = tools
      const some = { ...form, toolIds: form.toolIds.slice(0, count), ...own }
      return givingTasks(therapist.given, childRef, nodeKey, assignable, some, () => {})
    },
    tasks: () =>
      driver
        .tasks(MARYAM)
        .all()
        .filter((task) => task.nodeKey === nodeKey && task.id !== taskId),
    task: () =>
      driver
        .tasks(MARYAM)
        .all()
        .find(({ id }) => id === taskId),
    completeElsewhere: () => driver.tasks(MARYAM).complete(taskId, 'با پدر'),
    inPlan: () =>
      nika.homePlan().flatMap((one) => (one.nodeKey === nodeKey ? one.practiceKey : [])),
  }
}

type Scene = Awaited<ReturnType<typeof scene>>

const entries = ({ nika }: Scene) => nika.entries(nodeKey).length

const WRITES: {
  name: string
  path: string
  /** How often the client sends it by itself. */
  times: number
  press(at: Scene): Promise<void>
  made(at: Scene): number
  /** Somebody else does the same, which is not this person's deed. */
  byOther?(at: Scene): unknown
}[] = [
  {
    name: 'a report',
    path: '/assess',
    times: 2,
    press: (at) => at.press(at.family.reportSeen(null)),
    made: entries,
    byOther: (at) => at.father.skills.reportSeen(at.place.profileId, nodeKey),
  },
  {
    name: 'a confirmation',
    path: '/assess',
    times: 2,
    press: (at) => at.press(at.confirm()),
    made: entries,
    byOther: (at) => at.colleague.skills.confirmStep(at.place.profileId, nodeKey),
  },
  {
    name: 'a practice that was done',
    path: '/practices/log',
    times: 2,
    press: (at) => at.press(at.log()),
    made: entries,
    byOther: (at) =>
      at.father.skills.logPractice(at.place.profileId, { nodeKey, practiceKey: 'play' }),
  },
  {
    name: 'a note',
    path: '/notes',
    times: 1,
    press: (at) => at.press(at.note()),
    made: entries,
    byOther: (at) => at.colleague.skills.addNote(at.place.profileId, { nodeKey, text: 'خوب بود' }),
  },
  {
    name: 'a task that was done',
    path: ':complete',
    times: 2,
    press: (at) => at.press(at.complete()),
    made: (at) => (at.task()?.completion ? 1 : 0),
  },
]

test.each(WRITES)('$name is made once, and known by its own traces', async (write) => {
  const at = await scene()
  const before = write.made(at)
  at.driver.fault({ method: 'POST', path: write.path, times: write.times, lose: 'answer' })
  await write.press(at)
  expect([at.told, write.made(at)]).toEqual([['saved'], before + 1])
})

test.each(WRITES.filter(({ byOther }) => byOther))(
  '$name of somebody else is not taken for a lost one',
  async (write) => {
    const at = await scene()
    at.driver.fault({ method: 'POST', path: write.path, times: write.times, lose: 'request' })
    await write.press(at)
    await write.byOther?.(at)
    await at.clock.advance(130_000)
    expect(at.told).not.toContain('saved')
    expect(at.told.at(-1)).toBe('refused')
  },
)

test('a task that somebody else has done is done, with their note', async () => {
  const at = await scene()
  at.driver.fault({ method: 'POST', path: ':complete', times: 2, lose: 'request' })
  await at.press(at.complete())
  await at.completeElsewhere()
  await at.clock.advance(3000)
  expect(at.told).toEqual(['unsure', 'saved'])
  expect(at.last().result).toMatchObject({ completion: { note: 'با پدر' } })
})

test('what both parents add in the same moment is taken out by neither, and by one press', async () => {
  const at = await scene()
  const add = 'in_passing'
  await at.father.skills.addToPlan(at.place.profileId, { nodeKey, practiceKey: add })
  at.driver.fault({ method: 'POST', path: '/plan', lose: 'answer' })
  await at.press(at.family.addToPlan(add))
  expect([at.told, at.inPlan()]).toEqual([['saved'], ['play', add, add]])
  await at.removeFromPlan()
  expect([at.told, at.inPlan()]).toEqual([['saved', 'saved'], []])
})

test('a practice that was taken out and comes back with a late request is told', async () => {
  const at = await scene()
  const add = at.family.addToPlan('in_passing')
  at.driver.fault({ method: 'POST', path: '/plan', lose: 'request' })
  await at.press(add)
  await at.press(add)
  await at.removeFromPlan()
  at.nika.addToHomePlan(nodeKey, 'in_passing')
  await at.clock.advance(3000)
  expect(at.told).toEqual(['unsure', 'saved', 'saved', 'replaced'])
})

test('when only one of two practices leaves the plan, that is said, and the next press ends the other', async () => {
  const at = await scene()
  const second = at.nika.addToHomePlan(nodeKey, 'in_passing')
  at.driver.fault({ path: `/${second}/end`, answer: { status: 422 } })
  await at.removeFromPlan()
  expect(at.last().failure).toBeInstanceOf(PartlyRemovedError)
  await at.removeFromPlan()
  expect([at.told, at.inPlan()]).toEqual([['refused', 'saved'], []])
})

test('a practice that was done just before midnight is found after it', async () => {
  const at = await scene(Date.parse('2026-03-21T23:59:57+03:30'))
  at.driver.fault({ method: 'POST', path: '/practices/log', times: 2, lose: 'answer' })
  at.driver.fault({ path: /\/timeline/, answer: { status: 500 } })
  await at.press(at.log())
  await at.clock.advance(130_000)
  expect(at.told).toEqual(['unsure', 'saved'])
})

test('an earlier note with the same words is not taken for one that was lost', async () => {
  const at = await scene()
  await at.press(at.note())
  at.driver.fault({ method: 'POST', path: '/notes', lose: 'request' })
  await at.press(at.note())
  expect(at.told).toEqual(['saved', 'unsure'])
})

test('what was taken back is found in the history', async () => {
  const at = await scene()
  const { profileId } = at.place
  const { seq } = await at.mother.skills.reportSeen(profileId, nodeKey)
  at.driver.fault({ path: '/retract', times: 2, lose: 'answer' })
  await at.press(takingBack(at.mother.skills, profileId, seq ?? -1))
  expect([at.told, entries(at)]).toEqual([['saved'], 0])
})

test('of several tasks only those are given again that the family has not got', async () => {
  const at = await scene()
  at.driver.fault({ method: 'POST', path: '/plan/items', answer: { status: 422 } })
  const first = at.giving(3, { deadline: '2099-03-01' })
  await at.press(first)
  expect(at.last().failure).toMatchObject({ given: 2, titles: [expect.any(String)] })
  expect(first.carries.toolIds).toHaveLength(1)

  at.driver.fault({ method: 'POST', path: '/plan/items', lose: 'answer' })
  await at.press(at.giving(3, { deadline: '2099-03-01', toolIds: first.carries.toolIds }))
  expect([at.told, at.tasks().length]).toEqual([['refused', 'saved'], 3])
  expect(at.tasks()[0]).toMatchObject({
    instructions: 'هر روز',
    dueAt: new Date(2099, 2, 1, 23, 59, 59, 999).toISOString(),
  })
})

test('one of several tasks without an answer is looked for alone, and earlier ones do not count', async () => {
  const at = await scene()
  await at.press(at.giving(2))
  at.driver.fault({ method: 'POST', path: '/plan/items', lose: 'request' })
  const second = at.giving(2)
  await at.press(second)
  expect([at.told, second.carries.toolIds.length, at.tasks().length]).toEqual([
    ['saved', 'unsure'],
    1,
    3,
  ])
  await at.press(at.giving(2, { toolIds: second.carries.toolIds }))
  expect([at.told.at(-1), at.tasks().length]).toEqual(['saved', 4])
})

test('a task that a look has found is not named among those that were not given', async () => {
  const at = await scene()
  at.driver.fault({ method: 'POST', path: '/plan/items', answer: { status: 422 } })
  at.driver.fault({ method: 'POST', path: '/plan/items', lose: 'answer' })
  await at.press(at.giving(2))
  await at.clock.advance(120_000)
  expect(at.told).toEqual(['unsure', 'refused'])
  expect(at.last().failure).toMatchObject({ given: 1, titles: [expect.any(String)] })
})

test('a task that arrives after it was given again is given once', async () => {
  const at = await scene()
  const { assign } = at.given
  let arrive = async () => {}
  vi.spyOn(at.given, 'assign').mockImplementationOnce((...task) => {
    arrive = async () => void (await assign(...task))
    return Promise.reject(new HttpError('got no answer'))
  })
  await at.press(at.giving(1))
  await at.press(at.giving(1))
  await arrive()
  expect([at.told, at.tasks().length]).toEqual([['unsure', 'saved'], 1])
})

test('the level of access is named, and blank instructions are none', async () => {
  const at = await scene()
  at.driver.refuseGrowth('care_level_read_only')
  // Five tools, less the structure of the session.
  await at.press(at.giving(9, { text: '  ' }))
  expect([at.told, at.last().failure]).toEqual([
    ['refused'],
    expect.objectContaining({ isReadOnly: true }),
  ])
  expect(at.tasks().map(({ instructions }) => instructions)).toEqual([null, null, null])
})
