/*
 * Plays whole stories through the care-sharing API: getting listed, connecting, requesting and
 * paying for care, rating, and withdrawing income. Requests are made as a given person's phone,
 * while `lab.driver` stands in for the bank, the staff, the chat and other things outside those
 * requests. A fresh lab and fake clock are made before each test, so nothing carries over, and
 * time moves only when a test moves it. Expected sums follow from the seeded hourly prices and the
 * default price of a scene.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, NEIGHBOURS, SARA } from '../testing/people.ts'
import { HOUR_MS } from './store.ts'

const { SHIRIN, LEILA, NARGES, BABAK, MINA, FARIBA } = NEIGHBOURS

let lab: Lab
let clock: ReturnType<typeof createFakeClock>

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  // Refusals are expected in many tests, but none of them may leave a complaint in the lab, so
  // this holds for the refused requests as well.
  expect(lab.complaints).toEqual([])
  lab.close()
})

const as = (phone: string) => callerAt(lab, `${lab.config.journeyApiBaseUrl}/v1`, phone)
const money = (phone: string) => callerAt(lab, 'http://app.lab/api/finance/me', phone)
const uploads = (phone: string) => callerAt(lab, `${lab.config.uploaderBaseUrl}/attachments`, phone)
/**
 * Gives the status alone, which is enough to tell whether this person may fetch the attachment.
 */
const download = async (phone: string, id?: string) =>
  (await uploads(phone)('GET', `/${id}/download-url`)).http
const childOf = (phone: string) => lab.driver.child(phone).id
/**
 * Counts from the fake clock, so the same number means a later time once a test has moved the
 * clock.
 */
const inHours = (hours: number) => new Date(clock.now() + hours * HOUR_MS).toISOString()
const nearby = (phone: string) => as(phone)('GET', '/lumeth/nearby?hostsOnly=false')

/**
 * The default window lasts three hours, from which the price below is worked out. The answer is
 * returned unchecked, so the same helper serves requests that should be refused.
 */
const ask = (seeker: string, host: string, from = 500, to = 503) =>
  as(seeker)('POST', '/care-windows', {
    hostUid: lab.driver.person(host).uid,
    personId: childOf(seeker),
    startsAt: inHours(from),
    endsAt: inHours(to),
    note: '',
    sections: ['bothers'],
  })

test('a family is listed once its facts are in, and nobody learns where it lives', async () => {
  const own = `/persons/${childOf(ELHAM)}`
  expect(await nearby(ELHAM)).toMatchObject({ http: 403 })
  await as(ELHAM)('PUT', `${own}/location`, { lat: 35.731_234, lng: 51.211_234 })
  // The point was sent with six decimals, and two are kept: 35.731234 becomes 35.73.
  expect(lab.driver.peerCare.placeOf(ELHAM)).toMatchObject({ lat: 35.73, lng: 51.21 })
  // Opting in succeeds before the profile is ready, but the family stays unlisted until both
  // sections hold something.
  expect(await as(ELHAM)('PUT', `${own}/lumeth`, { enabled: true })).toMatchObject({
    listed: false,
    missing: ['talks_understands', 'bothers'],
  })
  expect(await nearby(ELHAM)).toMatchObject({ http: 409, code: 'lumeth_not_listed' })

  lab.driver.peerCare.fillProfile(ELHAM)
  const found = await nearby(ELHAM)
  expect(found).toMatchObject({ widened: true, radiusKm: 25 })
  expect(JSON.stringify(found)).toContain(childOf(MARYAM))
  // Searching the whole answer as text catches a leak in any field: coordinates with decimals, the
  // neighbourhood in either script, a child's name or a phone number.
  expect(JSON.stringify(found)).not.toMatch(/35\.\d|51\.\d|yousefabad|یوسف|نیکا|\+98/)
  expect(await as(MARYAM)('DELETE', `${own}/location`)).toMatchObject({ http: 404 })

  await as(ELHAM)('PUT', `${own}/lumeth`, { enabled: false })
  // Opting out also deletes the stored place, so opting in again would need a new one.
  expect(lab.driver.peerCare.placeOf(ELHAM)).toBeUndefined()
})

