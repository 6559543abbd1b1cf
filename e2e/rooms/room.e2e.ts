import type { Page } from '@playwright/test'
import { EVENTS, PARENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { composer, messages, write } from '../shared/chat-steps.ts'
import { watchDrawing } from '../shared/drawing.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { button, open, press, says, stayWhenAsked } from './steps.ts'

async function dismiss(page: Page, name: string): Promise<void> {
  await button(page, name).press('Enter')
  await expect(page.getByRole('dialog')).toBeHidden()
}
const HOUR = 3_600_000
const said = (page: Page, text: string) => messages(page).getByText(text)

async function openActionsOf(page: Page, text: string): Promise<void> {
  const row = messages(page).locator('.group\\/message', { hasText: text })
  await row.getByRole('button', { name: 'Message actions' }).press('Enter')
  await expect(button(page, 'Reply')).toBeVisible()
}

/** Lets the page's time pass, a poll at a time, until it shows what has changed. */
const afterPoll = (page: Page, shown: ReturnType<Page['getByText']>) =>
  expect(async () => {
    await page.clock.fastForward(20_000)
    await expect(shown).toBeVisible({ timeout: 2000 })
  }).toPass()

test('a stranger agrees, joins, writes and leaves, and comes back without being asked again', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  await open(page, lab, SARA, ROOMS.independence)
  const sponsor = page.getByRole('link', { name: 'Sponsored content' })
  await expect(sponsor).toHaveAttribute('href', 'https://example.com/badbadak')
  await expect(messages(page)).toBeHidden()
  await expectUsableByEverybody(page)

  await press(page, 'Join Room')
  await says(page, 'Quorel community principles')
  await expectUsableByEverybody(page)
  lab.driver.fault({ path: /\/join$/, answer: { status: 403, body: { code: 'ROOM_BLOCKED' } } })
  await press(page, 'Agree & Join')
  await says(page, 'You cannot join this Room.')
  await dismiss(page, 'Not now')
  await press(page, 'Join Room')
  lab.driver.fault({ path: /\/join$/, lose: 'answer' })
  await press(page, 'Agree & Join')
  await says(page, /^You joined/)

  await write(page, 'hello from Sara')
  await expect(said(page, 'hello from Sara')).toBeVisible()
  lab.driver.fault({ path: '/attachments/init', answer: { status: 413 } })
  const picker = page.waitForEvent('filechooser')
  await press(page, 'Add attachment')
  await press(page, 'Document or file')
  const film = { name: 'film.txt', mimeType: 'text/plain', buffer: Buffer.from('long') }
  await (await picker).setFiles([film])
  await press(page, 'Send message')
  await says(page, 'This file is too large to be sent.')
  await press(page, 'Delete')
  rooms.change(ROOMS.independence, { slowModeSeconds: 300 })
  await write(page, 'and once more')
  await says(page, 'Wait a little before your next message')
  await press(page, 'Delete')
  const members = heldAnswer()
  lab.driver.fault({ path: /\/members$/, delay: members.delay })
  await press(page, 'Mute this Room')
  await expect(button(page, 'Unmute this Room')).toBeEnabled()
  members.arrive()
  expect(rooms.standing(SARA, ROOMS.independence).notifyLevel).toBe('muted')

  rooms.change(ROOMS.independence, { sponsored: '{"text":"Books","url":"javascript:alert(1)"}' })
  lab.driver.fault({ path: /\/leave$/, lose: 'answer' })
  await composer(page).fill('half a thought')
  await press(page, 'Leave Room', 'Leave Room')
  await says(page, 'You left the Room')
  expect(await isHeld(page), 'by words for a Room that was left').toBe(false)
  await says(page, 'Books')
  await expect(sponsor).toBeHidden()
  await press(page, 'Join Room')
  await expect(said(page, 'hello from Sara')).toBeVisible()

  await jumpTo(page, `/rooms/${ROOMS.sleep}`)
  await press(page, 'Join Room')
  await says(page, 'Before you join this Room:')
  await expect(page.getByText('Quorel community principles')).toBeHidden()
  await jumpTo(page, `/rooms/${ROOMS.centre}`)
  await says(page, 'This Room is no longer available.')
})

