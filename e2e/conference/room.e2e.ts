import { ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { hears, heldMedia, holdsNoMedia, watchMedia } from '../calls/media.ts'
import { answer, callOf, keyOf, ringOf } from '../calls/steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'
import { expectAt } from '../shared/sign-in-steps.ts'
import {
  beforeRoom,
  button,
  chooseFor,
  DESK,
  goLive,
  isInside,
  openRoom,
  PATIENTLY,
  said,
} from './steps.ts'

test.slow()

test('a host changes only what they typed, and is asked before the room ends for good', async ({
  page,
  lab,
}) => {
  const room = lab.driver.conference()
  const sheet = page.getByRole('dialog', { name: 'Room settings' })
  const name = sheet.getByLabel('Room name')
  room.change({ allowRaisedHands: false })
  const before = room.facts()
  // It is then on the second page of the list.
  for (let count = 0; count < 20; count++) lab.driver.foundConference(MARYAM, `Room ${count}`)
  await page.setViewportSize(DESK)
  await openRoom(page, lab, MARYAM)
  await expect(button(page, 'Raise hand')).toBeHidden()
  await page.getByRole('textbox', { name: 'Message' }).fill('Welcome')
  await button(page, 'Send message').click()
  await expect(messages(page)).toContainText('Welcome')

  await button(page, 'Settings').click()
  await expect(button(page, 'Save changes')).toBeDisabled()
  await name.fill('First words')
  lab.driver.as(AMIR).send(lab.driver.direct(AMIR, MARYAM), 'Elsewhere')
  lab.driver.enterRoom(PARVIN, room.id).act('chat:update-room', { meta: { summary: 'Newer' } })
  await expect(sheet.getByLabel('Summary')).toHaveValue('Newer')
  await expectUsableByEverybody(page, '[role=dialog]')
  await page.evaluate(() => history.back())
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click()
  await expect(name).toHaveValue('First words')

  await test.step('without a connection the sheet stays', async () => {
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ event: 'connect', namespace: '/', delay })
    lab.driver.dropRoomSocket(MARYAM)
    await expect(page.getByText('Connecting…')).toBeAttached()
    await name.press('Enter')
    await expect(said(page, "You're not connected right now")).toBeVisible()
    arrive()
    await expect(page.getByText('Connecting…')).toHaveCount(0)
  })

  await button(page, 'Save changes').click()
  await expect(page.getByRole('heading', { level: 1, name: 'First words' })).toBeVisible()
  expect(room.facts()).toEqual({ ...before, title: 'First words', summary: 'Newer' })

  await test.step('a link that was only typed is asked about, and saved', async () => {
    await button(page, 'Settings').click()
    await sheet.getByLabel('Links').fill('https://quorel.test/sleep')
    await page.keyboard.press('Escape')
    await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click()
    await button(page, 'Save changes').click()
    await expect.poll(() => room.facts().links).toContain('https://quorel.test/sleep')
  })

  await test.step('the last host may leave it open, or not', async () => {
    await button(page, 'Leave room').press('Enter')
    await button(page, 'Leave without deactivating').click()
    await expect.poll(() => lab.driver.peopleInRoom(room.id)).toHaveLength(1)
    await page.goBack()
    await isInside(page)
    await button(page, 'Leave room').press('Enter')
    lab.driver.fault({ path: '/deactivate', lose: 'answer', times: Infinity })
    await button(page, 'Deactivate room').click()
    await expect(said(page, 'Room deactivated')).toBeVisible()
    expect(room.facts().memberCount).toBe(0)
  })

  await test.step('a list that cannot be read does not say that the room is gone', async () => {
    await page.route('**/rooms?*', (route) => route.fulfill({ status: 403 }))
    await page.goto(`/room/${room.id}`)
    await expect(button(page, 'Try again')).toBeVisible(PATIENTLY)
    await page.unroute('**/rooms?*')
    await button(page, 'Try again').click()
    await expect(page.getByText("The room you're looking for doesn't exist")).toBeVisible()
  })
})

test('a community opens without the list of conferences, and is announced as no call', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  const held = heldAnswer()
  lab.driver.fault({ path: /\/preview$/, delay: held.delay })
  await page.route('**/rooms?*', () => {})
  await page.goto(`/room/${ROOMS.parents}`)
  await expect(page.getByRole('main').getByRole('status', { name: 'Loading…' })).toBeVisible()
  await expect(page.getByText('Joining room')).toHaveCount(0)
  held.arrive()
  await expectAt(page, `/rooms/${ROOMS.parents}`)
})

