/*
 * Checks the skills client against a scripted service that hands out prepared replies and notes
 * the calls. The first part is about writes: which are sent again, with what body, and which
 * refusals count as results. The rest covers addresses, missing lists, lost access, waiting for a
 * profile and the reading of odd answers. Since each test brings its own replies and calls, none
 * depends on another.
 */
import { describe, expect, test } from 'vitest'
import { systemClock } from '#core/page/clock.ts'
import { type Reply, scriptedService } from '../testing/scripted-service.ts'
import { isProfileInaccessible } from './errors.ts'
import { createSkillsClient, type SkillsClient } from './skills-client.ts'

/**
 * The person is a shared object and the check reads it anew at each call, so a test can change who
 * is signed in while a request is under way.
 */
function answering(...replies: Reply[]) {
  const { http, calls } = scriptedService(...replies)
  const person = { isSame: true }
  return {
    api: createSkillsClient('', http, systemClock, () => () => person.isSame),
    calls,
    person,
  }
}

type Ask = (api: SkillsClient) => Promise<unknown>
/**
 * The const assertion keeps "yes" a literal; widened to string, it would not fit the type of an
 * answer.
 */
const yes = { nodeKey: 'n', questionIndex: 0, answer: 'yes' } as const
const question = { nodeKey: 'n', text: 'Does she?', questionIndex: 0 }

describe('a write', () => {
  // Each row is spread into arguments, hence the double brackets: [[408]] passes the reply [408],
  // a status without a body.
  test.each<Reply[]>([['lost'], [[408]], [[429]], [[503]]])(
    'is sent once more, unchanged, after %j',
    async (first) => {
      const { api, calls } = answering(first, [200, { summary: 'Noted' }])
      expect(await api.answerTriage('p', yes, 8, 'motor')).toMatchObject({ familySummary: 'Noted' })
      expect(calls[0]?.body).toEqual({ ...yes, clientEventId: expect.stringMatching(/^app-/) })
      // Comparing both calls with the first one also compares clientEventId: the repeat must carry
      // the same id, not a fresh one.
      expect(calls).toEqual([calls[0], calls[0]])
    },
  )

  // A row has as many replies as calls are expected. Notes and picks are sent once even after a
  // 503 or a lost answer, which other writes repeat. When the repeat fails as well, its failure is
  // the one reported, here code X. Without a code in the answer, one is made from the status, such
  // as HTTP_400; a failure without any status keeps its own name, HttpError.
  test.each<[string, Ask, Reply[], object]>([
    ['refused', (api) => api.reportSeen('p', 'n'), [[400]], { status: 400, code: 'HTTP_400' }],
    ['in a nameless conflict', (api) => api.answerTriage('p', yes), [[409]], { code: 'HTTP_409' }],
    ['failing twice', (api) => api.retract('p', 1), ['lost', [502, { code: 'X' }]], { code: 'X' }],
    ['of a note', (api) => api.addNote('p', { nodeKey: 'n', text: 't' }), [[503]], { status: 503 }],
    [
      'of a pick',
      (api) => api.addToPlan('p', { nodeKey: 'n', practiceKey: 'a' }),
      ['lost'],
      { name: 'HttpError' },
    ],
  ])('%s is not sent again', async (_, ask, replies, failure) => {
    const { api, calls } = answering(...replies)
    await expect(ask(api)).rejects.toMatchObject(failure)
    expect(calls).toHaveLength(replies.length)
  })

  test('is not repeated for the next person on this device', async () => {
    const { api, calls, person } = answering('lost', [200])
    const write = api.confirmStep('p', 'n')
    // Set before the write is awaited, so the change falls between the first sending and the
    // decision to repeat. The unused 200 would let a repeat succeed, and the test would notice.
    person.isSame = false
    await expect(write).rejects.toThrow('no answer')
    expect(calls).toHaveLength(1)
  })

  // Both undos have the same content, so only the id can tell a second wish from a repeat of the
  // first.
  test('has another id than an equal one before it', async () => {
    const { api, calls } = answering([200], [200])
    await api.undoTriage('p')
    await api.undoTriage('p')
    expect(calls[0]?.body).not.toEqual(calls[1]?.body)
  })

  // These conflicts say that the wanted state is already there or that nothing is left to do, so
  // the caller gets a value. It is the code that decides: a 409 without one is rejected, as shown
  // above.
  test.each<[string, Ask, unknown]>([
    ['TRIAGE_BRANCH_ANSWERED', (api) => api.answerTriage('p', yes), { kind: 'branch_answered' }],
    ['TRIAGE_DONE', (api) => api.answerTriage('p', yes), { kind: 'done' }],
    ['TRIAGE_NOTHING_TO_UNDO', (api) => api.undoTriage('p'), null],
    ['ALREADY_RETRACTED', (api) => api.retract('p', 1), undefined],
  ])('takes %s as a result', async (code, ask, result) => {
    expect(await ask(answering([409, { code }]).api)).toEqual(result)
  })
})

