/*
 * Follows families, members and a host through the rooms page, an event's registration and
 * payment, its live part and its shared links. `open` signs somebody in on a page, and the tests
 * then work through names that a reader of the screen would find, while `lab.driver` changes
 * rooms, events and bank orders behind the page. Much of it is about timing: `heldAnswer` keeps an
 * answer back until the test releases it, and faults refuse requests or lose them. A wait for a
 * request or response is therefore set up before the step that causes it. What the page shows is
 * often checked against what the service or the bank has recorded.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { EVENTS, ROOMS, roomOfPublicEvent } from '../../services/rooms/seed/ids.ts'
import { ELHAM, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { APP } from '../shared/in-shell.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor } from '../shared/lock-steps.ts'
import { button, press, stayWhenAsked } from './steps.ts'

const section = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
/**
 * The title is asked of the driver, so the tests need not repeat the seed's Persian titles. The
 * event must exist there, which is why a missing one is reached by its path instead.
 */
const cardOf = (page: Page, lab: Lab, eventId: string) =>
  page.getByRole('article', { name: lab.driver.rooms.event(eventId).title })
/**
 * The room is worked out from the event unless it is given. An id that belongs to no event, such
 * as `gone`, needs its room passed in.
 */
const eventPath = (eventId: string, roomId = roomOfPublicEvent(eventId)) =>
  `/rooms/${roomId}/events/${eventId}`

/**
 * Language and session are set up before the first visit to `path`. The page is returned so that a
 * device just opened can be passed in and named in one line.
 */
async function open(page: Page, lab: Lab, phone: string, path: string): Promise<Page> {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto(path)
  return page
}

test('an invitation that comes late moves no room, and stands there at the next opening', async ({
  page,
  lab,
}) => {
  lab.driver.rooms.invite(SARA, ROOMS.centre)
  // The invitations' answer waits while the rooms are already on screen. Had it come with them,
  // there would be nothing to move.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: /invitations$/, delay })
  await open(page, lab, SARA, '/rooms')
  await expect(section(page, 'Discover')).toBeVisible()
  const answered = page.waitForEvent('requestfinished', (one) => one.url().endsWith('invitations'))
  arrive()
  await answered
  // A check for something hidden passes at once, so the page gets a moment in which it could
  // wrongly insert the invitation.
  await page.waitForTimeout(300)
  await expect(section(page, 'Invitations')).toBeHidden()
  await jumpTo(page, '/settings')
  // Waits until the rooms page is really gone, so that going back is a new opening.
  await expect(section(page, 'Discover')).toBeHidden()
  await page.goBack()
  await expect(section(page, 'Invitations')).toBeVisible()

  // Accepted on another device, while the invitations cannot be read.
  lab.driver.rooms.add(SARA, ROOMS.centre)
  lab.driver.fault({ path: /\/rooms\/invitations$/, answer: { status: 400 } })
  await leaveFor(page, 61_000)
  await expect(section(page, 'Your rooms').getByRole('link')).toContainText('Joined')
  await expect(section(page, 'Invitations')).toBeHidden()
})

