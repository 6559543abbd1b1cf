/*
 * Runs the peer care client, and the finance client beside it, against canned answers instead of a
 * network. `answering` supplies an HTTP client that gives the same answer to every request and
 * records each call as method, URL and body. The cases check three things: which URL and body go
 * out, how odd answers are read, and which error a failure becomes. `wasRefused` divides those
 * errors into writes that were certainly turned down and writes that may still have gone through.
 */
import { expect, test } from 'vitest'
import { wasRefused } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { createFinanceClient } from '../income/finance-api.ts'
import { answering } from '../testing/answering.ts'
import { isLumethNotListed } from './errors.ts'
import { createLumethClient } from './lumeth-api.ts'
import { normaliseListing } from './normalise.ts'

const clientOf = (data: unknown, status?: number) =>
  createLumethClient('', answering(data, status).http)
/**
 * Both handlers go to one `then`, so what `expect.unreachable` throws is not caught by the second.
 * A call that succeeds by mistake therefore fails the test instead of passing for the failure.
 */
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (failure: unknown) => failure,
  )

test('an id stays one segment, with its verb after it', async () => {
  const { http, calls } = answering({})
  const api = createLumethClient('', http)
  await api.act('a/b:c', 'cancel')
  await expect(api.acceptConnection('')).rejects.toThrow()
  // The list holds one entry, which shows that the rejected `acceptConnection` sent nothing.
  expect(calls).toEqual([['post', '/v1/care-windows/a%2Fb%3Ac:cancel', {}]])
})

// The last column tells whether the write stays in doubt. 403, 404, 409 and 422 are clear
// refusals, while after 408 or 503 the action may have been carried out. The 408 row shows that an
// error of peer care's own can be in doubt too.
test.each([
  [409, undefined, { name: 'LumethConflictError', code: 'conflict' }, false],
  [404, { code: 'gone' }, { name: 'LumethUnavailableError', message: 'gone' }, false],
  [403, {}, { name: 'LumethUnavailableError', message: '' }, false],
  [422, { message: { code: 'window_in_past' } }, { status: 422, code: 'window_in_past' }, false],
  [408, 'timeout', { name: 'LumethRequestError', code: 'bad_request' }, true],
  [503, { code: 'busy' }, { name: 'HttpError' }, true],
])('%i with %j', async (status, body, error, isInDoubt) => {
  const failure = await failureOf(clientOf(body, status).act('w', 'accept'))
  expect(failure).toMatchObject(error)
  expect(wasRefused(failure)).toBe(!isInDoubt)
  expect(isLumethNotListed(failure)).toBe(false)
})

test('an answer that is no list is a failure, but for the history and the notes', async () => {
  const api = clientOf({ message: 'welcome to the proxy' })
  await expect(api.nearby(false)).rejects.toThrow('journey: nearby returned no cards array')
  await expect(api.windows()).rejects.toThrow('journey: care windows did not return a list')
  await expect(api.connections()).rejects.toThrow('journey: connections did not return a list')
  expect([await api.careHistory('p'), await api.compatibility('w')]).toEqual([[], []])
})

test('an empty answer in the place of a record tells nothing, and leaves a write in doubt', async () => {
  const { http } = answering(undefined)
  const [api, finance] = [createLumethClient('', http), createFinanceClient('', http)]
  const span = { startsAt: '', endsAt: '' }
  // Only `clientOf({}).window` gets a record here. It has no id, so it is turned away by that
  // check and not for being empty.
  const calls = [
    api.lumeth('p'),
    api.setLumeth('p', false),
    api.requestConnection('p'),
    api.sharedProfile('p'),
    api.saveHost(normaliseListing({})),
    api.host('u'),
    api.submitVerification('credential', ['a']),
    api.requestWindow({ ...span, hostUid: 'u', personId: 'p', note: '', sections: [] }),
    api.window('w'),
    clientOf({}).window('w'),
    api.careCard('w'),
    finance.income(),
    finance.requestWithdrawal(100_000),
  ]
  // A call that resolves gives true, so an answer taken for a success fails the comparison just as
  // a refusal would.
  const refused = await Promise.all(calls.map((call) => call.then(() => true, wasRefused)))
  expect(refused).toEqual(calls.map(() => false))
})