test('an id from the address bar cannot lead to another endpoint', async () => {
  const { api, calls } = answering([200], [404])
  await api.overview('../../x')
  await api.findProfile('a/b')
  // Encoding turns a slash into %2F but leaves dots alone, and a path segment of just ".." would
  // be resolved away. It is therefore refused before anything is sent, which is why only two calls
  // are listed.
  await expect(api.reportSeen('..', 'n')).rejects.toThrow(RangeError)
  expect(calls.map(({ request }) => request)).toEqual([
    'GET /v1/profiles/..%2F..%2Fx',
    'GET /v1/profiles/by-subject/journey:a%2Fb',
  ])
})

test('a reply without its list of profiles does not say that there are none', async () => {
  const list = (body: unknown) => answering([200, body]).api.listProfiles()
  for (const body of [undefined, {}, { items: null }, '<html>']) {
    await expect(list(body)).rejects.toThrow('no list')
  }
  // The counterpart: a list that is there but empty is a valid answer, bare or under `items`.
  expect([await list([]), await list({ items: [] })]).toEqual([[], []])
})

test.each<[Reply, boolean]>([
  [[404], true],
  [[403, { code: 'FORBIDDEN' }], true],
  [[403, { code: 'PROFILE_BRANCH_NOT_GRANTED' }], false],
  [[500], false],
  ['lost', false],
])('whether %j says that the profile is lost: %s', async (reply, isLost) => {
  // The failure goes straight into the predicate, whose answer becomes the awaited value. A lost
  // reply gives false, since it has no status and so never becomes a SkillsApiError.
  expect(await answering(reply).api.state('p').catch(isProfileInaccessible)).toBe(isLost)
})

// The first question goes out at once and the pauses double from 1000 to 8000, which makes five
// questions at most. A 404, a 503, a lost reply and a profile without an id all lead to another
// try; a 403 ends the waiting immediately.
test.each<[string, Reply[], string | undefined, number[]]>([
  [
    'comes last',
    [[404], [404], [200, {}], [503], [200, { id: 'p' }]],
    'p',
    [1000, 2000, 4000, 8000],
  ],
  ['is refused', [[403]], undefined, []],
  ['never comes', ['lost', 'lost', 'lost', 'lost', 'lost'], undefined, [1000, 2000, 4000, 8000]],
  ['is wanted no more', [], undefined, []],
])('waiting for a profile that %s', async (_, replies, id, pauses) => {
  const { api, calls } = answering(...replies)
  const slept: number[] = []
  const sleep = async (ms: number) => void slept.push(ms)
  // Only the row without replies counts as stopped, and it must not send a single request. The
  // sleep merely notes its length, so the test takes no real time.
  const found = await api.waitForProfile('c', { sleep, stopped: () => replies.length === 0 })
  expect([found?.id, slept, calls.length]).toEqual([id, pauses, replies.length])
})

/**
 * Counts as an own confirmation once it has a number and a step. Each further row in the table
 * below spoils one condition: taken back, not retractable, or of another type.
 */
const confirmed = { type: 'assessed', actorRole: 'practitioner', retractable: true }

