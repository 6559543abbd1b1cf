/*
 * Checks the family's plan from outside, through requests to a lab whose time stands still until a
 * test advances it. A test plans sessions and tasks with the driver, moves the clock or lets the
 * staff work, and then reads the agenda or acts on a step. The variables `lab` and `clock` are
 * shared by all helpers and replaced before each test, so nothing planned in one test reaches the
 * next. One test serves the lab on a real port, because it measures memory during an upload.
 */
import { request } from 'node:http'
import { Readable } from 'node:stream'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { DAY_MS, dayIn, iso, MINUTE_MS, TEHRAN } from '../centres/calendar.ts'
import { createLab, type Lab } from '../lab.ts'
import { serveLab } from '../server.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { MARYAM, SARA } from '../testing/people.ts'

const MEGABYTE = 1024 * 1024

let lab: Lab
let clock: ReturnType<typeof createFakeClock>

/**
 * The clock has to exist first, since the lab is built around it.
 */
function begin(now?: number): void {
  clock = createFakeClock(now)
  lab = createLab({ clock })
}

beforeEach(() => begin())

// Whatever the lab complained of fails the test, even if its own expectations held.
afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

/**
 * Reads `lab` when it is called, so it also works after a test has begun a new one.
 */
const as = (phone: string) => callerAt(lab, `${lab.config.planApiBaseUrl}/v1`, phone)

interface Step {
  id: string
  status: string
  joinAvailable: boolean
  schedule: { date: string }
}

/**
 * `plan` is called here for the patient's reference. The range covers 9 days on either side, 18
 * together, which stays below the 31 days that the agenda accepts.
 */
async function read(phone: string, centre = 'baran', what = 'agenda'): Promise<Step[]> {
  const { patientRef } = lab.driver.plan(phone, { centre })
  const range = `from=${iso(clock.now() - 9 * DAY_MS)}&to=${iso(clock.now() + 9 * DAY_MS)}`
  return (await as(phone)('GET', `/persons/${patientRef}/${what}?ownerRef=${centre}&${range}`)).list
}

// Two of the moments lie two minutes before and after midnight in Tehran, where a seed that counts
// in another zone would put today's session on the wrong day.
it.each(['2026-03-20T23:58:00+03:30', '2026-03-21T00:02:00+03:30', '2026-07-14T12:00:00+03:30'])(
  'seeds every status, and a session to join today, at %s and three days later',
  async (now) => {
    // `beforeEach` has already opened a lab at the default time, and `afterEach` closes only the
    // one that `lab` holds at the end.
    lab.close()
    begin(Date.parse(now))
    for (const days of [0, 3]) {
      // The advances add up to three days and one minute. From 23:58 the clock reaches 23:59, so
      // the early case stays on its side of midnight.
      await clock.advance(days * DAY_MS + 30_000)
      lab.driver.letStaffWork()
      const steps = [...(await read(MARYAM)), ...(await read(MARYAM, 'sepidar'))]
      const statuses = `upcoming in_progress awaiting_update completed cancelled missed incomplete
        no_longer_updating to_do due_today overdue`
      // Comparing sets forbids extra statuses as well as missing ones; 'starting_soon' is not
      // listed, so the seed must not show it at these moments.
      expect(new Set(steps.map(({ status }) => status))).toEqual(new Set(statuses.split(/\s+/)))
      expect(steps.find(({ id }) => id === 'nika-hosted')).toMatchObject({
        joinAvailable: true,
        schedule: { date: dayIn(clock.now(), TEHRAN) },
      })
    }
  },
)