test('a family finds a room by word and by category, and registers for an event', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  rooms.invite(SARA, ROOMS.centre)
  rooms.add(SARA, ROOMS.parents)
  // Both lists fail, yet there is one alert and one retry, and that retry must bring back the
  // invitations as well as the rooms.
  for (const path of [/\/chat-v2\/rooms$/, /\/rooms\/invitations$/]) {
    lab.driver.fault({ path, answer: { status: 400 } })
  }
  await open(page, lab, SARA, '/rooms')
  await expect(page.getByRole('alert')).toContainText("Rooms couldn't be loaded")
  await press(page, 'Try again')
  await expect(section(page, 'Invitations').getByRole('link')).toContainText('Your center')
  await expect(section(page, 'Your rooms').getByRole('link')).toContainText('Joined')
  await expect(section(page, 'Discover')).toContainText(/Toman \/ month/)
  await expectUsableByEverybody(page)

  await press(page, 'Sleep')
  await expect(section(page, 'Discover').getByRole('link')).toHaveText([/خواب کودک/])
  const search = page.getByRole('textbox', { name: 'Search rooms…' })
  // The category Sleep still applies, so a word that belongs to another room finds nothing.
  // Clearing the search also sets the category back to All, and the same word then finds its room.
  await search.fill('دستشویی')
  await expect(section(page, 'Results')).toContainText('No rooms match')
  // During a search the results replace the other sections, even when nothing matches.
  await expect(page.getByRole('main').getByRole('region')).toHaveCount(1)
  await press(page, 'Clear search')
  await expect(button(page, 'All')).toHaveAttribute('aria-pressed', 'true')
  await search.fill('دستشویی')

  await page.getByRole('tab', { name: 'Events' }).click()
  await expect(page).toHaveURL('/rooms?tab=events')
  await expect(cardOf(page, lab, EVENTS.full)).toContainText('Full')
  // A full event offers nothing to press on its card.
  await expect(cardOf(page, lab, EVENTS.full).getByRole('button')).toHaveCount(0)
  await expectUsableByEverybody(page)
  const free = cardOf(page, lab, EVENTS.free)
  // The request succeeds, but the answer does not say that the seat is hers. The page must not
  // take a status of 200 for a registration.
  const notYet = { registration: { status: 'waiting' } }
  lab.driver.fault({ path: /\/register$/, answer: { status: 200, body: notYet } })
  await free.getByRole('button', { name: 'Register' }).click()
  await expect(page.getByText("We can't tell yet")).toBeVisible()
  await expect(page.getByText("You're registered")).toBeHidden()
  // Here the service does register her and the answer gets lost on the way, unlike a lost request,
  // which never arrives. The page must still find out that she has her seat.
  lab.driver.fault({ path: /\/register$/, lose: 'answer' })
  await free.getByRole('button', { name: 'Register' }).click()
  await expect(page.getByText("You're registered")).toBeVisible()
  await expect(free).toContainText('Registered ✓')

  await page.getByRole('tab', { name: 'Rooms' }).click()
  // The search typed before the visit to the events is still in force, so its one result can be
  // followed.
  await section(page, 'Results').getByRole('link').click()
  await expect(page).toHaveURL(`/rooms/${ROOMS.independence}`)

  await jumpTo(page, '/rooms?tab=events')
  await press(page, 'Registered ✓')
  const registration = page.getByTestId('registration-card')
  // The count includes her own seat. After the cancellation 3 of 100 are taken, which leaves 97.
  await expect(registration).toContainText('4 of 100 registered')
  await press(page, 'Unregister', 'Cancel registration')
  await expect(registration).toContainText('3 of 100 registered · 97 seats left')
  expect(rooms.guest(SARA, EVENTS.free).registration).toBeNull()

  rooms.register(SARA, EVENTS.free)
  rooms.at(ELHAM, EVENTS.free).start()
  await jumpTo(page, '/rooms?tab=events')
  await section(page, 'Live now').getByRole('button', { name: 'Join live' }).click()
  await expect(page).toHaveURL(`/rooms/${roomOfPublicEvent(EVENTS.free)}/live/${EVENTS.free}`)
})

test('a list that cannot be read again stays', async ({ page, lab }) => {
  await open(page, lab, SARA, '/rooms')
  // Two rounds, the rooms first and the events second. The click at the end of the first round
  // opens the tab that the second one needs.
  for (const [list, path] of [
    [section(page, 'Discover').getByRole('link'), /\/chat-v2\/rooms$/],
    [page.getByRole('article'), /\/events$/],
  ] as const) {
    await expect(list.first()).toBeVisible()
    lab.driver.fault({ path, answer: { status: 400 } })
    // Waited for from before the absence, since the failing read goes out when the person comes
    // back.
    const failed = page.waitForResponse((response) => response.status() === 400)
    await leaveFor(page, 120_000)
    // The whole answer must have arrived before the next frame is awaited, or the check below
    // could run ahead of the failure.
    await (await failed).finished()
    // Whoever draws the failure does so in this frame.
    await page.evaluate(() => new Promise(requestAnimationFrame))
    await expect(list.first()).toBeVisible()
    await expect(page.getByRole('alert')).toBeHidden()
    await page.getByRole('tab', { name: 'Events' }).click()
  }
})

