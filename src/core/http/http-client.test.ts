/*
 * Runs the HTTP client against a lab of services on a fake clock. Before each test a fresh lab,
 * tab and client are built and one person is signed in. A test then sets up faults, sends calls
 * and moves the clock by hand, since a delayed answer or a timeout comes only when time advances.
 * What went over the wire is judged by `calls`.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { createFakeDevice, type FakeTab } from '../session/testing/fake-device.ts'
import { createHttpClient, type HttpClient, type HttpError } from './http-client.ts'

let clock: FakeClock
let lab: Lab
let tab: FakeTab
let http: HttpClient
let calls: string[]
let preferences: string

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  calls = []
  // The tab and the client share this fetch, so a token refresh is recorded beside the calls that
  // caused it. Only the last part of the path is kept: "/v1/preferences" becomes "preferences".
  const counting: typeof fetch = (input, init) => {
    calls.push(new URL(String(input)).pathname.split('/').pop() ?? '')
    return lab.fetch(input as string, init)
  }
  tab = createFakeDevice(counting, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(MARYAM)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  http = createHttpClient(counting, tab, clock)
  preferences = `${lab.config.notificationBaseUrl}/v1/preferences`
})

afterEach(() => lab.close())

it('answers refused tokens with one refresh and a replay of each call, late ones included', async () => {
  lab.driver.expireAccessTokens()
  lab.driver.fault({ path: '/v1/preferences', delay: 5000 })
  const late = http.get(preferences)
  // Lets the late call go out and take the delay before the other three are sent, which are then
  // answered without the clock moving.
  await clock.settle()
  const answers = await Promise.all([1, 2, 3].map(() => http.get(preferences)))
  await clock.advance(5000)
  expect([...answers, await late].map((answer) => answer.status)).toEqual([200, 200, 200, 200])
  expect(calls.filter((name) => name === 'refresh')).toHaveLength(1)
  // Four first tries, one refresh and four replays. The late call's 401 arrives when the token is
  // already renewed, so it needs no refresh of its own.
  expect(calls).toHaveLength(9)
})

it('does not repeat a call with an own token for somebody else', async () => {
  // This token belongs to another person than the tab's session; a replay with the session's token
  // would make the call in the wrong name.
  const headers = { Authorization: `Bearer ${lab.driver.signIn('+989121110002').access_token}` }
  lab.driver.fault({ path: '/v1/preferences', answer: { status: 401 } })
  const refused = http.get(preferences, { headers })
  await expect(refused).rejects.toMatchObject({ response: { status: 401 } })
  expect(calls).toEqual(['preferences'])
})

it('does not repeat the call of one person as the next', async () => {
  lab.driver.expireAccessTokens()
  lab.driver.fault({ path: '/v1/preferences', delay: 5000 })
  // Caught at once, because the rejection comes while the clock advances, before anybody awaits
  // it.
  const late = http.get(preferences).catch((error) => error)
  await clock.settle()
  await tab.logout()
  const next = lab.driver.signIn('+989121110002')
  tab.applyLoginSession({ accessToken: next.access_token, refreshToken: next.refresh_token })
  await clock.advance(5000)
  expect(await late).toMatchObject({ response: { status: 401 } })
  expect(calls.filter((name) => name === 'preferences')).toHaveLength(1)
})

it('passes on what a new token does not help', async () => {
  const refused = { path: '/v1/preferences', answer: { status: 401 } }
  // Refuses both the first try and its replay. The replay's failure is passed straight on, so
  // there is no second refresh.
  lab.driver.fault({ ...refused, times: 2 })
  await expect(http.get(preferences)).rejects.toMatchObject({ response: { status: 401 } })
  expect(calls).toEqual(['preferences', 'refresh', 'preferences'])

  lab.driver.fault(refused)
  const unchanged = http.get(preferences, { skipRefresh: true })
  await expect(unchanged).rejects.toMatchObject({ response: { status: 401 } })
  // The three calls from before and a single new one: neither a refresh nor a replay followed.
  expect(calls).toHaveLength(4)
})

it('signs out when the refresh is refused for good, and stays when it may pass', async () => {
  lab.driver.expireAccessTokens()
  lab.driver.fault({ path: '/auth/token/refresh', answer: { status: 502, body: '<h1>Bad</h1>' } })
  // The status sits on the error itself, not under `response`: what the caller gets is the
  // refresh's failure, not the 401 that led to it.
  await expect(http.get(preferences)).rejects.toMatchObject({ status: 502 })
  await clock.settle()
  expect(tab.state().isAuthenticated).toBe(true)

  // With no live refresh token left, the refusal is final, and the session must end.
  for (const token of lab.driver.liveRefreshTokens(MARYAM)) lab.driver.revokeRefreshToken(token)
  await expect(http.get(preferences)).rejects.toMatchObject({ status: 401 })
  await clock.settle()
  expect(tab.state().isAuthenticated).toBe(false)
})

it('gives up after its time, without an answer', async () => {
  lab.driver.fault({ path: '/v1/preferences', delay: 60_000 })
  const failure = http.get(preferences).catch((error: HttpError) => error)
  // Exactly the client's default limit, well short of the 60 seconds that the answer would take.
  await clock.advance(20_000)
  expect(await failure).toMatchObject({ name: 'HttpError', response: undefined })
})

// Markup is rejected as no answer only under a success status, even after blank lines; a 502 keeps
// its response, with the page as its data.
it.each([
  [200, '<html>Sign in to this network</html>', undefined],
  [201, '\r\n <!doctype html><p>Welcome', undefined],
  [502, '<h1>Bad gateway</h1>', { status: 502, data: '<h1>Bad gateway</h1>' }],
])('takes a web page for no answer, unless it refuses: %i %j', async (status, body, response) => {
  lab.driver.fault({ path: '/v1/preferences', answer: { status, body } })
  await expect(http.put(preferences, {})).rejects.toMatchObject({ name: 'HttpError', response })
  expect(calls).toEqual(['preferences'])
})

// Only a leading "<" makes a web page, so the quoted "<3" passes and is parsed. "OK" is not JSON
// and stays text; an empty body gives undefined.
it.each([
  [undefined, undefined],
  ['OK', 'OK'],
  ['"<3"', '<3'],
  ['{"text":"<html>"}', { text: '<html>' }],
])('takes %j for an answer, whatever type it claims', async (body, data) => {
  lab.driver.fault({ path: '/v1/preferences', answer: { status: 200, body } })
  expect(await http.get(preferences)).toEqual({ status: 200, data })
})