test('a paid room lets in only whom the service has, however the bank sends them back', async ({
  page,
  lab,
}) => {
  const { rooms, bank } = lab.driver
  const isMember = () => rooms.standing(SARA, ROOMS.paid).isMember
  const sheet = page.getByTestId('payment-return-sheet')
  const joins: string[] = []
  page.on('request', (call) => {
    if (call.method() === 'POST' && call.url().endsWith('/join')) joins.push(call.url())
  })
  stayWhenAsked(page)
  await open(page, lab, SARA, ROOMS.paid)
  await expect(page.getByTestId('room-price')).toContainText('180,000 Toman / month')
  await press(page, 'Join Room', 'Agree & Join', 'Fail')
  await expect(sheet).toContainText('Payment unsuccessful')
  await expect(page).toHaveURL(`/rooms/${ROOMS.paid}`)
  await press(page, 'OK')

  await jumpTo(page, `/rooms/${ROOMS.paid}?order=made-up&result=paid`)
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  await dismiss(page, 'OK')
  await press(page, 'Join Room')
  await expect(button(page, 'Pay')).toBeVisible()
  bank.confirmLate(SARA)
  await press(page, 'Pay')
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  await expect(page.getByText(/^You joined/)).toBeHidden()
  expect(isMember()).toBe(false)
  await press(page, 'OK')

  // As in the Android app, where the page stays open behind the bank.
  bank.confirm()
  const wayBack = `/rooms/${ROOMS.paid}?order=${bank.ordersOf(SARA).at(-1)?.orderId}&result=paid`
  joins.length = 0
  lab.driver.fault({ path: /\/join$/, lose: 'answer' })
  await jumpTo(page, wayBack)
  await says(page, /^You joined/)
  await expect(messages(page)).toBeVisible()
  // The second tap on the bank's link comes as the page forgets the order of the first.
  await page.evaluate((to) => {
    const { replaceState } = history
    history.replaceState = (...address) => {
      history.replaceState = replaceState
      history.replaceState(...address)
      queueMicrotask(() => {
        history.pushState({ key: 'second' }, '', to)
        dispatchEvent(new PopStateEvent('popstate'))
      })
    }
  }, wayBack)
  await jumpTo(page, wayBack)
  await expect(page).toHaveURL(`/rooms/${ROOMS.paid}`)

  rooms.endPaidMonth(SARA, ROOMS.paid)
  // Newcomers pay more by now, and a member what they have always paid.
  rooms.change(ROOMS.paid, { priceToman: 250_000 })
  // As from the bank's page in a second tab, or after Back: that order has ended.
  await page.goto(wayBack)
  await expect(page.getByTestId('room-grace')).toBeVisible()
  await expect(page).toHaveURL(`/rooms/${ROOMS.paid}`)
  expect(joins).toHaveLength(1)
  await press(page, 'Renew', 'Pay')
  await says(page, 'Room subscription renewed')
  await expect(page.getByTestId('room-grace')).toBeHidden()
  expect(bank.ordersOf(SARA).map(({ state }) => state)).toEqual(['failed', 'paid', 'paid'])
})