test('only a missing listing reads as none', async () => {
  expect([await clientOf({}, 404).myHost(), await clientOf(undefined).myHost()]).toEqual([
    null,
    null,
  ])
  await expect(clientOf({}, 500).myHost()).rejects.toBeInstanceOf(HttpError)
})

test('a listing goes back without what the service has made of it', async () => {
  const { http, calls } = answering({
    complete: true,
    whoIsHome: { otherChildren: [{ age: 0 }, { age: '4' }, { age: 7 }] },
  })
  const api = createLumethClient('', http)
  const listing = await api.myHost()
  // An age of 0 and an age sent as the text '4' both drop out, and only the number 7 stays.
  expect(listing?.whoIsHome.otherChildren).toEqual([{ age: 7 }])
  expect((await api.host('u')).whoIsHome).not.toHaveProperty('adults')
  if (listing) await api.saveHost(listing)
  // The two reads come first, so the save is `calls[2]`, and its third item is the body.
  expect(calls[2]?.[2]).toHaveProperty('listingPaused')
  expect(calls[2]?.[2]).not.toHaveProperty('complete')
})

test('odd cards are read with their defaults', async () => {
  // 'pending' is no known connection and reads as 'none', yet `c1` is kept, because the id is
  // dropped only when the service itself sent 'none', as it does for `c2`. The second name starts
  // with a right-to-left override, which is removed.
  const cards = [
    { connection: 'pending', connectionId: 'c1', distanceBand: 'next_door', reasons: [...'abcde'] },
    {
      connection: 'none',
      connectionId: 'c2',
      parentName: '\u202eSara',
      host: { price: { kind: 'gift', amountToman: 5 } },
    },
  ]
  expect(await clientOf({ cards }).nearby(false)).toMatchObject({
    radiusKm: 8,
    cards: [
      {
        connection: 'none',
        connectionId: 'c1',
        distanceBand: 'same_city',
        reasons: [...'abc'],
        host: null,
      },
      {
        connectionId: null,
        parentName: 'Sara',
        host: { price: { kind: 'free', amountToman: null } },
      },
    ],
  })
})

test('a connection never opens medication and safety notes; the care card does', async () => {
  const api = clientOf({ sections: ['medication', 'watch_out', 'likes'].map((key) => ({ key })) })
  expect((await api.sharedProfile('p')).sections).toEqual([{ key: 'likes', items: [] }])
  expect((await api.careCard('w')).sections).toHaveLength(3)
})

test.each([
  [{}, 'unknown', []],
  [{ medicationStatus: 'none_declared' }, 'none_declared', []],
  [
    { medication: [{ times: { times: ['08:00'] } }, { times: ['20:00'] }] },
    'listed',
    ['08:00', '20:00'],
  ],
])('a care card of %j', async (card, status, times) => {
  // The times may come as a plain list or one level deeper under `times`, and both shapes give the
  // same flat list.
  const { medicationStatus, medicationTimes } = await clientOf(card).careCard('w')
  expect([medicationStatus, medicationTimes.flatMap((one) => one.times)]).toEqual([status, times])
})

// Status and code must both match: 409 with another code, or the right code with 500, stays an
// `HttpError`. The code is also found when it is nested under `message`.
test.each([
  [409, { message: { code: 'insufficient' } }, 'WithdrawalRefusedError'],
  [409, { code: 'frozen' }, 'HttpError'],
  [500, { code: 'insufficient' }, 'HttpError'],
])('a withdrawal that is answered with %i and %j', async (status, body, name) => {
  const finance = createFinanceClient('', answering(body, status).http)
  await expect(finance.requestWithdrawal(1)).rejects.toMatchObject({ name })
})
