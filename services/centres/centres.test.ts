/*
 * Drives the routes for families and centres through a whole lab, calling them as seeded people
 * and moving time with a fake clock. The centres' own part is played by lab.driver. A new lab for
 * each test keeps changes from one out of the next, which matters because the expectations rest on
 * the seeded rows.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { AMIR, MARYAM, SARA } from '../testing/people.ts'
import { instantOf, iso } from './calendar.ts'

let lab: Lab
let clock: ReturnType<typeof createFakeClock>

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  // Fails a test whose expectations all held if the lab has noted a complaint on the way.
  expect(lab.complaints).toEqual([])
  lab.close()
})

const as = (phone: string) => callerAt(lab, `${lab.config.authBaseUrl}/family`, phone)

// Berlin's clocks jump from 02:00 to 03:00 on this day, so the two cases lie on either side of the
// gap. For 01:30 the first correction gives 23:30Z of the day before, and only the second reaches
// 00:30Z.
it.each([
  ['2026-03-21', '00:00', 'Asia/Tehran', '2026-03-20T20:30:00.000Z'],
  ['2026-03-29', '01:30', 'Europe/Berlin', '2026-03-29T00:30:00.000Z'],
  ['2026-03-29', '03:30', 'Europe/Berlin', '2026-03-29T01:30:00.000Z'],
])('finds %s %s in %s', (day, time, zone, instant) => {
  expect(iso(instantOf(day, time, zone))).toBe(instant)
})

it('connects by an invitation once, and only its addressee', async () => {
  const amir = as(AMIR)
  // The newest comes first, and the seed invites Amir to narvan after aftab.
  const [narvan, aftab] = (await amir('GET', '/invitations')).list
  expect((await as(SARA)('POST', `/invitations/${narvan.id}/accept`)).http).toBe(404)
  const connection = await amir('POST', `/invitations/${narvan.id}/accept`)
  expect(connection).toMatchObject({ state: 'accepted', clinic: { id: 'narvan' } })
  expect((await amir('POST', `/invitations/${narvan.id}/accept`)).code).toBe(
    'INVITATION_NOT_PENDING',
  )
  await amir('POST', `/invitations/${aftab.id}/decline`, { reason: 'not_now' })
  expect((await amir('GET', '/invitations')).list).toEqual([])

  expect((await as(SARA)('POST', `/connections/${connection.id}/end`)).http).toBe(404)
  await amir('POST', `/connections/${connection.id}/end`)
  // Ended connections stay in the list; Amir has no seeded one, so this is the only entry.
  expect((await amir('GET', '/connections')).list).toMatchObject([{ state: 'ended' }])
})

// The obstacles pile up on one invitation in the reverse of the order in which accepting checks
// them, so each new one hides the one before.
it('says why an invitation cannot be accepted', async () => {
  const { centres } = lab.driver
  const accept = async (id: string) => (await as(SARA)('POST', `/invitations/${id}/accept`)).code
  const { patientRef } = lab.driver.plan(MARYAM)
  const { id } = centres.invite(SARA, 'baran', { patientRef })
  expect(await accept(id)).toBe('PATIENT_ALREADY_CONNECTED')
  centres.change('baran', { isActive: false })
  expect(await accept(id)).toBe('CLINIC_INACTIVE')
  centres.expireInvitation(id)
  expect(await accept(id)).toBe('INVITATION_EXPIRED')
})

it('takes a request once, five in a day, and answers it after a minute', async () => {
  const sara = as(SARA)
  const ask = (clinicId: string) => sara('POST', '/clinic-requests', { clinicId })
  // Five centres written out by hand, and 11 names times 5 kinds.
  expect((await sara('GET', '/clinics')).list).toHaveLength(60)
  // Typed without the joiner and with another form of the last letter than the stored name has,
  // which the search must overlook.
  expect((await sara('GET', '/clinics?q=توانبخشي آفتاب')).list).toMatchObject([{ id: 'aftab' }])
  expect((await ask('nowhere')).code).toBe('CLINIC_NOT_LISTED')

  const { id } = await ask('aftab')
  // Asking again while the first request waits gives that one back and does not count towards the
  // five.
  expect((await ask('aftab')).id).toBe(id)
  await sara('POST', `/clinic-requests/${id}/withdraw`)
  expect((await sara('POST', `/clinic-requests/${id}/withdraw`)).code).toBe('REQUEST_NOT_PENDING')
  await ask('baran')
  await clock.advance(60_000)
  for (const other of ['narvan', 'parvaz', 'sepidar']) await ask(other)
  // Five requests stand by now, the withdrawn one among them. The oldest was made 60 seconds ago,
  // so 86 340 seconds of its day remain.
  expect(await ask('aftab')).toMatchObject({ http: 429, retryAfterSeconds: 86_400 - 60 })

  // Only baran's request has waited a minute: the last three were made just now, and aftab's was
  // withdrawn.
  lab.driver.letStaffWork()
  expect((await sara('GET', '/connections')).list).toMatchObject([{ clinic: { id: 'baran' } }])
})