test('an order outlasts a reload and a late bank, and is completed without going there again', async ({
  page,
  lab,
}) => {
  const { rooms, bank } = lab.driver
  const sheet = page.getByTestId('payment-return-sheet')
  const { delay, arrive } = heldAnswer()
  await open(page, lab, SARA, ROOMS.paid)
  const price = heldAnswer()
  lab.driver.fault({ path: /\/join$/, delay: price.delay })
  await press(page, 'Join Room', 'Agree & Join', 'Not now')
  await expect(button(page, 'Join Room')).toHaveAttribute('aria-busy', 'true')
  price.arrive()
  await expect(button(page, 'Join Room')).not.toHaveAttribute('aria-busy')
  await press(page, 'Join Room', 'Agree & Join')
  await expect(button(page, 'Pay')).toBeVisible()
  bank.confirmLate(SARA)
  lab.driver.fault({ path: /\/join$/, lose: 'request', delay })
  await press(page, 'Pay')
  await expect(button(page, 'Join Room')).toHaveAttribute('aria-busy', 'true')
  await page.reload()
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  arrive()
  const late = heldAnswer()
  lab.driver.fault({ path: /\/join$/, delay: late.delay })
  await press(page, 'Check again')
  await jumpTo(page, '/rooms')
  await expect(sheet).toBeHidden()
  late.arrive()
  await says(page, "The payment isn't confirmed yet")
  await expect(page.getByText(/^You can't join/)).toBeHidden()
  await press(page, 'Open')
  await expect(button(page, 'Check again')).toBeEnabled()
  await expect(sheet).toContainText("The payment isn't confirmed yet")
  bank.confirm()
  await press(page, 'Check again')
  await says(page, /^You joined/)
  await expect(sheet).toBeHidden()
  await expect(page).toHaveURL(`/rooms/${ROOMS.paid}`)
  expect(rooms.standing(SARA, ROOMS.paid).isMember).toBe(true)
  expect(bank.ordersOf(SARA)).toHaveLength(1)
})

test('who was signed out at the bank is a member after signing in, and nobody else is led there', async ({
  page,
  lab,
}) => {
  const { rooms, bank } = lab.driver
  const joins: string[] = []
  page.on('request', (call) => call.url().endsWith('/join') && joins.push(call.method()))
  // One that has a price without being closed to anybody.
  const room = ROOMS.independence
  await open(page, lab, SARA, room)
  await press(page, 'Join Room')
  rooms.change(room, { priceToman: 90_000 })
  await press(page, 'Agree & Join')
  await says(page, 'The price is now 90,000 Toman')
  await press(page, 'Agree & Join')
  await expect(button(page, 'Pay')).toBeVisible()
  const wayBack = bank.pay(SARA)
  joins.length = 0
  const endSession = async () => {
    await page.goto('/offline.html')
    await page.evaluate(() => localStorage.setItem('quorel_token', 'expired'))
    const body = { statusCode: 401, message: 'The refresh token has expired' }
    lab.driver.fault({ path: '/auth/token/refresh', answer: { status: 401, body } })
    await page.goto(wayBack)
  }
  const signIn = async (phone: string) => {
    await page.getByLabel('Mobile number').fill(phone.slice(3))
    await press(page, 'Send code')
    await page.getByLabel('6-digit code').fill(await page.getByTestId('login-dev-code').innerText())
  }

  await endSession()
  await press(page, 'Start', 'I accept')
  await signIn(AMIR)
  await expect(page).toHaveURL('/')
  await expect(page.getByRole('navigation').first()).toBeVisible()
  await page.goto(wayBack)
  await expect(page).toHaveURL('/')
  await expect(page.getByRole('navigation').first()).toBeVisible()
  expect(joins).toEqual([])

  // The price went while its payer was away: what was paid for is still completed.
  rooms.change(room, { priceToman: null })
  await endSession()
  await signIn(SARA)
  await says(page, /^You joined/)
  expect(rooms.standing(SARA, room).isMember).toBe(true)
})

test('an address that names an order joins or registers nobody where nothing is sold', async ({
  page,
  lab,
}) => {
  const sent: string[] = []
  page.on('request', (call) => {
    if (/\/(join|register)$/.test(call.url())) sent.push(call.url())
  })
  await open(page, lab, SARA, `${ROOMS.independence}?order=made-up&result=paid`)
  await expect(button(page, 'Join Room')).toBeEnabled()
  await jumpTo(page, `/rooms/${ROOMS.parents}/events/${EVENTS.free}?order=made-up&result=paid`)
  await expect(button(page, 'Register')).toBeEnabled()

  // Nobody can tell whether the room has a price.
  lab.driver.fault({ path: /\/preview$/, answer: { status: 500 }, times: 9 })
  await page.goto(`/rooms/${ROOMS.sleep}?order=made-up&result=paid`)
  await expect(button(page, 'Try again')).toBeVisible()
  expect(sent).toEqual([])
})

test('a member learns of a warning, a pause and a removal, and no poll draws a message again', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const host = rooms.staff(MARYAM, ROOMS.parents)
  // A midnight rightly draws the days anew: the journey's leaps must not reach the next one.
  const tehran = 3.5 * HOUR
  const untilMidnight = 24 * HOUR - ((Date.now() + tehran) % (24 * HOUR))
  if (untilMidnight < HOUR / 6) await page.clock.setSystemTime(Date.now() - HOUR / 6)
  const takeDrawn = await watchDrawing(page, 'message', '_id')
  await open(page, lab, PARVIN, ROOMS.parents)
  await expect(messages(page).getByText('Moderator')).toBeVisible()
  await expect(button(page, 'Pinned 2')).toBeVisible()

  await press(page, 'Events', 'Remind me')
  await expect(button(page, 'Reminder on')).toBeVisible()
  rooms.at(MARYAM, EVENTS.startable).start()
  await expect(button(page, 'Join event')).toBeVisible()
  await press(page, 'Raise hand')
  await expect(button(page, 'Hand raised')).toBeVisible()
  await expectUsableByEverybody(page)
  expect(await takeDrawn()).not.toEqual([])

  // A notice above takes rows out of sight, and brings none into it.
  host.warn(PARVIN, 'spam', 'No selling, please')
  host.pause(PARVIN, 60, 'spam')
  await afterPoll(page, page.getByText('Your posting access in this Room is paused until'))
  await says(page, 'Reason: Spam')
  await says(page, 'No selling, please')
  host.unpin(host.pins()[0]?.messageId ?? '')
  await afterPoll(page, button(page, 'Pinned 1'))
  await press(page, 'Mute this Room')
  await expect(button(page, 'Unmute this Room')).toHaveAttribute('aria-disabled', 'false')
  expect(await takeDrawn()).toEqual([])
  await expectUsableByEverybody(page)

  // What a small phone has left above its keyboard.
  await page.setViewportSize({ width: 360, height: 380 })
  await expect(composer(page)).toBeInViewport({ ratio: 1 })

  await page.setViewportSize({ width: 390, height: 844 })
  await openActionsOf(page, 'لطفاً اینجا چیزی نفروشید.')
  await press(page, 'Comments')
  await page.getByRole('textbox', { name: 'Write a comment…' }).fill('half a comment')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()
  await composer(page).fill('half a thought')
  host.setReadOnly(true)
  await afterPoll(page, page.getByText('half a thought – half a comment'))
  await expect(composer(page)).toBeHidden()
  host.setReadOnly(false)
  await afterPoll(page, composer(page))
  await expect(composer(page)).toHaveValue('half a thought')

  host.remove(PARVIN)
  await page.clock.fastForward(30_000)
  await expect(button(page, 'Join Room')).toBeVisible()
  await press(page, 'Discard')
  expect(await isHeld(page), 'by words for a Room that they were removed from').toBe(false)
})

test('a banned member appeals, and finds what they had written when the ban ends', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const host = rooms.staff(MARYAM, ROOMS.parents)
  await open(page, lab, PARVIN, ROOMS.parents)
  await expect(said(page, 'لطفاً اینجا چیزی نفروشید.')).toBeVisible()
  host.pause(PARVIN, 60, 'spam')
  await write(page, 'a moment too late')
  await expect(button(page, 'Retry')).toBeVisible()
  // Above the chat and as a toast, long before the next poll.
  await expect(page.getByText('Your posting access in this Room is paused until')).toHaveCount(2)
  await composer(page).fill('half a thought')
  host.ban(PARVIN, 'spam')
  await afterPoll(page, button(page, 'Request review'))
  host.unban(PARVIN)
  await afterPoll(page, said(page, 'a moment too late'))
  await expect(composer(page)).toHaveValue('half a thought')

  host.ban(PARVIN, 'spam')
  await afterPoll(page, page.getByRole('heading', { name: 'Access to this Room is restricted' }))
  await press(page, 'Request review')
  await composer(page).fill('It was not me')
  lab.driver.fault({ path: /\/appeal$/, answer: { status: 500 } })
  await press(page, 'Submit request')
  await says(page, "We can't tell yet")
  await jumpTo(page, '/rooms')
  await expect(button(page, 'Submit request')).toBeHidden()
  await page.goBack()
  await expect(composer(page)).toHaveValue('It was not me')
  await expectUsableByEverybody(page)
  const message = { code: 'APPEAL_COOLDOWN', retryAfterSeconds: 7200 }
  lab.driver.fault({ path: /\/appeal$/, answer: { status: 429, body: { message } } })
  await composer(page).fill('It really was not')
  await button(page, 'Submit request').press('Enter')
  await says(page, 'You can appeal again in 2 hours.')

  // Another service may not even show the room to whom it has banned.
  lab.driver.fault({ path: /\/preview$/, answer: { status: 403, body: { code: 'ROOM_BLOCKED' } } })
  await page.reload()
  await press(page, 'Request review')
  await composer(page).fill('It was')
  host.unban(PARVIN)
  await afterPoll(page, said(page, 'لطفاً اینجا چیزی نفروشید.'))
  await expect.poll(() => isHeld(page), 'by an appeal against no ban').toBe(false)
  host.ban(PARVIN, 'spam')
  await afterPoll(page, button(page, 'Request review'))
  await press(page, 'Request review')
  await composer(page).fill('It was my brother')
  lab.driver.fault({ path: /\/appeal$/, lose: 'answer' })
  await press(page, 'Submit request')
  await says(page, 'Your appeal has been received')
  await expect.poll(() => isHeld(page), 'by what was sent').toBe(false)
  rooms.decideAppeal(PARVIN, 'reject', 'The ban was right')
  await afterPoll(page, page.getByText('The ban was right'))
  await expect(button(page, 'Request review')).toBeHidden()
  host.unban(PARVIN)
  await afterPoll(page, said(page, 'لطفاً اینجا چیزی نفروشید.'))
})

