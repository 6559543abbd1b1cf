/*
 * Runs the feedback API against a scripted service, which is given its replies up front and
 * records the calls. The tests follow a reply on its way to pending feedback, the cases where
 * nothing is pending, and what is sent and thrown for an answer.
 */
import { expect, test } from 'vitest'
import { type Reply, scriptedService } from '#skills/testing/scripted-service.ts'
import { FEEDBACK_RATING_KEYS } from './records.ts'
import { createSessionFeedbackApi, FeedbackGoneError } from './session-feedback-api.ts'

function answering(...replies: Reply[]) {
  const { http, calls } = scriptedService(...replies)
  return { api: createSessionFeedbackApi('/c', http), calls, http }
}

const scope = { clinicId: 'c', patientRef: 'p' }
/**
 * The spaces around each text are there to be trimmed: ` overall? ` is expected as `overall?`.
 */
const ratings = FEEDBACK_RATING_KEYS.map((key) => ({ key, kind: 'rating', text: ` ${key}? ` }))
const item = { sessionId: ' s ', deliveredAt: 'then', serviceName: ' Speech ' }
/**
 * The scale claims 10 and has a label that is a number. The first test expects 1 to 5 and only
 * `Poor`.
 */
const pending = (questions: object[], items: object[]): Reply => [
  200,
  { questionSet: { questions, scale: { max: 10, labels: ['Poor', 2] } }, items },
]

test('asks the four ratings in our order and on our scale, whatever the service says', async () => {
  // Reversed, so the expected order can come only from `FEEDBACK_RATING_KEYS`.
  const questions = [{ key: 'comment', kind: 'text', text: 'More?' }, ...ratings].reverse()
  // The second item has a blank service name and must drop out.
  const { api } = answering(pending(questions, [item, { ...item, serviceName: ' ' }]))
  expect(await api.pending(scope, 'fa')).toEqual({
    questionSet: {
      title: '',
      scale: { min: 1, max: 5, labels: ['Poor'] },
      ratings: FEEDBACK_RATING_KEYS.map((key) => ({ key, text: `${key}?` })),
      comment: { text: 'More?', maxLength: 2000 },
    },
    items: [{ sessionId: 's', deliveredAt: 'then', serviceName: 'Speech', practitionerName: null }],
  })
})

test.each<[string, Reply, object | null]>([
  ['a rating is missing', pending(ratings.slice(0, 3), [item]), null],
  ['no session is left', pending(ratings, [{}]), { items: [] }],
  ['the read fails', [401], null],
])('nothing is pending when %s', async (_, reply, read) => {
  const found = await answering(reply).api.pending(scope, 'en')
  // Keeps null apart from an empty list: with no session left there is still a result, whose items
  // are empty.
  expect(found && { items: found.items }).toEqual(read)
})

test('sends nothing where there is no clinic service', async () => {
  const { http, calls } = answering()
  expect(await createSessionFeedbackApi('', http).pending(scope, 'en')).toBeNull()
  expect(calls).toEqual([])
})

test('sends no blank comment, and tells a session that is gone from a failure', async () => {
  // One reply for each call, in order: 200 for the submit, 409 for the first skip and 500 for the
  // second.
  const { api, calls } = answering([200], [409], [500])
  const given = { overall: 5, manner: 4, clarity: 3, punctuality: 2 }
  await api.submit(scope, 'a/b', given, '  ')
  expect(calls).toEqual([
    {
      request: 'POST /c/v1/family/session-feedback/a%2Fb',
      body: { ...scope, ...given },
      skipRefresh: true,
    },
  ])
  await expect(api.skip(scope, 's')).rejects.toBeInstanceOf(FeedbackGoneError)
  await expect(api.skip(scope, 's')).rejects.toMatchObject({ response: { status: 500 } })
})
