import { describe, expect, test, vi } from 'vitest'
import { createJourneyClient } from '#account/child/journey-client.ts'
import type { OverviewSection } from '#account/child/records.ts'
import type { Fault } from '../../../services/ground/faults.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import type { TriageAnswer } from '../api/records.ts'
import type { SkillsClient } from '../api/skills-client.ts'
import { onLab } from '../testing/on-lab.ts'
import { createLifeSaver, lifeGroups, picksAfter } from './daily-life.ts'
import { type Asking, createQuestionFlow, type QuestionSource } from './question-flow.ts'
import { branchSource, startingPointSource } from './question-sources.ts'

const BRANCH = 'expressive_language'

/** Begins the questions about a branch or, without one, the starting ones. Elham's child has no answers yet. */
async function asked(branch?: string, who = ELHAM) {
  const { driver, clientsOf } = onLab()
  const { skills } = clientsOf(who)
  const child = driver.growth(who)
  const source: QuestionSource<Asking, { kind: 'done' }> = branch
    ? branchSource(skills, child.profileId, branch)
    : startingPointSource(skills, driver.child(who).id)
  const onFailure = vi.fn()
  const flow = createQuestionFlow(source, onFailure)
  const seeded = child.entries().length
  await flow.start()
  return {
    driver,
    skills,
    flow,
    onFailure,
    view: () => flow.state().view,
    answer: (answer: TriageAnswer) => flow.answer(flow.state().view as Asking, answer),
    /** What the service holds of this screen's answers. */
    held: () =>
      child
        .entries()
        .slice(seeded)
        .map(({ detail }) => detail),
  }
}

const troubles = (write: string): [string, Fault][] => [
  ['is lost twice on its way there', { path: write, lose: 'request', times: 2 }],
  ['arrives, but both replies are lost', { path: write, lose: 'answer', times: 2 }],
  ['arrives, but the read after it fails', { path: '/triage/next', answer: { status: 500 } }],
]

describe.each([
  ['the starting questions', undefined],
  ['a branch', BRANCH],
])('%s', (_, branch) => {
  /** Answers until a "sometimes" would bring a follow-up: around follow-ups, both screens read after a write. */
  async function beforeFollowUp() {
    const scene = await asked(branch)
    const before: TriageAnswer[] = branch ? [] : Array(7).fill('yes')
    for (const answer of before) await scene.answer(answer)
    return { ...scene, before }
  }

  test.each(troubles('/triage/answer'))('an answer that %s counts once', async (_, fault) => {
    const { driver, flow, view, answer, held, before, onFailure } = await beforeFollowUp()
    const question = view()
    driver.fault(fault)
    await answer('sometimes')
    expect(flow.state()).toMatchObject({ view: question, failed: true, unfinished: 'sometimes' })
    expect(onFailure).toHaveBeenCalledOnce()
    await answer('no')
    await flow.previous()

    await answer('sometimes')
    expect(held()).toEqual([...before, 'sometimes'])
    expect(flow.state()).toMatchObject({ view: { question: { followUp: true } }, failed: false })
    await flow.previous()
    expect(held()).toEqual(before)
    expect(flow.state()).toMatchObject({ view: question, earlier: 'sometimes', canGoBack: !branch })
  })

  test.each(troubles('/triage/undo'))('"Previous" that %s takes back one', async (_, fault) => {
    const { driver, flow, view, answer, held, before } = await beforeFollowUp()
    await answer('sometimes')
    const followUp = view()
    await answer('yes')
    driver.fault(fault)
    await flow.previous()
    expect(flow.state()).toMatchObject({ view: { kind: 'done' }, failed: true, canGoBack: true })

    await flow.previous()
    expect(held()).toEqual([...before, 'sometimes'])
    expect(flow.state()).toMatchObject({ view: followUp, earlier: 'yes', canGoBack: true })
  })

  test('a second tap answers nothing, during the first or after it', async () => {
    const { flow, view, held } = await asked(branch)
    const first = view() as Asking
    await Promise.all([flow.answer(first, 'no'), flow.answer(first, 'yes')])
    expect(view().kind).toBe('asking')
    await flow.answer(first, 'no')
    expect(held()).toEqual(['no'])
  })

  test('after a refusal any answer can be given', async () => {
    const { driver, flow, answer, held } = await asked(branch)
    driver.fault({ path: '/triage/answer', answer: { status: 422 } })
    await answer('yes')
    expect(flow.state()).toMatchObject({ failed: true, unfinished: null, canGoBack: false })
    await answer('no')
    expect(held()).toEqual(['no'])
  })

  test('a screen that was closed reads no further', async () => {
    const { skills, flow, answer } = await beforeFollowUp()
    const read = vi.spyOn(skills, 'triageNext')
    const answering = answer('sometimes')
    flow.close()
    await answering
    expect(read).not.toHaveBeenCalled()
  })
})

test('starting questions that are over elsewhere end, with nothing to take back', async () => {
  const { driver, flow, answer } = await asked()
  driver.refuseGrowth('TRIAGE_DONE')
  await answer('yes')
  expect(flow.state()).toMatchObject({ view: { kind: 'done' }, canGoBack: false, failed: false })
})

