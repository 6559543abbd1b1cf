import { expect, test } from 'vitest'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import type { Attempt } from '../api/checked-write.ts'
import { normalisePlanPractice } from '../api/normalise.ts'
import { onLab } from '../testing/on-lab.ts'
import {
  assignOnce,
  assignProblemOf,
  endOfDayIso,
  giveTasks,
  splitSessionProtocol,
} from './practitioner/give-tasks.ts'
import { addNoteOnce, stepWrites } from './writes.ts'

const nodeKey = 'expressive_language_7'
const first: Attempt = { isInDoubt: false, isSamePerson: () => true }
const again: Attempt = { ...first, isInDoubt: true }

function scene() {
  const { driver, clientsOf } = onLab()
  const nika = driver.growth(MARYAM)
  const { profileId, childRef } = nika
  const place = { profileId, branch: 'expressive_language', nodeKey }
  const mother = clientsOf(MARYAM).skills
  const therapist = clientsOf(ELHAM, 'practitioner')
  const family = stepWrites(mother, place)
  const ofStep = <One extends { nodeKey: string | null }>(all: One[]) =>
    all.filter((one) => one.nodeKey === nodeKey)

  async function give(attempt: Attempt, count: number, known: string[] = [], text = ' هر روز ') {
    const { tools } = await therapist.skills.node(nodeKey)
    const chosen = splitSessionProtocol(tools, nodeKey).assignable.slice(0, count)
    const assign = assignOnce(therapist.given, attempt, known)
    return giveTasks(assign, childRef, nodeKey, chosen, endOfDayIso('2099-03-01'), text)
  }

  return {
    driver,
    nika,
    family,
    give,
    confirm: stepWrites(therapist.skills, place).confirm,
    note: (attempt: Attempt, sentAfter = -1) =>
      addNoteOnce(therapist.skills, attempt, profileId, { nodeKey, text: 'خوب بود' }, sentAfter),
    plan: async () => ofStep(await mother.plan(profileId)),
    tasks: async () => ofStep(await therapist.given.list(childRef)),
  }
}

type Scene = ReturnType<typeof scene>

const entries = ({ nika }: Scene) => nika.entries(nodeKey)
const WRITES: {
  name: string
  path: string
  /** How often the client sends it by itself. */
  times: number
  read: string
  write(at: Scene, attempt: Attempt): Promise<{ kind: string }>
  made(at: Scene): unknown[] | Promise<unknown[]>
}[] = [
  {
    name: 'a report',
    path: '/assess',
    times: 2,
    read: '/state',
    made: entries,
    write: (at, attempt) => at.family.reportSeen(attempt),
  },
  {
    name: 'a confirmation',
    path: '/assess',
    times: 2,
    read: '/state',
    made: entries,
    write: (at, attempt) => at.confirm(attempt),
  },
  {
    name: 'a practice',
    path: '/plan',
    times: 1,
    read: '/plan',
    made: (at) => at.plan(),
    write: (at, attempt) => at.family.addToPlan(attempt, 'play'),
  },
  {
    name: 'a note',
    path: '/notes',
    times: 1,
    read: '/timeline',
    made: entries,
    write: (at, attempt) => at.note(attempt),
  },
  {
    name: 'a task',
    path: '/plan/items',
    times: 1,
    read: '/plan',
    made: (at) => at.tasks(),
    write: async (at, attempt) => assignProblemOf(await at.give(attempt, 1)) ?? { kind: 'saved' },
  },
]

const CASES = [
  { lose: 'answer', failedReads: 0, outcomes: ['saved'] },
  { lose: 'request', failedReads: 0, outcomes: ['failed', 'saved'] },
  { lose: 'answer', failedReads: 2, outcomes: ['unsure', 'unsure', 'saved'] },
  { lose: 'request', failedReads: 1, outcomes: ['unsure', 'saved'] },
] as const