test('a locked app enters no room and hides no microphone, and only the owner deactivates', async ({
  page,
  lab,
}) => {
  const room = lab.driver.conference()
  const lock = page.getByRole('dialog', { name: /locked/ })
  room.change({ host: [MARYAM, AMIR].map((phone) => lab.driver.person(phone).uid) })
  await beforeRoom(page, lab, AMIR)
  await setPin(page, '2580')
  const lookup = page.waitForResponse('**/mediasoup-endpoint*', PATIENTLY)
  await page.goto(`/room/${room.id}`)
  await lookup
  // The overlay says this once the room's socket stands, when a join would have been sent.
  await expect(page.getByText('Joining room')).toBeAttached()
  await expect(lock).toBeVisible()
  expect(lab.driver.peopleInRoom(room.id)).toEqual([])
  await page.keyboard.type('2580')
  await isInside(page)

  await goLive(page)
  await leaveFor(page, 61_000)
  await expect(lock).toBeVisible()
  await expect(page.getByText('You are live in a conference')).toBeVisible()
  await page.keyboard.type('2580')
  await expect(page.getByText('You are live in a conference')).toBeHidden()

  for (const phone of room.addGuests(40)) {
    lab.driver.enterRoom(phone, room.id).act('room:raise-hand')
  }
  await button(page, '40 raised hands').click()
  await expect(button(page, 'Promote to co-host').first()).toBeVisible()
  expect(await button(page, 'Promote to co-host').count(), 'drawn of a crowd').toBeLessThan(20)
  await button(page, 'Settings').press('Space')
  await button(page, 'Deactivate').click()
  await button(page, 'Deactivate room').click()
  await expect(said(page, 'Could not deactivate the room')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'People (41)' })).toBeVisible()
  expect(await page.getByRole('button', { name: /^Options for/ }).count()).toBeLessThan(20)
  expect(lab.driver.peopleInRoom(room.id)[0]?.produces).toHaveLength(2)
})

test('a conference is open also while the service of the communities is down', async ({
  page,
  lab,
}) => {
  lab.driver.fault({ path: /\/preview$/, times: Infinity, answer: { status: 503 } })
  await openRoom(page, lab, AMIR)

  // With one press, where its own list could not be read either.
  await page.route('**/rooms?*', (route) => route.abort())
  await page.reload()
  await expect(button(page, 'Try again')).toBeVisible(PATIENTLY)
  await page.unroute('**/rooms?*')
  await button(page, 'Try again').click()
  await isInside(page)
})

test('a call and a room never run at once', async ({ page, lab }) => {
  const { id } = lab.driver.conference()
  const chat = lab.driver.direct(AMIR, MARYAM)
  await openRoom(page, lab, MARYAM)
  await goLive(page)
  const call = lab.driver.onPhone(AMIR).place(chat)
  lab.driver.enterRoom(AMIR, call.roomId)
  await expect(ringOf(page)).toBeVisible()
  await expect(page.getByText('You are live in a conference')).toBeVisible()
  await answer(page)
  await expect.poll(() => lab.driver.peopleInRoom(call.roomId)[1]?.produces).toHaveLength(1)
  expect(lab.driver.peopleInRoom(id)).toEqual([])
  expect((await heldMedia(page)).tracks.map(({ kind }) => kind)).not.toContain('video')

  await keyOf(page, 'Minimize call').click()
  await expect(page).not.toHaveURL(/\/room\//)
  lab.driver.as(PARVIN).send(id, 'Come back')
  await said(page, 'Come back').getByRole('button', { name: 'Open' }).click()
  await button(page, 'End the current one and join').click()
  await isInside(page)
  await expect(page.getByText('1 participant')).toBeVisible()
  await expect(callOf(page)).toHaveCount(0)
  await expect(page.getByText('Tap to return')).toBeHidden()
  expect(lab.driver.callIn(chat)).toBeNull()
  expect((await heldMedia(page)).tracks).toEqual([])

  await button(page, 'Settings').click()
  await button(page, 'Terminate').click()
  await button(page, 'Terminate room').click()
  await expect(said(page, 'The host has ended this room')).toBeVisible()
  await expect(page).toHaveURL(/\/$/)
  await holdsNoMedia(page)
})

test("a channel's conference takes its chat's place until one leaves or goes elsewhere", async ({
  page,
  lab,
}) => {
  const channel = lab.driver.group('خبرهای خانواده')
  const heading = page.getByRole('heading', { name: /^Conference — / })
  const details = button(page, 'Settings')
  const fetched: string[] = []
  const sockets = new Set<unknown>()
  page.on('request', (request) => fetched.push(request.url()))
  page.on('websocket', (socket) => {
    socket.on('framesent', ({ payload }) => payload.includes('room:join') && sockets.add(socket))
    socket.on('close', () => sockets.delete(socket))
  })
  async function start(): Promise<void> {
    await details.click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^Voice/ })
      .click()
    await expect(page.getByText('(2 in call)')).toBeVisible()
    expect(sockets.size).toBe(1)
  }
  async function isOver(): Promise<void> {
    await holdsNoMedia(page)
    await expect.poll(() => sockets.size).toBe(0)
    expect(lab.driver.peopleInRoom(channel)).toHaveLength(1)
  }
  await page.setViewportSize(DESK)
  await inLanguage(page, 'en')
  await watchMedia(page)
  lab.driver.enterRoom(SARA, channel)
  await openChat(page, lab, MARYAM, channel)
  expect(fetched.join()).not.toMatch(/conference|GroupMediaPanel|LegacyRoom/i)

  await start()
  await goLive(page)
  await expect(button(page, 'Raise hand')).toBeHidden()
  await details.click()
  await expect(page.locator('[role=dialog][data-state=open]')).toHaveCount(1)
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: 'People (2)' }).click()
  await chooseFor(page, 'سارا', 'Block and remove')
  await chooseFor(page, 'سارا', 'Unblock')
  await expect(said(page, 'Participant unblocked')).toBeVisible()
  lab.driver.enterRoom(SARA, channel)
  await expectUsableByEverybody(page, 'main')
  await button(page, 'Leave').press('Enter')
  await expect(heading).toBeHidden()
  await isOver()

  await start()
  await page.getByText('همراهان نیکا').click()
  await isOver()
  await page.getByText('خبرهای خانواده').click()
  await expect(messages(page)).toBeVisible()
  await expect(heading).toBeHidden()
})

