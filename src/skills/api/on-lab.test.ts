/*
 * Runs the real clients against the lab's service and follows whole tasks of a family and a
 * therapist. Each test takes a driver, which looks into or changes the service's side, and clients
 * for one person or two. Answers are lost on purpose before some writes, and the later reads show
 * that the write took effect just once. The steps within a test build on each other, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import { ELHAM, MARYAM, REZA } from '../../../services/testing/people.ts'
import { onLab } from '../testing/on-lab.ts'

const personOf = (childRef: string) => childRef.replace('journey:', '')

/**
 * Narrows the type for the lines that follow and stops the test at the place where a value is
 * missing. Every falsy value counts as missing, 0 and an empty text included.
 */
function there<Value>(value: Value | null | undefined): Value {
  if (!value) throw new Error('the service has none')
  return value
}

test('with their answers lost, an answer counts once and an undo takes back one', async () => {
  const { driver, clientsOf, loseAnswer } = onLab()
  const { skills } = clientsOf(ELHAM)
  const { id } = there(await skills.findProfile(personOf(driver.growth(ELHAM).childRef)))
  // The second round is the proof for the first: it must find 1 asked, not 2, although the answer
  // to the write was lost. After two rounds, the undo must lead from 2 to 1; applied twice, it
  // would give 0.
  for (const asked of [0, 1]) {
    const step = await skills.triageNext(id)
    expect(step.asked).toBe(asked)
    loseAnswer('/triage/answer')
    await skills.answerTriage(id, { ...there(step.question), answer: 'no' })
  }
  loseAnswer('/triage/undo')
  expect(await skills.undoTriage(id)).toMatchObject({ asked: 1 })

  const { branch } = there((await skills.overview(id)).branches.find(({ searching }) => searching))
  const question = there(await skills.baselineNext(id, branch))
  await skills.answerBaseline(id, branch, { ...question, answer: 'yes' })
  expect(driver.growth(ELHAM).entries(question.nodeKey)).not.toEqual([])
})

test('a family reads its path, practises a step, reports it and takes that back', async () => {
  const { driver, clientsOf, loseAnswer } = onLab()
  const { skills } = clientsOf(MARYAM)
  const nika = driver.growth(MARYAM)
  const id = nika.profileId
  expect((await skills.overview(id)).branches).toHaveLength(15)
  expect(await skills.map()).toHaveLength(15)
  expect((await skills.roadmap(id)).milestones).not.toEqual([])
  // The status is kept from before the report, since the end of the test compares the step with it
  // after taking the report back.
  const { nodeKey, branchKey, branchTitle, status } = there((await skills.today(id)).nextSteps[0])
  expect((await skills.branch(branchKey)).title).toBe(branchTitle)

  const practiceKey = there((await skills.node(nodeKey)).practices.pop()).key
  const pick = await skills.addToPlan(id, { nodeKey, practiceKey })
  loseAnswer('/practices/log')
  await skills.logPractice(id, pick)
  expect(await skills.plan(id)).toContainEqual(
    expect.objectContaining({ id: pick.id, doneToday: true, doneThisWeek: 1 }),
  )
  await skills.endPlan(id, pick.id)

  // No answer is lost here, because the retraction needs the entry's number, and an entry that is
  // only found afterwards has none.
  const { seq } = await skills.reportSeen(id, nodeKey)
  expect(nika.status(nodeKey)).not.toBe(status)
  await skills.retract(id, there(seq))
  const { nodes } = await skills.state(id, { branch: branchKey })
  expect(nodes.find(({ key }) => key === nodeKey)?.status).toBe(status)
})

test('a therapist confirms, notes and gives a task, which the family completes', async () => {
  const { driver, clientsOf, loseAnswer } = onLab()
  const therapist = clientsOf(REZA, 'practitioner')
  const { carePlanItems } = clientsOf(MARYAM)
  const { profileId, childRef, grant } = driver.growth(MARYAM)
  const nodeKey = 'motor_7'
  const tool = there((await therapist.skills.node(nodeKey)).tools[0])
  const task = { nodeKey, toolId: tool.id, title: tool.title }
  // A function, so that the same task can be given twice: refused while the grant is for reading
  // only, accepted after the wider one.
  const give = () => therapist.given.assign(childRef, task, 'app-1')
  grant(REZA, { level: 'read' })
  await expect(give()).rejects.toMatchObject({ name: 'CareLevelReadOnlyError' })

  grant(REZA)
  expect(await therapist.skills.listProfiles()).toContainEqual(
    expect.objectContaining({ id: profileId }),
  )
  await therapist.skills.confirmStep(profileId, nodeKey)
  expect(await therapist.skills.ownConfirmations(profileId)).toContain(nodeKey)
  await therapist.skills.addNote(profileId, { nodeKey, text: 'Steady' })
  expect(await therapist.skills.timeline(profileId, nodeKey)).toContainEqual(
    expect.objectContaining({ note: 'Steady' }),
  )

  const { id } = await give()
  loseAnswer(':complete')
  const done = await carePlanItems.complete(personOf(childRef), id, 'Twice', 'app-2')
  expect(done).toMatchObject({ status: 'done', completion: { note: 'Twice' } })
  // The therapist must read the very record that the family's completion returned, so both sides
  // agree although the first answer was lost.
  expect(await therapist.given.list(childRef)).toContainEqual(done)
})
