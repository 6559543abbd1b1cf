/*
 * Runs a whole lab in process: HTTP calls go in through `lab.fetch`, while `lab.driver` plays the
 * people, the staff and the faults. Each test starts with a new lab on a new fake clock, both held
 * in shared variables, so nothing carries over between tests. Waiting periods pass by advancing
 * that clock, which lets limits be checked right at their edge.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from './lab.ts'
import { createFakeClock, type FakeClock } from './testing/fake-clock.ts'
import { ELHAM, MARYAM, SARA } from './testing/people.ts'

const DAY = 24 * 60 * 60 * 1000

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

// Closes whatever `lab` holds by then, so a test that puts another lab there needs no closing of
// its own.
afterEach(() => lab.close())

async function call(method: string, path: string, body?: unknown, token?: string) {
  const response = await lab.fetch(lab.config.authBaseUrl + path, {
    method,
    headers: {
      'Content-Type': 'application/json',
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: body === undefined ? undefined : JSON.stringify(body),
  })
  // Read as text first, because an answer may have no body; it then counts as `{}`. The body's
  // fields are spread after the HTTP status, so a field named `status` would win.
  const text = await response.text()
  return { status: response.status, ...JSON.parse(text || '{}') }
}

it.each([
  ['an unknown field', 'POST', '/auth/logout', { refresh_token: 'x', all: true }, 'all'],
  ['a missing field', 'POST', '/auth/app/otp/request', {}, 'phone'],
  ['a field of another form', 'POST', '/auth/app/otp/request', { phone: '0912' }, 'phone'],
  ['an unknown parameter', 'GET', '/legal/current?lang=fa&page=1', undefined, 'query.page'],
  [
    'a token where none belongs',
    'GET',
    '/legal/current?lang=fa',
    undefined,
    'header authorization',
  ],
])('refuses %s by its name, and reports it', async (_what, method, path, body, field) => {
  // The expected field also decides what is sent: only the row that expects `header authorization`
  // gets a token.
  const token = field.startsWith('header') ? 'x' : undefined
  expect(await call(method, path, body, token)).toMatchObject({ status: 400, field })
  // Comparing the whole array proves that there was exactly one complaint, and that it names the
  // field.
  expect(lab.complaints).toEqual([expect.stringContaining(field)])
})

it('reports a call to what does not exist', async () => {
  expect(await call('GET', '/auth/logout')).toMatchObject({ status: 404 })
  expect(lab.complaints).toHaveLength(1)
})

it('accepts a refresh token once, and an access token for five minutes', async () => {
  const first = lab.driver.signIn(MARYAM)
  // Sends the first token each time, so the second call presents one that is already used up.
  const refresh = () => call('POST', '/auth/token/refresh', { refresh_token: first.refresh_token })
  const second = await refresh()
  expect(second.status).toBe(200)
  expect(await refresh()).toMatchObject({ status: 401, statusCode: 401 })

  const statusOf = async (token: string) =>
    (await call('GET', '/identity/me', undefined, token)).status
  const { access_token: token } = second
  expect(await statusOf(token)).toBe(200)
  // Changes just the last character, and surely to a different one: A becomes B, anything else
  // becomes A.
  expect(await statusOf(`${token.slice(0, -1)}${token.endsWith('A') ? 'B' : 'A'}`)).toBe(401)
  // Exactly 300,000 ms after its issue the token is already refused.
  await clock.advance(5 * 60_000)
  expect(await statusOf(token)).toBe(401)
})

it('guards one-time codes against haste and guessing', async () => {
  const request = () => call('POST', '/auth/app/otp/request', { phone: MARYAM })
  const verify = (code: string) => call('POST', '/auth/app/otp/verify', { phone: MARYAM, code })
  const { devCode } = await request()
  // Codes vary, so the wrong one is picked to differ from the real one.
  const wrong = devCode === '000000' ? '111111' : '000000'
  expect(await request()).toMatchObject({
    status: 429,
    message: expect.stringContaining('just sent'),
  })

  // Tries 1 to 4 get 401 and the fifth gets 429; from then on even the right code is held back,
  // until two minutes have passed.
  for (let tries = 1; tries < 5; tries++) expect((await verify(wrong)).status).toBe(401)
  expect((await verify(wrong)).status).toBe(429)
  expect((await verify(devCode)).status).toBe(429)
  await clock.advance(2 * 60_000)
  expect(await verify(devCode)).toMatchObject({ status: 200, registered: false })
  expect((await verify(devCode)).status).toBe(401)

  const late = await request()
  await clock.advance(5 * 60_000)
  expect(await verify(late.devCode)).toMatchObject({
    status: 401,
    message: expect.stringContaining('expired'),
  })
})

it('deletes a persona when its time of grace is over', async () => {
  const { access_token: token } = lab.driver.signIn(ELHAM, 'practitioner')
  const { devCode } = await call('POST', '/identity/me/deletion/otp', undefined, token)
  const path = '/identity/me/personas/practitioner/deletion'
  const planned = await call('POST', path, { code: devCode }, token)
  expect(planned.persona).toBe('practitioner')

  await clock.advance(14 * DAY - 1000)
  // Signing in still works one second before the end. The refresh token is then only a second old
  // when it is refused, so the cause is the persona and not the token's age.
  const { refresh_token } = lab.driver.signIn(ELHAM, 'practitioner')
  await clock.advance(1000)
  expect(await call('POST', '/auth/token/refresh', { refresh_token })).toMatchObject({
    status: 403,
    code: 'PERSONA_DELETED',
  })
  expect(() => lab.driver.signIn(ELHAM, 'family')).not.toThrow()
})

/** Sends a licence number, and returns a way to ask what became of it. */
async function sendLicence(phone: string) {
  const { access_token: token } = lab.driver.signIn(phone)
  const body = { persona: 'practitioner', profession: 'psychologist', licenseNumber: '4711' }
  await call('POST', '/identity/me/personas', body, token)
  // Asks with the token from the start, so it must be called within five minutes of the clock; the
  // test below therefore advances by four.
  return async () => (await call('GET', '/identity/me', undefined, token)).practitionerVerification
}

