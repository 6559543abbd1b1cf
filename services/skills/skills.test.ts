/*
 * Runs the skills service inside a lab, calling its routes as different people and comparing the
 * replies with the standing that the lab's driver reports. Time is moved by hand through the fake
 * clock, so waiting periods and day changes can be tested exactly. Many expected counts and step
 * keys come from the seeded entries, so a change to the seed can break tests here without any
 * change in the routes.
 */
import { randomUUID } from 'node:crypto'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, REZA, SARA } from '../testing/people.ts'

let clock: FakeClock
let lab: Lab

// Tests write freely, so each gets its own lab and clock.
beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

// A test fails here if the lab has gathered complaints, even when its own expectations held. The
// check comes before the lab is closed.
afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

/**
 * `child` picks whose growth is opened and `phone` who is calling. With one argument they are the
 * same person, which is how a guardian looks at their own child. The persona also settles how an
 * assessment is said to have been made: observed in a clinic, or reported from home.
 */
function at(child: string, phone = child, apc?: 'practitioner') {
  const { profileId } = lab.driver.growth(child)
  const call = callerAt(lab, `${lab.config.skillsApiBaseUrl}/v1/profiles/${profileId}`, phone, apc)
  // Every post gets a fresh id, so that two calls count as two writes. The body is spread last,
  // which lets a test pass its own id and send the same write twice.
  const post = (path: string, body: object = {}) =>
    call('POST', path, { clientEventId: `app-${randomUUID()}`, ...body })
  const way = apc
    ? { method: 'observation', setting: 'clinic' }
    : { method: 'report', setting: 'home' }
  return {
    call,
    post,
    get: (path: string) => call('GET', path),
    assess: (nodeKey: string) => post('/assess', { nodeKey, verdict: 'achieved', ...way }),
  }
}

const answering = (question: { nodeKey: string; questionIndex: number }, answer: string) => ({
  nodeKey: question.nodeKey,
  questionIndex: question.questionIndex,
  answer,
})

it('makes a profile, and sets steps aside, a moment after the journey has heard', async () => {
  const journey = callerAt(lab, `${lab.config.journeyApiBaseUrl}/v1/persons`, SARA)
  const skills = callerAt(lab, `${lab.config.skillsApiBaseUrl}/v1/profiles`, SARA)
  const child = { firstName: 'رها', lastName: 'کاویانی', dateOfBirth: '2018-01-01', sex: 'girl' }
  const { id } = await journey('POST', '', child)
  // The profile isn't there at once: the skills side follows the journey with a delay, which the
  // clock has to pass.
  expect(await skills('GET', `/by-subject/journey:${id}`)).toMatchObject({ http: 404 })
  await clock.advance(2000)
  expect(await skills('GET', `/by-subject/journey:${id}`)).toMatchObject({ displayName: 'رها' })

  const choice = { sectionKey: 'daily_life', choiceKey: 'schooling_home_schooling' }
  await journey('POST', `/${id}/profile-items`, choice)
  // Read before the clock moves, to show that the change comes from hearing the choice and not
  // from the child's age.
  expect(lab.driver.growth(SARA).status('fine_motor_8')).not.toBe('not_applicable')
  await clock.advance(2000)
  expect(lab.driver.growth(SARA).status('fine_motor_8')).toBe('not_applicable')
  expect((await at(SARA).get('')).context.schooling).toBe('home_schooling')
})

it('asks eight starting questions and their follow-ups, counts each once, and undoes them', async () => {
  const { get, post } = at(ELHAM)
  const untouched = await get('')
  let { question } = await get('/triage/next?max=8')
  // The id is fixed here so that the same answer can be sent twice. The repeat must return the
  // first reply, while the same question under a new id is a conflict.
  const first = { ...answering(question, 'sometimes'), clientEventId: `app-${randomUUID()}` }
  const reply = await post('/triage/answer?max=8', first)
  expect(await post('/triage/answer?max=8', first)).toEqual(reply)
  expect(await post('/triage/answer?max=8', answering(question, 'yes'))).toMatchObject({
    code: 'TRIAGE_BRANCH_ANSWERED',
  })

  question = reply.next
  for (const [index, answer] of ['dont_know', 'no', 'yes', 'yes', 'yes', 'yes', 'yes'].entries()) {
    expect(question).toMatchObject({ position: index + 2, followUp: false })
    question = (await post('/triage/answer?max=8', answering(question, answer))).next
  }
  // Only the "sometimes" from the start leaves a follow-up; the "no" given second does not.
  expect(question).toMatchObject({ followUp: true, nodeKey: first.nodeKey })
  expect((await get('/triage/next?max=8')).pending).toEqual([question.branch])
  expect((await post('/triage/answer?max=8', answering(question, 'yes'))).done).toBe(true)
  // A "yes" to a follow-up records the step as emerging, so it remains the next one to work on.
  expect(lab.driver.growth(ELHAM).branch(question.branch)?.nextNode).toBe(first.nodeKey)

  // Undoing takes the follow-up first and brings back the very same question. Eight more undos
  // then lower the count from 7 to 0.
  expect((await post('/triage/undo?max=8')).question).toEqual(question)
  for (let left = 8; left > 0; left--)
    expect((await post('/triage/undo?max=8')).asked).toBe(left - 1)
  expect(await post('/triage/undo?max=8')).toMatchObject({ code: 'TRIAGE_NOTHING_TO_UNDO' })
  // The whole profile must equal what it was before the first answer, so no trace of the round may
  // remain in the standing.
  expect(await get('')).toEqual(untouched)
})