describe('the search on a branch', () => {
  const searching = () => asked('pragmatics_conversation', MARYAM)

  test('counts an answer once whose replies were lost, and ends as searched', async () => {
    const { driver, flow, view, answer, held } = await searching()
    expect(view()).toMatchObject({ source: 'baseline' })
    driver.fault({ path: '/answer', lose: 'answer', times: 2 })
    await answer('yes')
    await answer('yes')
    expect(held()).toEqual(['yes'])
    expect(flow.state()).toMatchObject({
      view: {
        kind: 'done',
        outcome: 'saved',
        searched: true,
        said: expect.any(String),
        branch: { started: true },
      },
      canGoBack: false,
    })
  })

  test('goes on when somebody else has answered meanwhile', async () => {
    const { driver, skills, view, answer, held } = await searching()
    const { question } = view() as Asking
    const { profileId } = driver.growth(MARYAM)
    await skills.answerBaseline(profileId, question.branch, { ...question, answer: 'yes' })
    await answer('no')
    expect(held()).toEqual(['yes'])
    expect(view()).toMatchObject({ kind: 'done', outcome: 'answered' })
  })

  test('is not shown as done when the first read fails', async () => {
    const { driver, flow, view } = await searching()
    driver.fault({ path: driver.growth(MARYAM).profileId, answer: { status: 500 } })
    await flow.start()
    expect(view().kind).toBe('error')
  })
})

describe('everyday life', () => {
  const section = {
    exclusiveGroups: true,
    groups: [
      { key: 'knows_diagnosis', singleSelect: true, fromAgeYears: 6 },
      { key: 'school_support', singleSelect: false, fromAgeYears: null },
    ],
    catalog: [
      { key: 'knows', group: 'knows_diagnosis' },
      { key: 'speech', group: 'communicates_with' },
      { key: 'signs', group: 'communicates_with' },
      { key: 'nothing', group: 'communicates_with', excludes: ['speech'] },
      { key: 'talk', group: 'communicates_with', mergedInto: 'speech' },
      { key: 'morse', group: 'communicates_with', retired: true },
    ],
  } as OverviewSection

  test.each([
    [4, ['communicates_with']],
    [6, ['communicates_with', 'knows_diagnosis']],
    [null, ['communicates_with', 'knows_diagnosis']],
  ])('at the age of %s asks about %j', (age, keys) => {
    const groups = lifeGroups(section, age)
    expect(groups.map(({ key }) => key)).toEqual(keys)
    expect(groups[0]?.singleSelect).toBe(false)
    expect(groups[0]?.choices.map(({ key }) => key)).toEqual(['speech', 'signs', 'nothing'])
  })

  test.each([
    [true, ['speech'], 'signs', ['signs']],
    [true, ['speech'], 'speech', []],
    [false, ['signs'], 'speech', ['signs', 'speech']],
    [false, ['speech', 'signs'], 'nothing', ['signs', 'nothing']],
  ])('one answer only: %s; %j and a tap on %s give %j', (singleSelect, picks, key, after) => {
    expect(picksAfter(section.catalog, { singleSelect }, picks, key)).toEqual(after)
  })

  function saving() {
    const { driver, clock, config, clientsOf } = onLab()
    const { skills, http } = clientsOf(ELHAM)
    const child = driver.child(ELHAM)
    const journey = createJourneyClient(config.journeyApiBaseUrl, http, clock)
    const saver = createLifeSaver(child.id, { journey, skills, clock, isSamePerson: () => true })
    const held = () =>
      child
        .items('daily_life')
        .map(({ choiceKey }) => choiceKey)
        .sort()
    /** The write of so many from now arrives, and its answer is lost. */
    function loseWrite(number: number) {
      if (number > 1)
        driver.fault({ path: '/profile-items', times: number - 1, delay: Promise.resolve() })
      driver.fault({ path: '/profile-items', lose: 'answer' })
    }
    return { driver, clock, journey, skills, saver, held, loseWrite }
  }

  test('a save that broke half-way goes on, and counts all the steps that it set aside', async () => {
    const { driver, clock, journey, skills, saver, held, loseWrite } = saving()
    const keys = ['schooling_none', 'communicates_with_signs', 'knows_diagnosis_not_yet']
    loseWrite(2)
    await expect(saver.save(keys)).rejects.toThrow()
    await clock.advance(5000)
    const write = vi.spyOn(journey, 'addProfileItem')
    await saver.save(keys)
    expect(write).toHaveBeenCalledTimes(2)
    expect(held()).toEqual([...keys].sort())

    await clock.advance(5000)
    const { branches } = await skills.overview(driver.growth(ELHAM).profileId)
    const setAside = branches.reduce((sum, branch) => sum + branch.notApplicable, 0)
    expect(setAside).toBeGreaterThan(0)
    const rise = saver.recheck()
    await clock.advance(1500)
    expect(await rise).toBe(setAside)
  })

  test('a pick that was written, displaced and picked again is written again', async () => {
    const { saver, held, loseWrite } = saving()
    for (const schooling of ['schooling_none', 'schooling_working']) {
      loseWrite(2)
      await expect(saver.save([schooling, 'communicates_with_signs'])).rejects.toThrow()
    }
    await saver.save(['schooling_none'])
    expect(held()).toEqual(['communicates_with_signs', 'schooling_none'])
  })

  test.each([
    ['two more at once', [3, 5], 2, 1500],
    ['one fewer at the third look', [3, 3, 3, 2], -1, 10_500],
    ['no change', [3, 3, 3, 3], 0, 10_500],
    ['a read that fails', [3, 3], 0, 4500],
    ['nothing to compare with', [], 0, 0],
  ])('the recheck tells of %s', async (_, sums, rise, afterMs) => {
    const clock = createFakeClock(0)
    const left = [...sums]
    const skills = {
      findProfile: async () => (left.length > 0 ? { id: 'p' } : Promise.reject(new Error())),
      overview: async () => ({ branches: [{ notApplicable: left.shift() }] }),
    } as unknown as SkillsClient
    const journey = { addProfileItem: vi.fn() }
    const saver = createLifeSaver('c', { journey, skills, clock, isSamePerson: () => true })
    await saver.save(['speech'])
    const told = saver.recheck().then((change) => [change, clock.now()])
    await clock.advance(20_000)
    expect(await told).toEqual([rise, afterMs])
  })
})