it('leaves the work of staff undone until the driver asks', async () => {
  const ofMaryam = await sendLicence(MARYAM)
  const ofSara = await sendLicence(SARA)
  await clock.advance(4 * 60_000)
  lab.driver.reviewLicence(SARA, 'rejected', 'Not in the register')
  expect(await ofMaryam()).toMatchObject({ status: 'pending' })

  lab.driver.letStaffWork()
  expect(await ofMaryam()).toMatchObject({ status: 'verified' })
  expect(await ofSara()).toMatchObject({
    status: 'rejected',
    rejectionReason: 'Not in the register',
  })
})

it('lets staff work by themselves where asked, on each thing after its own wait', async () => {
  // The lab from `beforeEach` must be closed here, since `afterEach` will see only its
  // replacement.
  lab.close()
  lab = createLab({ clock, staffDelayMs: 8000 })
  const ofMaryam = await sendLicence(MARYAM)
  await clock.advance(5000)
  const ofSara = await sendLicence(SARA)
  await clock.advance(5000)
  // With a wait of 8 s, Maryam's licence is 10 s old here and Sara's 5 s; after the next step
  // Sara's is 10 s old.
  expect(await ofMaryam()).toMatchObject({ status: 'verified' })
  expect(await ofSara()).toMatchObject({ status: 'pending' })
  await clock.advance(5000)
  expect(await ofSara()).toMatchObject({ status: 'verified' })
})

it('hears a call again after its connection was cut, and the caller only the second answer', async () => {
  const { refresh_token } = lab.driver.signIn(MARYAM)
  lab.driver.fault({ path: '/auth/token/refresh', lose: 'connection' })
  // The first hearing used up the token though its answer was lost, so the repeated call gets 401.
  expect(await call('POST', '/auth/token/refresh', { refresh_token })).toMatchObject({
    status: 401,
  })
  expect(lab.driver.liveRefreshTokens(MARYAM)).not.toContain(refresh_token)
})

it('keeps its data between starts', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorel-lab-'))
  const data = join(folder, 'lab.sqlite')
  const before = createLab({ clock, data })
  const { refresh_token } = before.driver.signIn(MARYAM)
  // The first lab lets go of the file before the second opens it. Neither is in `lab`, so this
  // test closes both itself.
  before.close()
  const after = createLab({ clock, data })
  expect(after.driver.liveRefreshTokens(MARYAM)).toEqual([refresh_token])
  after.close()
  rmSync(folder, { recursive: true })
})