it('searches down a branch, and asks an unknown one again later', async () => {
  const { get, post } = at(MARYAM)
  const nika = lab.driver.growth(MARYAM)
  const search = '/baseline/pragmatics_conversation'
  // The seed's "no" on this branch has left a search open, so there is a question without any
  // preparation.
  const { question } = await get(`${search}/next`)
  const { next } = await post(`${search}/answer`, answering(question, 'no'))
  expect(next).toMatchObject({ asked: 1, remainingMax: 1 })
  // A "yes" ends the search. The step just confirmed becomes the one reached, and the step denied
  // before it is next.
  expect((await post(`${search}/answer`, answering(next, 'yes'))).next).toBeNull()
  expect(nika.branch('pragmatics_conversation')).toMatchObject({
    searching: false,
    reachedNode: next.nodeKey,
    nextNode: question.nodeKey,
  })

  const query = '?max=8&branch=relationships_safety'
  const unasked = (await get(`/triage/next${query}`)).question
  await post(`/triage/answer${query}`, answering(unasked, 'dont_know'))
  expect((await get(`/triage/next${query}`)).question).toBeNull()
  // Exactly ten seconds are enough, because the resting time is compared strictly.
  await clock.advance(10_000)
  expect((await get(`/triage/next${query}`)).question).toEqual(unasked)
})

it('lets each take back their own word, and shows what was before', async () => {
  const [maryam, elham] = [at(MARYAM), at(MARYAM, ELHAM, 'practitioner')]
  const nika = lab.driver.growth(MARYAM)
  const step = 'expressive_language_5'
  // The practitioner has an emerging entry on this step in the seed, and the guardian's word
  // leaves it at reported. The same assessment on dressing_hygiene_3, in a branch with no
  // practitioner entries, gives achieved.
  const seen = await maryam.assess(step)
  expect(seen.status).toBe('reported')
  expect(seen.familySummary).toMatch(/: شما دیده\u200cاید\.$/)
  expect((await maryam.assess('dressing_hygiene_3')).status).toBe('achieved')
  const { seq: eventSeq } = await elham.assess(step)
  expect(nika.status(step)).toBe('achieved')

  // The timeline starts with the newest, so the practitioner's entry comes first and is not the
  // guardian's to take back.
  const { list } = await maryam.get(`/timeline?node=${step}&limit=2`)
  expect(list).toMatchObject([{ seq: eventSeq, retractable: false }, { retractable: true }])
  expect((await maryam.post('/retract', { eventSeq })).http).toBe(422)
  await elham.post('/retract', { eventSeq })
  // This post carries a new id, so it is a second attempt and not a repeat of the first, and gets
  // an error.
  expect(await elham.post('/retract', { eventSeq })).toMatchObject({ code: 'ALREADY_RETRACTED' })
  // Each retraction uncovers the layer beneath: first the guardian's report, then the seeded
  // emerging entry.
  expect(nika.status(step)).toBe('reported')
  await maryam.post('/retract', { eventSeq: seen.seq })
  expect(nika.status(step)).toBe('emerging')
})

it('counts a practice for today until it is taken back or the day is over', async () => {
  const { call, get, post } = at(MARYAM, AMIR)
  const pick = { nodeKey: 'motor_6', practiceKey: 'play', setting: 'home' }
  const { id } = await call('POST', '/plan', pick)
  const today = async () =>
    (await get('/today')).practices.find((one: { id: string }) => one.id === id)
  // The log is taken back at once, so neither the day nor the week may count it.
  await post('/retract', { eventSeq: (await post('/practices/log', pick)).seq })
  expect(await today()).toMatchObject({ doneToday: false, doneThisWeek: 0 })
  await post('/practices/log', pick)
  expect(await today()).toMatchObject({ doneToday: true })
  // One full day later the practice no longer belongs to today but still counts in the week.
  await clock.advance(24 * 60 * 60 * 1000)
  expect(await today()).toMatchObject({ doneToday: false, doneThisWeek: 1 })
  await post(`/plan/${id}/end`)
  expect(await today()).toBeUndefined()
})