it('opens a session to its own family, from a quarter of an hour before it to its end', async () => {
  const url = 'https://meet.example/a'
  lab.driver.plan(SARA, { sessions: [{ id: 'talk', inMinutes: 20, destination: url }] })
  const join = (phone = SARA) => as(phone)('POST', '/steps/talk:join')
  // The minutes count from the previous call, not from the start of the test.
  async function after(minutes: number) {
    await clock.advance(minutes * MINUTE_MS)
    const [step] = await read(SARA)
    return [step?.status, step?.joinAvailable, (await join()).http]
  }
  // After 4 minutes the session is 16 away and still closed; one more makes it 15, and the door
  // opens.
  expect(await after(4)).toEqual(['upcoming', false, 409])
  expect(await after(1)).toEqual(['starting_soon', true, 200])
  expect((await join()).descriptor).toEqual({ kind: 'external_url', url })
  expect(await read(SARA, 'baran', 'agenda-days')).toMatchObject([{ count: 1, needsAction: true }])
  // Another family gets 404, as if the step did not exist.
  expect((await join(MARYAM)).http).toBe(404)
  expect(await after(15)).toEqual(['in_progress', true, 200])
  // This is 65 minutes after planning and 45 after the start of the session.
  expect(await after(45)).toEqual(['awaiting_update', false, 409])
  // Ending the connection turns the 409 into 403, because the route looks at the connection before
  // it asks whether the session is open.
  lab.driver.plan(SARA, { connection: 'ended' })
  expect(await after(0)).toEqual(['no_longer_updating', false, 403])
})

it('plays the practitioner of the seeded session, and lays it anew when it is over', async () => {
  const join = async () => (await as(MARYAM)('POST', '/steps/nika-hosted:join')).descriptor
  const { roomId, eventId } = await join()
  // Joining twice must lead to the same room and event, not open a second one.
  expect(await join()).toEqual({ kind: 'quorel_hosted', roomId, eventId })
  const address = `${lab.config.apiBaseUrl}/chat-v2/rooms/${roomId}/events/${eventId}`
  const event = callerAt(lab, address, MARYAM)
  const status = async () => (await event('GET', '')).event.status
  expect(await status()).toBe('scheduled')
  // Any refusal above 400 will do, but not 400 itself, so a malformed request would not pass for
  // one.
  expect((await callerAt(lab, address, SARA)('GET', '')).http).toBeGreaterThan(400)

  // The staff need two turns: one before she attends, and one after her hand is up, so that the
  // host can invite her to the stage.
  lab.driver.letStaffWork()
  await event('POST', '/attend', {})
  await event('POST', '/hand/raise', {})
  lab.driver.letStaffWork()
  expect(await event('GET', '/roster')).toMatchObject({
    stage: [{ displayName: 'رضا فروتن', role: 'host' }],
    myState: { stageInvited: true },
  })

  await clock.advance(60 * MINUTE_MS)
  lab.driver.letStaffWork()
  expect(await status()).toBe('ended')
  // The step keeps its id 'nika-hosted' while the event behind it is a new one.
  expect((await join()).eventId).not.toBe(eventId)
})

it('lets a test play the host of a session that it has planned', async () => {
  lab.driver.plan(SARA, { sessions: [{ id: 'talk', inMinutes: 5, destination: 'hosted' }] })
  const host = lab.driver.planSession('talk').host()
  // The staff get a turn here to show that they leave this session alone: it stays scheduled until
  // the test itself starts it.
  lab.driver.letStaffWork()
  expect(host.status()).toBe('scheduled')
  host.start()
  expect((await as(SARA)('POST', '/steps/talk:join')).descriptor.eventId).toBe(host.eventId)
})

it('shows nothing of a record to others, nor what was planned after the end', async () => {
  const plan = lab.driver.plan(SARA, { connection: 'ended', tasks: [{ id: 'rings' }] })
  // One millisecond puts the added task after the end of the connection, so the list must hold
  // 'rings' alone.
  await clock.advance(1)
  plan.addTask()
  expect(await read(SARA)).toMatchObject([{ id: 'rings' }])
  // What was planned before the end still takes progress afterwards.
  expect((await as(SARA)('POST', '/steps/rings/progress', {})).http).toBe(200)
  const horizon = `/persons/${plan.patientRef}/horizon?ownerRef=baran`
  expect((await as(MARYAM)('GET', horizon)).http).toBe(404)
  expect((await as(MARYAM)('GET', '/steps/rings/progress')).http).toBe(404)
})