test('a profile and its photos open with a connection, and close with a block', async () => {
  const photo = lab.driver.child(MARYAM).photos()[0]?.photoRef
  // Puts a known item into a section that connected families may not read, so that its absence
  // below proves something.
  lab.driver.child(MARYAM).addItem({ sectionKey: 'watch_out', choiceKey: 'seizures' })
  const read = () => as(MINA)('GET', `/lumeth/persons/${childOf(MARYAM)}/shared-profile`)
  const { id } = await as(MINA)('POST', '/lumeth/connections', { personId: childOf(MARYAM) })
  // Whoever asked for the connection cannot accept it as well.
  expect(await as(MINA)('POST', `/lumeth/connections/${id}:accept`)).toMatchObject({ http: 404 })
  expect([(await read()).http, await download(MINA, photo)]).toEqual([404, 403])

  // The request was aimed at a child, and AMIR may accept it although the child was looked up
  // through MARYAM.
  await as(AMIR)('POST', `/lumeth/connections/${id}:accept`)
  expect(JSON.stringify(await read())).toContain('loud_sounds')
  // `watch_out` and `medication` are not among the open sections, and the surname is left out of
  // what is shared.
  expect(JSON.stringify(await read())).not.toMatch(/seizures|medication|Risperidone|صبوری/)
  expect(await download(MINA, photo)).toBe(200)

  // The block is made in the chat, yet it must close the profile, the photo and the nearby list
  // too.
  lab.driver
    .as(AMIR)
    .act('chat:block-user', { blockedUserId: lab.driver.person(MINA).uid, origin: 'chat' })
  expect([(await read()).http, await download(MINA, photo)]).toEqual([404, 403])
  expect(JSON.stringify(await nearby(MINA))).not.toContain(childOf(MARYAM))
})