it('holds everybody to their persona, level and branches', async () => {
  const nika = lab.driver.growth(MARYAM)
  const reza = at(MARYAM, REZA, 'practitioner')
  // Three ways of having no access: a practitioner without a grant, a guardian of another child,
  // and someone whose grant holds only in the practitioner persona. They get the same 404, which
  // doesn't reveal that the profile exists.
  for (const stranger of [reza, at(MARYAM, SARA), at(MARYAM, ELHAM)]) {
    expect((await stranger.get('')).http).toBe(404)
  }
  nika.grant(REZA, { level: 'log', branches: ['motor'] })
  expect((await reza.get('')).branches).toMatchObject([{ branch: 'motor' }])
  // The raw text of each reply is searched, so a branch outside the grant can't slip through in a
  // nested field or a title key.
  for (const path of ['/state', '/today', '/plan', '/timeline?limit=200', '/triage/next?max=8']) {
    expect(JSON.stringify(await reza.get(path))).not.toMatch(/_language|cognition/)
  }
  expect((await reza.get('/state?branch=fine_motor')).code).toBe('PROFILE_BRANCH_NOT_GRANTED')
  // The level 'log' is enough for a note but not for an assessment, even on the granted branch.
  expect((await reza.assess('motor_6')).code).toBe('PROFILE_FORBIDDEN')
  expect((await reza.call('POST', '/notes', { nodeKey: 'motor_6', text: 'خوب' })).http).toBe(200)
  nika.withdraw(REZA)
  expect((await reza.get('/state')).http).toBe(404)
})

it('seeds a branch of every kind, and stretches the map for a benchmark', async () => {
  const { get } = at(MARYAM)
  const { branch } = lab.driver.growth(MARYAM)
  // Follows from the seed: steps 1 to 3 confirmed by the practitioner, step 4 reported by the
  // guardian, step 5 emerging and therefore next.
  expect(branch('expressive_language')).toMatchObject({
    counts: { achieved: 3, reported: 1, emerging: 1 },
    nextNode: 'expressive_language_5',
  })
  expect(branch('communication_foundations')).toMatchObject({
    counts: { achieved: 5 },
    stepCount: 5,
  })
  expect(branch('work_readiness')).toMatchObject({ counts: { not_due: 5 }, stepCount: 5 })
  expect(branch('relationships_safety')?.started).toBe(false)
  expect(branch('pragmatics_conversation')?.searching).toBe(true)
  expect((await get('/triage/next?max=8')).pending).toEqual(['cognition_executive'])
  expect((await get('/roadmap?horizonMonths=72')).milestones[0].label).toBe('۷ سالگی')
  lab.driver.useLargeMap()
  expect((await get('/state')).nodes).toHaveLength(600)
})

it('tells the journey how a child talks, until it is taken back or the family says otherwise', async () => {
  const personId = lab.driver.growth(ELHAM).childRef.replace('journey:', '')
  const journey = callerAt(lab, `${lab.config.journeyApiBaseUrl}/v1/persons/${personId}`, ELHAM)
  async function said() {
    const { talks, talksRecordedBy } = (await journey('GET', '/profile')).abilities
    return `${talks} by ${talksRecordedBy}`
  }
  const { assess, post } = at(ELHAM)
  // The family's word is set first, so there is something to fall back on when the assessment is
  // retracted.
  await journey('PATCH', '', { talks: 'no_words' })
  const { seq } = await assess('expressive_language_6')
  expect(await said()).toBe('sentences by skills')
  await post('/retract', { eventSeq: seq })
  expect(await said()).toBe('no_words by family')

  await assess('expressive_language_2')
  // Changing only the name must not count as the family speaking about talking.
  await journey('PATCH', '', { firstName: 'آرش' })
  expect(await said()).toBe('few_words by skills')
  // Once the family has spoken after the skills side did, a further assessment no longer replaces
  // their word.
  await journey('PATCH', '', { talks: 'sentences' })
  await assess('expressive_language_3')
  expect(await said()).toBe('sentences by family')
})

it('names a therapist in their entries as the family has named them', async () => {
  // The label given with the connection is what the family's summary must show, not the name on
  // the therapist's account.
  lab.driver.care.connect(REZA, MARYAM, { level: 'confirm', label: 'آقای رضا' })
  await at(MARYAM, REZA, 'practitioner').assess('motor_6')
  const { list } = await at(MARYAM).get('/timeline?node=motor_6&limit=1')
  expect(list[0].familySummary).toMatch(/: آقای رضا تأیید کرد\.$/)
})
