/*
 * Runs the clinic api, its session tokens and the booking rules against a lab server with a fake
 * clock and a fake device. Each test gets a new clock, lab, device and list of sent addresses.
 * openPage signs somebody in and returns the api under test; faults set on lab.driver then delay,
 * lose or replace answers by path. Results are judged by error code, by how often a path was
 * called, and by what is left in the device's storage.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { featureFlags } from '#core/config/feature-flags.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { deviceTimeZone } from '#core/time/time-zones.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM, REZA } from '../../../services/testing/people.ts'
import { createClinicApi, loadClinicAccess } from './clinic-api.ts'
import { toClinicError } from './errors.ts'
import { normalizeBooking, shownBookingStatus } from './records.ts'
import { createClinicSessionTokens } from './session-tokens.ts'

/**
 * Where the clinic session lies in the device's storage. It must match the key the session code
 * writes, or the checks that nothing is stored would pass for the wrong reason.
 */
const KEY = 'quorel_clinic_session_v1'
const [SWITCH, REFRESH, ACCESS] = ['/auth/context/switch', '/auth/token/refresh', '/v1/me/authz']

let clock: FakeClock
let lab: Lab
let device: ReturnType<typeof createFakeDevice>
let sent: string[]

/**
 * Notes each address before the lab answers, so calls that fail or are answered late are counted
 * too.
 */
const watched: typeof fetch = (input, init) => {
  sent.push(String(input))
  return lab.fetch(input as string, init)
}
/**
 * Compares the end of the whole address, so a path followed by a query string is not counted.
 */
const count = (path: string) => sent.filter((address) => address.endsWith(path)).length
const uid = (phone: string) => lab.driver.person(phone).uid

// The order is needed: the lab runs on the clock, and the device takes its address from the lab.
// watched looks up lab and sent when called, so it may be defined before either has a value.
beforeEach(() => {
  vi.spyOn(featureFlags, 'skills').mockReturnValue(true)
  clock = createFakeClock()
  lab = createLab({ clock })
  sent = []
  device = createFakeDevice(watched, clock, lab.config.authBaseUrl)
})

// Whatever the lab complained of fails the test, even if its own expectations held.
afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

/**
 * A tab with a login, clinic tokens and an api of its own. Storage belongs to the device, so a
 * second call within a test stands for a reloaded page that finds what the first one stored.
 */
function openPage(phone = ELHAM, fetch = watched) {
  const tab = device.openTab()
  const { stored } = device
  const storage = {
    read: (key: string) => stored.get(key) ?? null,
    write: (key: string, value: string) => Boolean(stored.set(key, value)),
    remove: (key: string) => void stored.delete(key),
  }
  const tokens = createClinicSessionTokens(tab, storage, clock)
  function signIn(who: string) {
    const { access_token, refresh_token } = lab.driver.signIn(who, 'practitioner')
    tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  }
  signIn(phone)
  return {
    tab,
    tokens,
    signIn,
    api: createClinicApi(lab.config.clinicApiBaseUrl, tokens, fetch, clock),
  }
}

const refusal = (status: number, message = 'No') => ({
  status,
  body: { statusCode: status, message },
})
/**
 * Success gives the result as text, which matches no error code, so a call that should have failed
 * cannot slip through.
 */
const codeOf = (call: Promise<unknown>) =>
  call.then(String, (failure) => toClinicError(failure).code)