test('a paid window runs from the request to the income', async () => {
  const { peerCare, finance, bank } = lab.driver
  // Taken first because the seed may already have given this host income; the last check on money
  // uses the difference.
  const before = finance.incomeOf(SHIRIN).withdrawableToman
  const { id, priceToman } = await ask(MARYAM, SHIRIN)
  const [family, host] = [as(MARYAM), as(SHIRIN)]
  const path = `/care-windows/${id}`
  // Three hours at the seeded 120,000 an hour.
  expect(priceToman).toBe(360_000)
  expect(await as(BABAK)('GET', path)).toMatchObject({ http: 404 })
  expect(await family('POST', `${path}:accept`, {})).toMatchObject({ http: 403 })
  // The host sees that there is a payment, but the link to pay is for the family only.
  expect((await host('POST', `${path}:accept`, {})).payment.paymentUrl).toBeNull()
  expect(await host('GET', `${path}/care-card`)).toMatchObject({ http: 404 })

  const failed = (await family('GET', path)).payment.paymentUrl
  bank.fail(MARYAM)
  // A failed payment leaves the window payable, under a new link.
  expect((await family('GET', path)).payment.paymentUrl).not.toBe(failed)
  bank.pay(MARYAM)
  const { status, conversationRef } = await family('GET', path)
  // Paying confirms the window, but the money is only held until the care is completed.
  expect([status, finance.incomeOf(SHIRIN).heldToman]).toEqual(['confirmed', 360_000])
  lab.driver.as(SHIRIN).send(conversationRef, 'منتظریم')

  const card = await host('GET', `${path}/care-card`)
  expect(card).toMatchObject({ sections: [{ key: 'bothers' }], medicationStatus: 'unknown' })
  expect(await download(SHIRIN, card.photos[0].photoRef)).toBe(200)
  expect(JSON.stringify(await family('GET', `${path}/compatibility`))).toContain('17:00')
  // The two sides get different details of the same comparison: 17:00 is shown to the family and
  // must not reach the host.
  expect(JSON.stringify(await host('GET', `${path}/compatibility`))).not.toContain('17:00')

  const arrive = (side: typeof host) => side('POST', `${path}/handover:arrival`, {})
  // The family has to report the arrival before the host can confirm it, and each side may do so
  // once.
  expect(await arrive(host)).toMatchObject({ code: 'invalid_status' })
  expect(await arrive(family)).toMatchObject({ role: 'seeker' })
  expect(await arrive(family)).toMatchObject({ code: 'already_recorded' })
  peerCare.moveClockTo(id, 'startsAt')
  // The start has come with only the family's word, which raises the flag; the host's arrival
  // clears it on the next line.
  expect((await family('GET', path)).handover.arrivalUnconfirmed).toBe(true)
  expect((await arrive(host)).handover.arrivalUnconfirmed).toBe(false)
  expect(await family('POST', `${path}:cancel`, {})).toMatchObject({ http: 409 })

  await host('POST', `${path}:complete`, {})
  // Completion takes both sides. The host marked the care done, so the host's own confirmation is
  // refused and the family's is needed.
  expect(await host('POST', `${path}:confirm`, {})).toMatchObject({ http: 409 })
  expect(await family('POST', `${path}:confirm`, {})).toMatchObject({ status: 'completed' })
  expect(() => lab.driver.as(SHIRIN).send(conversationRef, 'دیر')).toThrow('The care has ended')
  // A tenth is kept back: 360,000 less 36,000 leaves 324,000.
  expect(finance.incomeOf(SHIRIN).withdrawableToman - before).toBe(324_000)

  await family('POST', `${path}/ratings`, { stars: 5, text: 'for all' })
  // What a host writes about a family must appear on neither public page, whereas the family's
  // review does appear on the host's.
  await host('POST', `${path}/ratings`, { stars: 2, text: 'for staff' })
  expect(await family('POST', `${path}/ratings`, { stars: 1, text: '' })).toMatchObject({
    http: 409,
  })
  const pageOf = (phone: string) => as(BABAK)('GET', `/hosts/${lab.driver.person(phone).uid}`)
  const [review] = (await pageOf(SHIRIN)).reviews
  expect(review.text).toBe('for all')
  expect(JSON.stringify([await pageOf(SHIRIN), await pageOf(MARYAM)])).not.toContain('for staff')
  const reply = async (side: typeof host) =>
    (await side('POST', `/ratings/${review.id}:reply`, { text: 'سپاس' })).http
  // The array awaits its calls from left to right, so the third is a second reply by the same host
  // and is refused as a conflict.
  expect([await reply(family), await reply(host), await reply(host)]).toEqual([403, 204, 409])
})

// The numbers are hours from now. 600 to 600.25 is a quarter of an hour, and 600 to 604 is four
// hours, one more than LEILA's listing allows. BABAK has no listing at all.
test.each([
  ['window_in_past', LEILA, -1, 1],
  ['end_before_start', LEILA, 501, 500],
  ['window_too_short', LEILA, 600, 600.25],
  ['window_too_long', LEILA, 600, 604],
  ['overlapping_window', LEILA, 502, 504],
  ['self_request', AMIR, 600, 601],
  ['host_not_found', BABAK, 600, 601],
  ['host_paused', SHIRIN, 600, 601],
])('a request is refused with %s', async (code, host, from, to) => {
  // Takes hours 500 to 503 for this child, so 502 to 504 overlaps even though another host is
  // asked.
  await ask(MARYAM, NARGES)
  lab.driver.peerCare.host(SHIRIN, { listingPaused: true })
  expect(await ask(MARYAM, host, from, to)).toMatchObject({ http: 422, code })
})

