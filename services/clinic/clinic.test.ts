/*
 * Runs the clinic's routes in a whole lab: tokens and refusals, a practitioner's list and steps,
 * feedback from families, and the directory. Practitioners call through atClinic, which gets a
 * clinic token and sends it with the centre's id; families call with their ordinary token. Every
 * test has a fresh lab whose clock stands at a fixed time, so the seeded bookings fall on a known
 * day. After each test the lab must have no complaints left, and a test that provokes one has to
 * take it out itself.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { ELHAM, MARYAM, REZA, SARA } from '../testing/people.ts'

let lab: Lab

beforeEach(() => {
  // 08:00 UTC is 11:30 at the offset of +03:30, well inside the day that todayOf asks for.
  lab = createLab({ clock: createFakeClock(Date.parse('2026-03-10T08:00:00Z')) })
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const family = (phone: string) => callerAt(lab, `${lab.config.clinicApiBaseUrl}/v1`, phone)

/** With a clinic token that was renewed once. */
async function atClinic(phone: string) {
  const auth = callerAt(lab, `${lab.config.authBaseUrl}/auth`, phone, 'practitioner')
  // The switch gives a refresh token, and the calls below use the access token that comes from
  // renewing it. They would fail with 400 if the renewal lost the "specialist" context.
  const { refresh_token } = await auth('POST', '/context/switch', { apc: 'specialist' })
  const renewed = await lab.fetch(`${lab.config.authBaseUrl}/auth/token/refresh`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ refresh_token }),
  })
  const Authorization = `Bearer ${(await renewed.json()).access_token}`
  const call = callerAt(lab, `${lab.config.clinicApiBaseUrl}/v1`, phone, 'practitioner')
  return (method: string, path: string, body?: object) =>
    call(method, path, body, { Authorization, 'x-clinic-id': 'baran' })
}

function todayOf(phone: string): string {
  // Midnight to midnight at +03:30: 20:30 UTC on the 9th is 00:00 on the 10th.
  const day = ['2026-03-09T20:30:00.000Z', '2026-03-10T20:30:00.000Z']
  // The route reads the filters by position, so their order matters.
  const filters = [
    { field: 'startsAt', op: 'between', value: day },
    { field: 'practitionerUid', op: 'eq', value: lab.driver.person(phone).uid },
    { field: 'status', op: 'eq', value: 'booked' },
  ]
  const query = { filters, sort: [{ field: 'startsAt', dir: 'asc' }], limit: 100 }
  return `/bookings?query=${encodeURIComponent(JSON.stringify(query))}`
}

it('gives its token to practitioners alone, and takes no other', async () => {
  const auth = callerAt(lab, `${lab.config.authBaseUrl}/auth`, MARYAM)
  expect((await auth('POST', '/context/switch', { apc: 'specialist' })).code).toBe(
    'PERSONA_NOT_HELD',
  )
  // Elham is a practitioner, but this is her ordinary token, without the clinic context.
  expect((await family(ELHAM)('GET', '/me/authz')).http).toBe(400)
  // That refusal also left a complaint. splice removes it, or the check in afterEach would fail.
  expect(lab.complaints.splice(0)).toHaveLength(1)
})

it('shows practitioners their own bookings, while they are members', async () => {
  const reza = await atClinic(REZA)
  const { items } = await reza('GET', todayOf(REZA))
  // The first and last, matched by `{}`, are the seeded 09:00 and 17:00. The one at 09:00 is
  // incomplete and listed all the same.
  expect(items).toMatchObject([{}, { id: 'reza-next' }, { id: 'nika-hosted' }, {}])
  // Reza's token with Elham's uid in the filter, and then a booking of hers at the same centre:
  // both end at the comparison with the caller's uid.
  expect((await reza('GET', todayOf(ELHAM))).code).toBe('PERMISSION_DENIED')
  expect((await reza('POST', '/bookings/elham-next/start', {})).code).toBe('PERMISSION_DENIED')
  // The token is not renewed after this, so the refusal comes from the membership alone.
  lab.driver.clinicDay(REZA, { membership: 'suspended' })
  expect((await reza('GET', '/bookings/reza-next')).code).toBe('PERMISSION_DENIED')
})

// Each row stops at a different check. elham-next was never started, so it can't be closed;
// elham-guest is open, but its patient is not registered; elham-started is in progress and lacks a
// text.
it.each([
  ['elham-next', 'delivered-session', { notes: 'خوب' }, 'BOOKING_NOT_ACTIVE'],
  ['elham-next', 'incomplete', { reason: 'تب' }, 'BOOKING_NOT_ACTIVE'],
  ['elham-guest', 'start', {}, 'PERMISSION_DENIED'],
  ['elham-started', 'delivered-session', {}, 'SESSION_REPORT_REQUIRED'],
  ['nika-delivered', 'delivered-session', { notes: 'خوب' }, 'ALREADY_DELIVERED'],
  ['nika-delivered', 'start', {}, 'BOOKING_NOT_ACTIVE'],
  ['nowhere', 'start', {}, 'BOOKING_NOT_FOUND'],
])('refuses for %s: %s', async (id, act, body, code) => {
  expect((await (await atClinic(ELHAM))('POST', `/bookings/${id}/${act}`, body)).code).toBe(code)
})

it.each(['elham-group', 'elham-assessment'])('needs no report for %s', async (id) => {
  const elham = await atClinic(ELHAM)
  // The delivery is accepted only from in_progress, so the start has to come first. The empty
  // report then passes because one is a group and the other needs an artefact.
  await elham('POST', `/bookings/${id}/start`, {})
  expect((await elham('POST', `/bookings/${id}/delivered-session`, {})).http).toBe(200)
})

it('asks the family once about a session that was delivered', async () => {
  const { clinicId, patientRef } = lab.driver.plan(SARA)
  // Replaces Elham's whole day with one booking that is already in progress, so no start is
  // needed.
  const [id] = lab.driver.clinicDay(ELHAM, { bookings: [{ patientRef, state: 'in_progress' }] })
  const base = '/family/session-feedback'
  const pending = (phone = SARA) =>
    family(phone)('GET', `${base}/pending?clinicId=baran&patientRef=${patientRef}&locale=en`)
  // Empty until the delivery, which writes the report that the feedback routes look for.
  expect((await pending()).items).toEqual([])
  await (await atClinic(ELHAM))('POST', `/bookings/${id}/delivered-session`, { notes: 'خوب' })
  expect((await pending()).items).toMatchObject([{ sessionId: id }])
  // Maryam's account has no link to this patient at the centre, and that gives 404, not an empty
  // list.
  expect((await pending(MARYAM)).http).toBe(404)

  const ratings = { overall: 5, manner: 4, clarity: 3, punctuality: 1 }
  await family(SARA)('POST', `${base}/${id}`, { clinicId, patientRef, ...ratings })
  // An answer and a skip fill the same field, so a skip after an answer is a conflict.
  expect((await family(SARA)('POST', `${base}/${id}/skip`, { clinicId, patientRef })).http).toBe(
    409,
  )
  expect((await pending()).items).toEqual([])
})

it('leaves centres without a profile out of the directory', async () => {
  const directory = (rest: string) => family(SARA)('GET', `/family-directory/clinics${rest}`)
  // Ids that can't be shown drop out of a list without an error; asked for singly, such a centre
  // gives 404.
  expect((await directory('?ids=parvaz,baran,nowhere')).clinics).toMatchObject([
    { clinicId: 'baran', displayName: 'مرکز باران' },
  ])
  expect((await directory('/parvaz')).http).toBe(404)
})