describe('the clinic session', () => {
  test('is made once for all who ask, outlasts the page, and is renewed half a minute early', async () => {
    const { api } = openPage()
    // Both ask before any session exists; they have to share one switch, which the count at the
    // end confirms.
    await Promise.all([api.access(), api.access()])
    const { tokens } = openPage()
    const first = await tokens.accessToken()
    // After 269 s the token is still the same, and at 270 s it is replaced; with half a minute to
    // spare, that fits a life of 300 s. The switch count stays at 1, so the renewal went through
    // the refresh.
    await clock.advance(269_000)
    expect(await tokens.accessToken()).toBe(first)
    await clock.advance(1000)
    expect(await tokens.accessToken()).not.toBe(first)
    expect(count(SWITCH)).toBe(1)
  })

  test('outlasts a refresh that fails, and is made anew after one that is refused', async () => {
    const { tokens } = openPage()
    await tokens.accessToken()
    const before = device.stored.get(KEY)
    // A 503 says nothing about the session itself, so the stored one has to stay exactly as it
    // was. The 401 below is a real refusal, and only that leads to a second switch.
    lab.driver.fault({ path: REFRESH, answer: refusal(503) })
    await expect(tokens.renew()).rejects.toMatchObject({ reason: 'offline' })
    expect(device.stored.get(KEY)).toBe(before)
    lab.driver.fault({ path: REFRESH, answer: refusal(401) })
    await tokens.renew()
    expect(count(SWITCH)).toBe(2)
  })

  // The rows follow clinicSessionFailureReason. A 404 counts whatever its body, and a 403 depends
  // on it: with the named code it is 'not_held', with another readable message 'unknown', and with
  // plain text 'offline'. A 200 without tokens counts as 'offline' too.
  test.each([
    [{ status: 404, body: 'proxy' }, 'not_available'],
    [refusal(400, 'CONTEXT_SWITCH_NOT_ALLOWED: no'), 'not_available'],
    [refusal(403, 'PERSONA_NOT_HELD: no'), 'not_held'],
    [refusal(403), 'unknown'],
    [{ status: 403, body: 'proxy' }, 'offline'],
    [{ status: 200, body: {} }, 'offline'],
  ])('is not to be had after %j: %s', async (answer, reason) => {
    lab.driver.fault({ path: SWITCH, answer })
    await expect(openPage().tokens.accessToken()).rejects.toMatchObject({ reason })
    expect(device.stored.has(KEY)).toBe(false)
  })

  test('is made although the main token has run out', async () => {
    const { api } = openPage()
    // Expired before the first clinic call, so the switch itself meets a login token that no
    // longer works.
    lab.driver.expireAccessTokens()
    expect(await loadClinicAccess(api)).toMatchObject({ uid: uid(ELHAM), timezone: 'Asia/Tehran' })
  })
})

describe('the next practitioner on the device', () => {
  test.each([SWITCH, REFRESH])(
    'is herself, while %s is still on its way for the former',
    async (path) => {
      const { tab, tokens, api, signIn } = openPage()
      // A refresh needs a session to renew. Without one, renew has to make the switch, which is
      // the other case.
      if (path === REFRESH) await tokens.accessToken()
      // The answer comes after 5 s and the sign-out after 1 s, so the change of person falls while
      // the former one's call is under way.
      lab.driver.fault({ path, delay: 5000 })
      const late = codeOf(tokens.renew())
      await clock.advance(1000)
      await tab.logout()
      signIn(REZA)
      expect((await api.access()).uid).toBe(uid(REZA))

      // Now the late answer has arrived. It must fail for the one who asked and must not replace
      // the new session, neither in memory nor, as the newly opened page shows, in storage.
      await clock.advance(5000)
      expect(await late).toBe('SESSION_UNAVAILABLE')
      expect((await api.access()).uid).toBe(uid(REZA))
      expect((await openPage(REZA).api.access()).uid).toBe(uid(REZA))
    },
  )

  test('finds nothing of a renewal that ended after the sign-out', async () => {
    const { tab, tokens } = openPage()
    lab.driver.fault({ path: SWITCH, delay: 5000 })
    const late = codeOf(tokens.accessToken())
    // Signing out clears the storage while the switch is still open; the answer 5 s later must not
    // write the key again.
    await tab.logout()
    await clock.advance(5000)
    await late
    expect(device.stored.has(KEY)).toBe(false)
  })

  test('does not use a session that was left behind', async () => {
    const { tab, tokens } = openPage()
    await tokens.accessToken()
    const left = device.stored.get(KEY) ?? ''
    await tab.logout()
    // Puts the former session back after the sign-out removed it, as if the removal had never
    // happened. The next person's page must not take it up.
    device.stored.set(KEY, left)
    expect((await openPage(REZA).api.access()).uid).toBe(uid(REZA))
  })

  test("does not send the former one's report once more", async () => {
    const { tab, api, signIn } = openPage()
    // A 401 is normally answered by one more try, as the table further down shows. Here the person
    // has changed by then, and a second try would file the report under the wrong practitioner.
    lab.driver.fault({ path: '/delivered-session', answer: { status: 401 }, delay: 5000 })
    const saving = codeOf(api.deliver('baran', 'elham-started', 'Notes', ''))
    await clock.advance(1000)
    await tab.logout()
    signIn(REZA)
    await clock.advance(5000)
    expect(await saving).toBe('SESSION_UNAVAILABLE')
    expect(count('/delivered-session')).toBe(1)
  })
})