test('two thousand rooms are there at once, and drawn as one comes to them', async ({
  page,
  lab,
}) => {
  await page.route(/\/chat-v2\/rooms$/, async (route) => {
    const response = await route.fetch()
    const { rooms, ...rest } = await response.json()
    // Copies of one real room with ids of their own. The last keeps the real id, because the test
    // opens it later and a made-up one would lead to no room.
    const many = Array.from({ length: 2000 }, (_, index) => ({
      ...rooms[0],
      isMember: false,
      roomId: index === 1999 ? rooms[0].roomId : `r${index}`,
      title: `Room ${index}`,
    }))
    await route.fulfill({ response, json: { ...rest, rooms: many } })
  })
  await open(page, lab, SARA, '/rooms')
  const found = section(page, 'Discover').getByRole('link')
  await expect(found.first()).toBeVisible()
  // All 2000 are in the answer, but fewer than 400 may be drawn as links.
  expect(await found.count()).toBeLessThan(400)
  const scroller = page.getByRole('main').locator('..')
  // The height can change as more rooms are drawn, so one jump to the end may fall short.
  // Scrolling and looking are repeated together until the last room is in view.
  await expect(async () => {
    await scroller.evaluate((element) => element.scrollTo(0, element.scrollHeight))
    await expect(page.getByText('Room 1999', { exact: true })).toBeInViewport({ timeout: 500 })
  }).toPass()

  await found.last().click()
  await expect(page).not.toHaveURL('/rooms')
  await button(page, 'Back').click()
  // Going back must restore the place and the keyboard's focus at the last room, not start again
  // at the top.
  await expect(found.last()).toHaveText(/Room 1999/)
  await expect(found.last()).toBeFocused()
  await expect(found.last()).toBeInViewport()
})

test('a seat is paid for once, however often and late the bank sends its payer back', async ({
  page,
  lab,
}) => {
  const { rooms, bank } = lab.driver
  const path = eventPath(EVENTS.paid)
  const sheet = page.getByTestId('payment-return-sheet')
  const registration = page.getByTestId('registration-card')
  const completions: string[] = []
  stayWhenAsked(page)
  // The real price is kept aside while the page loads a lower one. It is put back before she pays,
  // so the page asks for 200,000 Toman when the seat costs 250,000.
  const { priceToman } = rooms.event(EVENTS.paid)
  rooms.changeEvent(EVENTS.paid, { priceToman: 200_000 })
  await open(page, lab, SARA, '/rooms?tab=events')
  await cardOf(page, lab, EVENTS.paid).getByRole('button', { name: 'Register' }).click()
  await expect(page.getByTestId('event-price')).toContainText('200,000 Toman')
  rooms.changeEvent(EVENTS.paid, { priceToman })
  await press(page, 'Pay & register')
  // Nobody is sent to the bank with an outdated price: the new one is named first, and she has to
  // begin again knowing it.
  await expect(page.getByText('The price is now 250,000 Toman')).toBeVisible()
  await cardOf(page, lab, EVENTS.paid).getByRole('button', { name: 'Register' }).click()
  await expect(page.getByTestId('event-price')).toContainText('250,000 Toman')
  await press(page, 'Pay & register', 'Fail')
  await expect(sheet).toContainText('Payment unsuccessful')
  // The address is free of the order and its result, so a reload does not tell of the failed
  // payment again.
  await expect(page).toHaveURL(path)

  await press(page, 'OK', 'Register · 250,000 Toman', 'Pay & register')
  await expect(button(page, 'Pay')).toBeVisible()
  // The bank sends her back before the payment is confirmed. The page must claim neither success
  // nor failure.
  bank.confirmLate(SARA)
  await press(page, 'Pay')
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  await expect(page.getByText("You're registered")).toHaveCount(0)
  await press(page, 'OK')

  // As in the Android shell, where the page stays open behind the bank.
  bank.confirm()
  // Counts the registration requests from here on. The address is visited twice and the page
  // reloaded once, and all of that may cause a single request.
  page.on('request', (sent) => sent.url().endsWith('/register') && completions.push(sent.url()))
  // The same address that the bank would send her to, made for her latest order.
  const wayBack = `${path}?order=${bank.ordersOf(SARA).at(-1)?.orderId}&result=paid`
  await jumpTo(page, wayBack)
  await expect(registration).toContainText("You're registered")
  await jumpTo(page, wayBack)
  await expect(page).toHaveURL(path)
  await page.reload()
  await press(page, 'Unregister')
  await expect(page.getByRole('alertdialog')).toContainText('is not returned automatically')
  expect(completions).toHaveLength(1)
  // The first order failed at the bank and the second was paid. Opening the way back again has
  // added no third.
  expect(bank.ordersOf(SARA).map(({ state }) => state)).toEqual(['failed', 'paid'])
  expect(rooms.guest(SARA, EVENTS.paid).registration).toBe('registered')
})