test('time ends what people leave open, and late money goes back', async () => {
  const { peerCare, bank } = lab.driver
  const unpaid = peerCare.addWindow(MINA, LEILA, { status: 'awaiting_payment' })
  const paid = peerCare.addWindow(FARIBA, LEILA, { status: 'confirmed' })
  await as(MINA)('GET', `/care-windows/${unpaid.id}`)
  peerCare.moveClockTo(paid.id, 'endsAt')
  // Nobody cancelled this one: the passing of time did, because it was still unpaid.
  expect(peerCare.window(unpaid.id).status).toBe('cancelled')
  bank.pay(MINA)
  // A payment that arrives after the cancellation does not revive the window. The money is
  // returned and no conversation is opened.
  expect(peerCare.window(unpaid.id)).toMatchObject({ status: 'refunded', conversationRef: null })

  // The card closes at the end of the window, before anyone has marked the care done.
  expect(await as(LEILA)('GET', `/care-windows/${paid.id}/care-card`)).toMatchObject({ http: 404 })
  await clock.advance(24 * HOUR_MS)
  // A day after the end the system completes the window by itself, and the default price of
  // 300,000 less a tenth becomes income.
  expect(await money(LEILA)('GET', '/income')).toMatchObject({ withdrawableToman: 270_000 })
  expect(peerCare.window(paid.id).completedBy).toBe('system')
})

test('the seeded care group belongs to a window', async () => {
  const { list } = await as(SARA)('GET', '/care-windows')
  // Matching against an array also fixes its length, so there must be exactly one window.
  expect(list).toMatchObject([{ status: 'confirmed', conversationRef: lab.driver.group('نیکا') }])
})

test("a host's documents stay private, and cannot be shown as photos", async () => {
  async function upload(more: object = {}) {
    // The conversation is named after LEILA's uid, and that is why MARYAM is refused when starting
    // an upload into it.
    const conversationId = `hostdoc:${lab.driver.person(LEILA).uid}`
    const file = { conversationId, contentType: 'image/png', size: 2, filename: 'a.png', ...more }
    expect(await uploads(MARYAM)('POST', '/init', file)).toMatchObject({ http: 403 })
    const { attachmentId, uploadUrl, requiredHeaders } = await uploads(LEILA)('POST', '/init', file)
    await lab.fetch(uploadUrl, { method: 'PUT', headers: requiredHeaders, body: 'ab' })
    await uploads(LEILA)('POST', '/complete', { attachmentId })
    return attachmentId
  }
  // The two files differ only in the `public` flag, which decides whether another person may
  // download them.
  const [document, photo] = [await upload(), await upload({ public: true })]
  expect([await download(MARYAM, document), await download(MARYAM, photo)]).toEqual([403, 200])

  const listing = lab.driver.peerCare.listingOf(LEILA)
  // The request takes a whole listing, so the stored one is sent back with only the photos
  // changed.
  const show = (id: string) =>
    as(LEILA)('PUT', '/me/host', { ...listing, home: { ...listing?.home, photoRefs: [id] } })
  expect(await show(document)).toMatchObject({ http: 422, field: 'home.photoRefs' })
  await as(LEILA)('POST', '/me/host/verification', { kind: 'credential', documentRefs: [document] })
  lab.driver.letStaffWork()
  expect(await show(photo)).toMatchObject({ complete: true, verified: { credential: true } })
})

test('money is withdrawn once, and comes back with a rejection', async () => {
  const withdraw = (amountToman: number) => money(SHIRIN)('POST', '/withdrawals', { amountToman })
  expect(await withdraw(540_000)).toMatchObject({ http: 409, code: 'payout_account_missing' })
  await money(SHIRIN)('PUT', '/payout-account', { sheba: 'IR062960000000100324200001' })
  expect(await withdraw(99_999)).toMatchObject({ code: 'below_minimum' })
  expect(await withdraw(540_000)).toMatchObject({ status: 'pending' })
  // A pending withdrawal already takes its sum out of the balance, so nothing is left for a
  // second.
  expect(await withdraw(100_000)).toMatchObject({ code: 'insufficient' })
  lab.driver.finance.decide(SHIRIN, 'rejected')
  // The same sum can be asked for again only because the rejection gave all of it back.
  expect(await withdraw(540_000)).toMatchObject({ status: 'pending' })
})