test('in Persian everything fits a narrow phone, and the arrow leaves the room open', async ({
  page,
  lab,
}) => {
  const room = lab.driver.conference()
  lab.driver.enterRoom(AMIR, room.id).act('room:raise-hand')
  await page.setViewportSize({ width: 360, height: 740 })
  await watchMedia(page)
  await signedIn(page, lab, MARYAM)
  await page.goto(`/room/${room.id}`)
  await button(page, 'رفتن روی صحنه').click()
  await page.getByRole('dialog').getByRole('button', { name: 'رفتن روی صحنه' }).click()
  await expect(button(page, 'بی‌صدا کردن میکروفون')).toBeVisible()
  await button(page, '۱ دست بلندشده').click()
  await expect(page.getByText('۲ شرکت‌کننده')).toBeVisible()
  await expect(page.getByRole('tab', { name: 'افراد (۲)' })).toBeVisible()
  for (const control of await page.getByRole('main').getByRole('button').all()) {
    const { x = 0, width = 0 } = (await control.boundingBox()) ?? {}
    expect([x >= 0, x + width <= 360], await control.ariaSnapshot()).toEqual([true, true])
  }
  await expectUsableByEverybody(page, 'main')

  lab.driver.enterRoom(PARVIN, room.id)
  const notice = said(page, 'پروین')
  // It has come to rest then, and stays.
  await notice.hover()
  const [key, news] = [button(page, 'بازگشت به گفت‌وگوها'), notice].map((it) => it.boundingBox())
  const { y = 0, height = 0 } = (await key) ?? {}
  expect((await news)?.y, 'below the keys of the header').toBeGreaterThanOrEqual(y + height)

  await page.setViewportSize({ width: 700, height: 740 })
  await expect(page.getByRole('timer')).toHaveText(/^۲[۴-۶]:[۰-۹]{2}$/)
  await expect(page.getByRole('timer')).toHaveCSS('direction', 'ltr')
  await button(page, 'بازگشت به گفت‌وگوها').click()
  await holdsNoMedia(page)
  expect(room.facts().memberCount).toBe(5)
})

test('who comes by a link is told that a touch brings the sound, and that touch does', async ({
  page,
  lab,
  openDevice,
}) => {
  // To the browser, all that the test tool does in a page is a touch. So the page refuses by itself.
  await page.addInitScript(() => {
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      const touch = ['click', 'touchend', 'keydown'].includes(window.event?.type ?? '')
      return touch ? play.call(this) : Promise.reject(new DOMException('', 'NotAllowedError'))
    }
  })
  const speaker = await openDevice()
  await openRoom(speaker, lab, MARYAM)
  await goLive(speaker)
  await openRoom(page, lab, AMIR)
  const hint = said(page, 'Tap the page to hear.')
  await expect(hint).toBeVisible()
  await expectUsableByEverybody(page, '.qu-toast')

  await page.mouse.click(200, 200)
  await hears(page)
  await expect(hint).toHaveCount(0)
})
