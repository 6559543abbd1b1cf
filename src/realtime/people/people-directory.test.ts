/*
 * Runs the directory over a real HTTP client whose fetch is scripted, so query clean-up, filtering
 * and the retry are checked through actual requests. One fake clock serves both the client and the
 * directory's pause, so the retry happens only when a test advances it.
 */
import { expect, it } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createPeopleDirectory } from './people-directory.ts'

const clock = createFakeClock()

/** A directory whose service gives these answers, and the queries that it was asked. */
function directoryAnswering(...answers: [status: number, body: unknown][]) {
  // A lookup leaves null here, because its URL carries no q parameter.
  const asked: (string | null)[] = []
  const fetch = async (input: unknown) => {
    asked.push(new URL(String(input)).searchParams.get('q'))
    // Answers are used up in order; a request beyond them gets a 500, so an unplanned search
    // fails.
    const [status, body] = answers.shift() ?? [500, null]
    return Response.json(body, { status })
  }
  const session = { storedToken: () => 'token', refreshAccessToken: async () => 'token' }
  const http = createHttpClient(fetch as typeof globalThis.fetch, session, clock)
  return { asked, directory: createPeopleDirectory(http, clock, 'http://chat.test') }
}

const sara = { userId: 'usr_1', username: 'sara', name: 'Sara' }

it.each([
  ['@@ab', null],
  ['ab ', null],
  ['\u200cا\u064bب\u200c', null],
  [' @سا\u200cرا', 'سا\u200cرا'],
])('asks for %j only when it says enough', async (text, query) => {
  const { asked, directory } = directoryAnswering([200, { results: [sara] }])
  expect(await directory.search(text)).toHaveLength(query === null ? 0 : 1)
  expect(asked).toEqual(query === null ? [] : [query])
})

it('keeps only people with an id', async () => {
  const results = [{ name: 'Nobody' }, { userId: 'usr_2' }, sara]
  const { directory } = directoryAnswering([200, { results }])
  expect(await directory.search('sara')).toEqual([
    { uid: 'usr_2', username: undefined, displayName: null },
    { uid: 'usr_1', username: 'sara', displayName: 'Sara' },
  ])
})

it('asks a busy service once more, and then gives up', async () => {
  const busy: [number, unknown] = [429, {}]
  const patient = directoryAnswering(busy, [200, { results: [sara] }])
  const found = patient.directory.search('sara')
  await clock.advance(1199)
  expect(patient.asked).toHaveLength(1)
  await clock.advance(1)
  expect(await found).toHaveLength(1)

  // The third answer would succeed but must stay unused, since a second 429 goes straight to the
  // caller.
  const refused = directoryAnswering(busy, busy, [200, { results: [sara] }])
  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // comes.
  const failure = expect(refused.directory.search('sara')).rejects.toThrow('429')
  await clock.advance(1200)
  await failure
})

it('knows nobody whom the service does not know', async () => {
  const { directory } = directoryAnswering([404, {}], [200, sara])
  expect(await directory.lookup('usr_9')).toBeNull()
  expect(await directory.lookup('usr_1')).toMatchObject({ uid: 'usr_1' })
})