test('on a poor line nobody waits in vain, is pulled to the bank, or loses an order to a reload', async ({
  page,
  lab,
}) => {
  const { rooms, bank } = lab.driver
  const path = eventPath(EVENTS.paid)
  // Sets a fault that holds back an answer for this path, and returns the function that lets it
  // arrive. Called anew for each answer that a step wants to control.
  const held = (path: string) => {
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ path, delay })
    return arrive
  }
  // Twenty events on the days from 10 to 29, each day being 86,400,000 milliseconds. With those of
  // the seed there are 24, so the first page of 20 leaves four for "Show more".
  for (let day = 10; day < 30; day++) {
    const startAt = Date.now() + day * 86_400_000
    rooms.createEvent({ roomId: ROOMS.sleep, title: `Day ${day}`, scope: 'public', startAt })
  }
  await open(page, lab, SARA, path)
  const askForPayment = held('/register')
  await press(page, /^Register ·/, 'Pay & register')
  // She leaves while the answer that would send her to the bank is still on its way. When it
  // comes, she must stay on the rooms page.
  await jumpTo(page, '/rooms')
  await expect(section(page, 'Discover')).toBeVisible()
  const refused = page.waitForEvent('requestfinished', (sent) => sent.url().endsWith('/register'))
  askForPayment()
  await refused

  await page.context().setOffline(true)
  await page.getByRole('tab', { name: 'Events' }).click()
  await expect(page.getByRole('alert')).toContainText("Events couldn't be loaded")
  // Nobody presses "Try again" here: the events have to load by themselves once the line is back.
  await page.context().setOffline(false)
  await expect(page.getByRole('article')).toHaveCount(20)
  lab.driver.fault({ path: '/chat-v2/events', answer: { status: 400 } })
  await press(page, 'Show more')
  await expect(button(page, 'Try again')).toBeVisible()
  // A failed second page takes nothing away from the first: the twenty stay, and the retry adds
  // the other four.
  await expect(page.getByRole('article')).toHaveCount(20)
  await press(page, 'Try again')
  await expect(page.getByRole('article')).toHaveCount(24)

  await cardOf(page, lab, EVENTS.paid).getByRole('button', { name: 'Register' }).click()
  await press(page, 'Pay & register')
  // Two answers are held around the reload: first the event itself, so that the page is caught
  // still loading, then the registration. The order must outlive a reload that falls between them.
  const firstRead = held(`/chat-v2/events/${EVENTS.paid}`)
  await press(page, 'Pay')
  await expect(button(page, 'Back to the Room')).toBeVisible()
  const complete = held('/register')
  await page.reload()
  firstRead()
  // The event is known by now but the payment is not settled, so the button must not start a
  // second one.
  await expect(button(page, /^Register ·/)).toBeDisabled()
  // With the next read held as well, the card has to show the seat from the registration's answer
  // alone, and no button to pay again may appear in the meantime.
  const readAgain = held(`/chat-v2/events/${EVENTS.paid}`)
  complete()
  await expect(page.getByTestId('registration-card')).toContainText("You're registered")
  await expect(button(page, /^Register ·/)).toHaveCount(0)
  readAgain()
  await expect(page).toHaveURL(path)
  expect(bank.ordersOf(SARA).filter(({ state }) => state === 'paid')).toHaveLength(1)
})

test('a part that is missing keeps nobody from the bank', async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true, skills: false } })
  // Holds the request itself before it goes out, whereas the helper of the same name above delays
  // through a fault of the lab.
  const held = async (path: RegExp) => {
    const { delay, arrive } = heldAnswer()
    await page.route(path, (route) => delay.then(() => route.continue()))
    return arrive
  }
  // The drawer's part of the app cannot be loaded. Pressing Menu runs into that and makes the page
  // send the `?fresh=` request, whose answer is held back.
  await page.route(/\/assets\/NavDrawer-/, (route) => route.fulfill({ status: 404 }))
  const tellOfBuild = await held(/\?fresh=/)
  const openBank = await held(/\/bank\//)
  await open(page, lab, SARA, '/rooms?tab=events')
  const register = cardOf(page, lab, EVENTS.paid).getByRole('button', { name: 'Register' })
  await expect(register).toBeVisible()
  const asked = page.waitForRequest(/\?fresh=/)
  await press(page, 'Menu')
  await asked
  await register.click()
  const leaving = page.waitForRequest(/\/bank\//)
  // The test tool's press may last until the bank has answered.
  const pressed = press(page, 'Pay & register')
  // The page is on its way to the bank when the answer about the build comes. A reload at this
  // moment would break off the payment.
  await leaving
  tellOfBuild()
  // Time for the reload that must not come.
  await wait(1000)
  openBank()
  // Awaited in the end, so that a failure of the press still fails the test.
  await pressed
  await expect(button(page, 'Pay')).toBeVisible()
})