// Each row holds a name, the request, the raw body and the part of the record that matters. Bodies
// mix good entries with broken ones, so a row shows both the defaults and what is dropped.
test.each<[string, Ask, unknown, object]>([
  [
    'profiles in a record',
    (api) => api.listProfiles(),
    {
      items: [
        null,
        { id: 'a' },
        { id: 'b', myRole: 'practitioner', myLevel: 'log', myBranches: ['motor', 1] },
      ],
    },
    [
      { access: { role: 'guardian', level: 'owner', branches: null } },
      { access: { role: 'practitioner', level: 'log', branches: ['motor'] } },
    ],
  ],
  [
    'an overview',
    (api) => api.overview('p'),
    {
      context: { schooling: '', schoolSupport: [1] },
      branches: [
        { branch: 'b', order: 2, nextNode: 'x', started: false },
        { branch: 'a', order: 1, nextNode: 'x', counts: { achieved: 2, reported: 1 } },
        {},
      ],
    },
    {
      context: null,
      branches: [{ branch: 'a', started: true, achieved: 2, seen: 3 }, { started: false }],
    },
  ],
  [
    'steps with odd fields',
    (api) => api.state('p'),
    {
      nodes: [
        { key: 'n', status: 'new', kind: 'x', typicalAge: { fromMonths: 0 } },
        { title: 't' },
      ],
    },
    { nodes: [{ status: 'unknown', kind: 'ladder', typicalAge: null }] },
  ],
  [
    'a first question',
    (api) => api.triageNext('p', 5),
    { question: { ...question, branchKey: 'b' } },
    { max: 5, question: { branch: 'b', questionIndex: 0, position: 1, max: 8, asker: 'parent' } },
  ],
  [
    'a question whose index is a text',
    (api) => api.triageNext('p'),
    { question: { ...question, questionIndex: '0' } },
    { question: null },
  ],
  [
    'the last question of a branch',
    (api) => api.baselineNext('p', 'b'),
    { question: { ...question, asked: 3, remainingMax: 0, followUp: true } },
    { position: 4, max: 4, followUp: false },
  ],
  [
    'the next question of a branch',
    (api) => api.answerBaseline('p', 'b', yes),
    { next: { ...question, remainingMax: 5 } },
    { next: { position: 1, max: 5 } },
  ],
  [
    'a step without tools',
    (api) => api.node('n'),
    {
      practices: [{ key: 'a', how: 'So' }, { key: 'b' }, {}],
      confirm: ['guardian_with_ai_check', 'guardian', 'teacher'],
    },
    {
      confirm: ['guardian'],
      tools: [
        { id: 'n.a', body: 'So' },
        { id: 'n.b', body: null },
      ],
    },
  ],
  [
    'a step with tools',
    (api) => api.node('n'),
    {
      practices: [{ key: 'a' }],
      tools: [
        { id: 't', title: 'T', type: 'printable' },
        { id: 'u', title: 'U', type: 'game' },
      ],
    },
    { tools: [{ id: 't' }] },
  ],
  [
    'a plan',
    (api) => api.plan('p'),
    { plan: [{ id: 'a', nodeKey: 'n' }, { id: 'b' }] },
    [{ setting: 'home' }],
  ],
  [
    'an empty answer to a write',
    (api) => api.reportSeen('p', 'n'),
    undefined,
    { seq: null, status: null },
  ],
  [
    'a timeline',
    (api) => api.timeline('p'),
    [{ type: 'assessed' }, { seq: 0, type: 'note_added', payload: { text: 'Hi' } }],
    [{ seq: 0, actorRole: 'system', note: 'Hi' }],
  ],
  [
    'own confirmations',
    async (api) => [...(await api.ownConfirmations('p'))],
    [
      { ...confirmed, seq: 1, nodeKey: 'mine' },
      { ...confirmed, seq: 2, nodeKey: 'back', retracted: true },
      { ...confirmed, seq: 3, nodeKey: 'theirs', retractable: false },
      { ...confirmed, seq: 4, nodeKey: 'noted', type: 'note_added' },
    ],
    ['mine'],
  ],
  [
    'a roadmap',
    (api) => api.roadmap('p'),
    {
      milestones: [
        { atMonths: 60, steps: [{ nodeKey: 'b' }] },
        { atMonths: 54, steps: [{}] },
        { atMonths: 48, steps: [{ nodeKey: 'a' }] },
      ],
    },
    { milestones: [{ atMonths: 48 }, { atMonths: 60 }] },
  ],
])('reads %s', async (_, ask, body, record) => {
  // Fields that a row does not name are ignored, but lists must have the same length, so an entry
  // that should have been dropped makes the comparison fail.
  expect(await ask(answering([200, body]).api)).toMatchObject(record)
})