test('a moderator follows pins, searches, mentions, and removes what is below their rank', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const PINNED = 'این اتاق برای خود ماست'
  for (let count = 1; count <= 800; count++) {
    lab.driver.as(PARENTS.leila).send(ROOMS.parents, `filler ${count}`)
  }
  lab.driver.as(ELHAM).send(ROOMS.parents, 'a word from the co-host')
  lab.driver.as(PARENTS.kamran).send(ROOMS.parents, 'buy my syrup')
  await open(page, lab, AMIR, ROOMS.parents)
  await expect(messages(page).getByText('Co-host', { exact: true })).toBeVisible()

  await openActionsOf(page, 'a word from the co-host')
  await expect(button(page, 'Remove from the Room')).toBeHidden()
  await expect(button(page, /^React with/).first()).toBeVisible()
  await expect(button(page, 'More reactions')).toBeHidden()
  await page.keyboard.press('Escape')
  await openActionsOf(page, 'buy my syrup')
  await press(page, 'Remove from the Room')
  await page.getByRole('radio', { name: 'Spam' }).check()
  await press(page, /^Remove/)
  await expect(page.getByText('buy my syrup')).toHaveCount(0)
  await page.reload()
  await expect(said(page, 'Message removed by moderation')).toBeVisible()

  await composer(page).pressSequentially('thanks @اله')
  await page.getByRole('option', { name: /الهام/ }).click()
  await press(page, 'Send message')
  await messages(page)
    .getByRole('button', { name: /^@.*الهام/ })
    .click()
  await expect(page.getByRole('dialog').getByText('Co-host')).toBeVisible()
  await page.keyboard.press('Escape')

  await press(page, 'Pinned 2', new RegExp(PINNED))
  await expect(said(page, PINNED)).toBeInViewport()
  await press(page, 'Search')
  await page.getByRole('dialog').getByRole('textbox').fill('filler 755')
  await expectUsableByEverybody(page)
  await press(page, /filler 755/)
  await expect(said(page, 'filler 755')).toBeInViewport()
  await press(page, 'Pinned 2', new RegExp(PINNED))
  await expect(said(page, PINNED)).toBeInViewport()

  await press(page, 'Mute this Room')
  await expect(button(page, 'Unmute this Room')).toBeVisible()
  await press(page, 'Room details')
  await expect(messages(page)).toBeHidden()
  await press(page, 'Search')
  await expect(page.getByRole('dialog', { name: 'Search' })).toBeVisible()
  await page.keyboard.press('Escape')

  await press(page, 'Room details')
  await expect(messages(page)).toBeHidden()
  rooms.add(AMIR, ROOMS.sleep)
  lab.driver.as(ELHAM).send(ROOMS.parents, 'news from the muted room')
  lab.driver.as(ELHAM).send(ROOMS.sleep, 'news from another room')
  await says(page, 'news from another room')
  expect(await page.getByText('news from the muted room').count()).toBe(0)
  await press(page, 'Open')
  await expect(said(page, 'news from another room')).toBeVisible()
  await expect(page).toHaveURL(`/rooms/${ROOMS.sleep}`)
})