it('records a task once for each key, with a file that has arrived whole', async () => {
  lab.driver.plan(SARA, { tasks: [{ id: 'rings' }, { id: 'other', isForOthers: true }] })
  const task = callerAt(lab, `${lab.config.planApiBaseUrl}/v1/steps/rings`, SARA)
  const announce = (changes = {}) =>
    task('POST', '/evidence', { contentType: 'image/png', size: 3, filename: 'a.png', ...changes })
  expect((await announce({ contentType: 'text/plain' })).code).toBe('evidence_type_not_allowed')
  // One byte above 25 MB.
  expect((await announce({ size: 25 * MEGABYTE + 1 })).reason).toMatch(/SIZE_OVER_CEILING$/)
  expect((await as(SARA)('POST', '/steps/other/progress', {})).code).toBe('not_the_assignee')

  const { attachmentId, uploadUrl, requiredHeaders: headers } = await announce()
  // Each attempt carries the same key 'a', which is what makes the later repetition recognisable.
  const send = (note: string) =>
    task('POST', '/progress', { note, attachmentRefs: [attachmentId] }, { 'Idempotency-Key': 'a' })
  expect((await task('POST', `/evidence/${attachmentId}:complete`)).http).toBe(409)
  await lab.fetch(uploadUrl, { method: 'PUT', headers, body: 'abc' })
  // The three bytes have arrived, but the upload has not been completed, so the attempt is
  // refused. It must not use up the key, because the next one with it has to succeed.
  expect((await send('زود')).http).toBe(422)
  await task('POST', `/evidence/${attachmentId}:complete`)
  const { id } = await send('شد')
  // The repetition has another note, yet the list still shows one entry with the first note.
  await send('دوباره')
  expect((await task('GET', '/progress')).list).toMatchObject([{ id, note: 'شد' }])

  const { url } = await task('GET', `/progress/${id}/evidence/${attachmentId}`)
  expect(await (await lab.fetch(url)).text()).toBe('abc')
  const files = callerAt(lab, `${lab.config.uploaderBaseUrl}/attachments`, MARYAM)
  expect((await files('GET', `/${attachmentId}/download-url`)).http).toBe(403)
})

it('takes a video of 200 MB over the network without holding it', async () => {
  const { servicesPort: port, close } = await serveLab(lab)
  // Registered at once, so the port is released even if an expectation fails.
  onTestFinished(close)
  const file = { contentType: 'video/mp4', size: 200 * MEGABYTE, filename: 'a.mp4' }
  const ticket = await as(MARYAM)('POST', '/steps/nika-due/evidence', file)

  const before = process.memoryUsage().arrayBuffers
  let most = 0
  // The same piece is yielded 200 times, so the sender needs about 1 MB itself. Memory is measured
  // whenever the stream asks for the next piece, and the peak is kept.
  function* megabytes() {
    const piece = Buffer.alloc(MEGABYTE)
    for (let sent = 0; sent < 200; sent++) {
      most = Math.max(most, process.memoryUsage().arrayBuffers - before)
      yield piece
    }
  }
  // Only the path is taken from the ticket; host and port are those of the server started above.
  const path = new URL(ticket.uploadUrl).pathname
  const headers = { ...ticket.requiredHeaders, 'Content-Length': file.size }
  await new Promise((resolve) => {
    const options = { host: '127.0.0.1', port, path, method: 'PUT', headers }
    Readable.from(megabytes()).pipe(request(options, resolve))
  })
  expect(lab.driver.planTask('nika-due').uploads()).toMatchObject([{ hasArrived: true }])
  // Pieces that were let go count until they are collected.
  expect(most).toBeLessThan(150 * MEGABYTE)
}, 60_000)