test.each(WRITES.flatMap((write) => CASES.map((how) => ({ ...write, ...how }))))(
  '$name whose $lose is lost, with $failedReads reads failing, is made once: $outcomes',
  async ({ path, times, lose, read, failedReads, outcomes, write, made }) => {
    const at = scene()
    const before = (await made(at)).length
    at.driver.fault({ method: 'POST', path, times, lose })
    if (failedReads)
      at.driver.fault({ method: 'GET', path: read, times: failedReads, lose: 'request' })
    for (const [index, kind] of outcomes.entries()) {
      expect((await write(at, index === 0 ? first : again)).kind).toBe(kind)
    }
    expect(await made(at)).toHaveLength(before + 1)
  },
)

test('nothing more is asked or written once somebody else has signed in', async () => {
  const { driver, family, plan } = scene()
  const gone = { isSamePerson: () => false }
  expect((await family.addToPlan({ ...again, ...gone }, 'play')).kind).toBe('failed')
  expect(await plan()).toEqual([])
  driver.fault({ method: 'POST', path: '/plan', lose: 'answer' })
  expect((await family.addToPlan({ ...first, ...gone }, 'play')).kind).toBe('failed')
})

test('when only one of two practices leaves the plan, that is said, and the next try ends the other', async () => {
  const { driver, nika, family, plan } = scene()
  nika.addToHomePlan(nodeKey)
  const second = nika.addToHomePlan(nodeKey)
  const shown = await plan()
  driver.fault({ path: `/${second}/end`, times: 2, answer: { status: 500 } })
  expect((await family.removeFromPlan(first, shown)).kind).toBe('partly')
  expect((await family.removeFromPlan(again, shown)).kind).toBe('saved')
  expect(await plan()).toEqual([])
  // As for the other parent, whose sheet still shows both.
  expect((await family.removeFromPlan(first, shown)).kind).toBe('saved')
})

test('an earlier note or task with the same words is not taken for one that was lost', async () => {
  const { driver, nika, note, give, tasks } = scene()
  await note(first)
  await give(first, 1)
  driver.fault({ method: 'POST', path: /notes|items/, times: 2, lose: 'request' })
  expect((await note(first, nika.entries(nodeKey).at(-1)?.seq)).kind).toBe('failed')
  const known = (await tasks()).map(({ id }) => id)
  expect(assignProblemOf(await give(first, 1, known))).toEqual({ kind: 'failed' })
})

test('each of several tasks has its own outcome, and the level of access is named', async () => {
  const { driver, give } = scene()
  driver.fault({ method: 'POST', path: '/plan/items', answer: { status: 422 } })
  const result = await give(first, 3)
  const titles = result.failed.map(({ tool }) => tool.title)
  expect(assignProblemOf(result)).toEqual({ kind: 'partial', given: 2, titles })
  expect(result.given[0]?.item).toMatchObject({
    instructions: 'هر روز',
    dueAt: new Date(2099, 2, 1, 23, 59, 59, 999).toISOString(),
  })

  driver.refuseGrowth('care_level_read_only')
  const refused = await give(first, 9, [], '  ')
  expect(assignProblemOf(refused)).toEqual({ kind: 'readOnly' })
  // Five tools, less the refused one and the structure of the session.
  expect(refused.given.map(({ item }) => item.instructions)).toEqual([null, null, null])
})

test('a practice that is added without being told back is read from the plan', async () => {
  const { driver, clientsOf } = onLab()
  const { skills } = clientsOf(MARYAM)
  const addToPlan: typeof skills.addToPlan = (...asked) =>
    skills.addToPlan(...asked).then(() => normalisePlanPractice(undefined))
  const { profileId } = driver.growth(MARYAM)
  const writes = stepWrites({ ...skills, addToPlan }, { profileId, nodeKey })

  expect(await writes.addToPlan(first, 'play')).toMatchObject({
    kind: 'saved',
    result: [{ nodeKey, practiceKey: 'play' }],
  })
})