test('an address proves no payment, and whoever pays for the last seat too late is told so', async ({
  page,
  lab,
}) => {
  const sheet = page.getByTestId('payment-return-sheet')
  // The address claims a paid result for an order that does not exist. The page asks the service
  // and does not believe the address.
  await open(page, lab, SARA, `${eventPath(EVENTS.paid)}?order=made-up&result=paid`)
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  await press(page, 'OK', /^Register ·/, 'Pay & register')
  await expect(button(page, 'Pay')).toBeVisible()
  // Whoever comes back by themselves may have paid, and reads what to do then.
  await page.goto(eventPath(EVENTS.paid))
  await expect(page.getByTestId('registration-card')).toContainText('If you have already paid')
  await press(page, /^Register ·/)
  await expect(page.getByRole('alertdialog')).toContainText('If you have already paid')
  await press(page, 'Pay & register')
  await expect(button(page, 'Pay')).toBeVisible()
  // The last seats go while she is at the bank, so the payment succeeds but the registration
  // cannot.
  lab.driver.rooms.fillSeats(EVENTS.paid)
  await press(page, 'Pay')
  await expect(sheet).toContainText('Paid, but the event is full')
  await press(page, 'OK')
  // The button must not offer another payment, and the card must not claim a seat.
  await expect(button(page, 'Full')).toBeDisabled()
  await expect(page.getByTestId('registration-card')).toContainText('Not registered')
})

test('a member is reminded, sees the host begin, and hears what was recorded', async ({
  page,
  lab,
  openDevice,
}) => {
  const { rooms } = lab.driver
  const path = eventPath(EVENTS.startable, ROOMS.parents)
  await open(page, lab, PARVIN, path)
  const reminder = page.getByRole('switch', { name: 'Remind me' })
  await reminder.click()
  await expect(reminder).toBeChecked()
  // The switch shows the new state before it can be used again, so the second click waits until it
  // is enabled.
  await expect(reminder).toBeEnabled()
  await reminder.click()
  await expect(reminder).not.toBeChecked()
  await expect(button(page, 'Start event')).toBeHidden()
  await press(page, 'View event')
  await expect(page.getByRole('dialog', { name: 'Starting soon' })).toBeVisible()

  const host = await open(await openDevice(), lab, MARYAM, path)
  // The event does begin although its answer is lost, and the host must reach the live page all
  // the same.
  lab.driver.fault({ path: /\/controls\/start$/, lose: 'answer' })
  await press(host, 'Start event')
  await expect(host).toHaveURL(`/rooms/${ROOMS.parents}/live/${EVENTS.startable}`)
  await press(host, 'OK', 'Leave', 'Leave')
  await expect(host.getByText('Live now').first()).toBeVisible()
  // Moves the member's clock on by fifteen seconds, so that her page notices the start through its
  // own timers without a real wait.
  await page.clock.fastForward(15_000)
  await expect(button(page, 'Join event')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()

  rooms.add(PARVIN, ROOMS.sleep)
  rooms.fillComments(EVENTS.ended, 60)
  await jumpTo(page, `${eventPath(EVENTS.ended, ROOMS.sleep)}?recording=1`)
  const sound = page.getByTestId('recording-player').locator('audio')
  // The duration is NaN until the browser has read the sound's metadata, and NaN is not greater
  // than 1. Passing therefore shows that the recording can really be loaded.
  await expect
    .poll(() => sound.evaluate((audio: HTMLAudioElement) => audio.duration))
    .toBeGreaterThan(1)
  const source = await sound.getAttribute('src')
  await press(page, 'Hide player', 'Watch recording')
  // Hiding and showing the player must bring back the same source and not ask for another one.
  await expect(sound).toHaveAttribute('src', source ?? '')
  const comments = page.getByRole('main').getByRole('listitem')
  // The newest comment stands last, and "Show more" adds to those drawn at first, so the count is
  // compared with the one before.
  await expect(comments.last()).toContainText('(60)')
  const shown = await comments.count()
  await press(page, 'Show more')
  await expect.poll(() => comments.count()).toBeGreaterThan(shown)
  await expectUsableByEverybody(page)

  // A passing refusal and a missing event look different: the first offers a retry, and the retry
  // then finds that the event does not exist.
  lab.driver.fault({ path: /\/events\/gone$/, answer: { status: 429 } })
  await jumpTo(page, eventPath('gone', ROOMS.sleep))
  await press(page, 'Try again')
  await expect(page.getByText("This event isn't available.")).toBeVisible()
})

test('an event that was called off looks so in its room, and nobody is told to join one that is over', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  rooms.changeEvent(EVENTS.startable, { status: 'cancelled' })
  await open(page, lab, PARVIN, `/rooms/${ROOMS.parents}`)
  await press(page, 'Events')
  const row = page.getByRole('list', { name: 'Events' }).getByRole('button')
  await expect(row).toContainText('Cancelled')
  await expectUsableByEverybody(page)

  // Registered for an event that is already over: the card still says so, but must not speak of
  // joining it live.
  rooms.register(PARVIN, EVENTS.recorded)
  await jumpTo(page, eventPath(EVENTS.recorded))
  const registration = page.getByTestId('registration-card')
  await expect(registration).toContainText("You're registered")
  await expect(registration).not.toContainText('join it live')
})