describe('a call', () => {
  // A known code in the body beats the status, so a 409 can mean NOT_FOUND. The name 'constructor'
  // exists on every plain object and must not pass for a known code. Only the 401 is tried again.
  test.each([
    [401, {}, 'UNKNOWN', 2],
    [409, { code: 'BOOKING_NOT_FOUND' }, 'NOT_FOUND', 1],
    [409, { code: 'constructor' }, 'BOOKING_NOT_ACTIVE', 1],
    [422, 'proxy', 'REPORT_REQUIRED', 1],
    [502, 'proxy', 'OFFLINE', 1],
    [200, '<html>', 'OFFLINE', 1],
    [200, {}, 'UNKNOWN', 1],
  ])('answered %i %j fails as %s, after %i tries', async (status, body, code, tries) => {
    // The fault lasts for three calls, more than any row expects, so the count shows where the
    // caller stops and not where the fault runs out.
    lab.driver.fault({ path: '/start', times: 3, answer: { status, body } })
    expect(await codeOf(openPage().api.start('baran', 'elham-next'))).toBe(code)
    expect(count('/start')).toBe(tries)
  })

  test('gives up on an answer whose body never ends', async () => {
    // The headers arrive at once but the stream neither delivers nor closes; it ends only when the
    // request's signal aborts. This checks that the time limit of 15 s covers reading the body as
    // well.
    const stalling: typeof fetch = async (_address, init) =>
      new Response(
        new ReadableStream({
          start: (body) => init?.signal?.addEventListener('abort', () => body.error()),
        }),
      )
    // Only the api gets the stalling fetch. The tokens come through the device's own, so it is the
    // report call that hangs.
    const call = codeOf(
      openPage(ELHAM, stalling).api.deliver('baran', 'elham-started', 'Notes', ''),
    )
    await clock.advance(15_000)
    expect(await call).toBe('OFFLINE')
  })
})

test('only a clinic that could not be asked is not "no clinic"', async () => {
  const { api } = openPage()
  lab.driver.fault({ path: ACCESS, lose: 'request' })
  expect(await codeOf(loadClinicAccess(api))).toBe('OFFLINE')
  // Its zone is not to be guessed: 12:00 there is 09:30 elsewhere.
  lab.driver.fault({ path: '/v1/clinic', answer: { status: 503 } })
  expect(await codeOf(loadClinicAccess(api))).toBe('OFFLINE')
  // From here on the service has answered, so the result is null and no longer an error.
  lab.driver.fault({ path: ACCESS, answer: { status: 403 } })
  expect(await loadClinicAccess(api)).toBeNull()
  lab.driver.clinicDay(ELHAM, { membership: 'suspended' })
  expect(await loadClinicAccess(api)).toBeNull()
  lab.driver.clinicDay(ELHAM, { centre: 'narvan' })
  expect(await loadClinicAccess(api)).toMatchObject({ clinics: [{ clinicId: 'narvan' }] })
})

// An offset and an unknown name are both refused as zones.
test.each(['+03:30', 'Asia/Nowhere'])(
  'a clinic in the zone %s takes that of the device',
  async (timezone) => {
    lab.driver.centres.change('baran', { timezone })
    expect(await openPage().api.clinicTimezone('baran')).toBe(deviceTimeZone())
  },
)

// 21:00Z on 10 March is 00:30 on the 11th in Tehran, at +03:30. The day asked for therefore runs
// from 20:30Z on the 10th to 20:30Z on the 11th.
test("today is the clinic's day", async () => {
  await openPage().api.todaysBookings(
    'baran',
    uid(ELHAM),
    'Asia/Tehran',
    new Date('2026-03-10T21:00Z'),
  )
  expect(new URL(sent.at(-1) ?? '').searchParams.get('query')).toContain(
    '["2026-03-10T20:30:00.000Z","2026-03-11T20:30:00.000Z"]',
  )
})

// All rows are judged at 1000 ms. An end at 1 s has just been reached and is overdue, one at 2 s
// is not. 'soon' parses to NaN, for which no comparison holds, so the status stays. 'paused' is no
// known status, and the booking is dropped as null.
test.each([
  ['scheduled', '1970-01-01T00:00:01Z', 'overdue'],
  ['scheduled', '1970-01-01T00:00:02Z', 'scheduled'],
  ['scheduled', 'soon', 'scheduled'],
  ['in_progress', '1970-01-01T00:00:00Z', 'in_progress'],
  ['paused', '1970-01-01T00:00:00Z', null],
])('a booking that is %s until %s shows as %s', (executionStatus, endsAt, shown) => {
  const booking = normalizeBooking({ id: 'b', startsAt: 'then', endsAt, executionStatus })
  expect(booking && shownBookingStatus(booking, 1000)).toBe(shown)
})