test('a shared link invites a stranger, and leads a member in after one splash', async ({
  page,
  lab,
  openDevice,
}) => {
  const title = page.getByRole('heading', { level: 1 })
  await page.goto(`/events/${EVENTS.paid}`)
  await expect(title).toHaveText('کارگاه آمادگی برای مدرسه')
  // No language has been chosen yet, so a stranger reads the price in Persian digits. After the
  // switch to English the same kind of page is opened for a room.
  await expect(page.getByText('۲۵۰٬۰۰۰ تومان')).toBeVisible()
  await expectUsableByEverybody(page)
  await inLanguage(page, 'en')
  await page.goto(`/r/${ROOMS.sleep}`)
  await expect(title).toHaveText('خواب کودک')
  await jumpTo(page, '/events/gone')
  // Nothing is known about this event, so the page falls back to a general title and must not call
  // it free.
  await expect(title).toHaveText("You're invited to an event on Quorel")
  await expect(page.getByText('Free', { exact: true })).toBeHidden()
  await page.getByRole('link', { name: 'Sign in to register' }).click()
  await expect(page).toHaveURL('/login')

  const member = await openDevice()
  await member.addInitScript(() => {
    // A set of elements, so a splash that is still there at the next change is not counted twice.
    // The number is written to the root element, where the test can read it.
    const splashes = new Set<Element>()
    new MutationObserver(() => {
      for (const splash of document.querySelectorAll('.z-splash')) splashes.add(splash)
      document.documentElement.dataset.splashes = String(splashes.size)
    }).observe(document, { childList: true, subtree: true })
    // Replaces the clipboard with the session's storage, so that the copied link can be read back
    // without a permission.
    navigator.clipboard.writeText = async (text) => sessionStorage.setItem('copied', text)
  })
  await open(member, lab, SARA, `/events/${EVENTS.free}`)
  await press(member, 'Share this event', 'Copy link')
  await expect(member).toHaveURL(eventPath(EVENTS.free))
  await expect(member.locator('html')).toHaveAttribute('data-splashes', '1')
  expect(await member.evaluate(() => sessionStorage.getItem('copied'))).toBe(
    `${APP}/events/${EVENTS.free}`,
  )

  // The encoded characters must stay part of the id. `%2F` must not turn into a path that leads to
  // the settings, and `%3F` and `%26` must not turn into a query that tells of a paid order.
  for (const [link, lands] of [
    ['/events/..%2Fsettings', '/rooms?tab=events'],
    ['/r/x%3Forder%3D1%26result%3Dpaid', '/rooms/x%3Forder%3D1%26result%3Dpaid'],
  ] as const) {
    await member.goto(link)
    await expect(member.getByRole('main')).toBeVisible()
    await expect(member).toHaveURL(lands)
  }
})
