/*
 * Drives the rooms pages in a browser while requests, answers or connections get lost, and checks
 * that no deed is doubled, denied or wrongly claimed. A test readies its state through lab.driver,
 * sets a fault, presses, and then compares what the page says with what the driver holds. Order
 * matters: a fault goes in before the request it is meant for, and a wait for a request or
 * response starts before the step that sets it off. Answers are held back with heldAnswer and let
 * go with arrive(), and waiting times are skipped with page.clock. The tests share no state of
 * their own beyond the ROOM constant.
 */
import { EVENTS, PARENTS, ROOMS, roomOfPublicEvent } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages } from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'
import { inSheet, press, row, sheet } from './sheet-steps.ts'
import { open, says, press as tap } from './steps.ts'

const ROOM = ROOMS.parents

test('a formal warning goes out once, and one that the connection has doubled is pointed out', async ({
  page,
  lab,
}) => {
  const host = lab.driver.rooms.staff(MARYAM, ROOM)
  // Reads the count from the driver, not from the page. It is undefined when nobody matches the
  // name, so a missing member fails the check as well.
  const warningsOf = (name: string) => host.members(name).members[0]?.warningCount
  const note = () => sheet(page).getByRole('textbox')
  const warnings: string[] = []
  // Counts what the page sends, including a request that is lost on its way.
  page.on('request', (sent) => sent.url().endsWith('/warn') && warnings.push(sent.url()))
  await open(page, lab, MARYAM, `${ROOM}/manage`)
  await press(page, /^Members/)
  await press(page, 'بابک', 'Send warning')
  await note().fill('Please be kind.')
  // A click near the top of the page must not cost the note that has been typed.
  await page.mouse.click(195, 20)
  await expect(note()).toHaveValue('Please be kind.')

  await page.getByRole('radio', { name: 'Harassment' }).press('Space')
  // The request itself is lost, so no warning is stored, but the page cannot know that. Set only
  // now, so that it meets this press.
  lab.driver.fault({ path: '/warn', lose: 'request' })
  await inSheet(page, 'Send warning').press('Enter')
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await expectUsableByEverybody(page, '[role="dialog"]')
  // Pressing again while the outcome is open must send nothing, which the length of 1 below
  // proves. Waiting for the button to be enabled gives this press time to finish first.
  await inSheet(page, 'Send warning').press('Enter')
  await expect(inSheet(page, 'Send warning')).toBeEnabled()
  await page.keyboard.press('Escape')
  await press(page, 'بابک', 'Send warning')
  await expect(note()).toHaveValue('Please be kind.')
  // The sheet comes back with the same note, locked, as long as the first warning is in doubt.
  await expect(note()).not.toBeEditable()
  expect(warnings).toHaveLength(1)
  // By then it can no longer arrive.
  await page.clock.fastForward(125_000)
  await expect(sheet(page).getByRole('alert')).toContainText("That didn't go through")
  await inSheet(page, 'Send warning').press('Enter')
  await says(page, 'Warning sent')
  // Two requests have gone out by now, the lost one and the one just sent, and only the second was
  // stored: 1, not 2.
  expect(warningsOf('بابک')).toBe(1)
  // Another one for the same reason is no double.
  await press(page, 'بابک', 'Send warning')
  await page.getByRole('radio', { name: 'Harassment' }).press('Space')
  await inSheet(page, 'Send warning').press('Enter')
  // Two presses make 1 + 1 = 2 without a notice. Further down a single press also ends at 2, and
  // there the notice must appear.
  await expect(row(page, 'بابک')).toContainText('2 previous warnings')
  await expect(page.getByText('was stored twice')).toHaveCount(0)

  // Its answer is lost, and so is the first look at what became of it. By then the sheet is closed.
  await press(page, 'پروین', 'Send warning')
  await expect(note()).toHaveValue('')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  const { delay, arrive } = heldAnswer()
  // The answer is held until arrive() and then lost, which leaves time to prepare the next fault
  // and to close the sheet.
  lab.driver.fault({ path: '/warn', delay, lose: 'answer' })
  const asked = page.waitForRequest(/warn$/)
  await inSheet(page, 'Send warning').press('Enter')
  await asked
  // Only the first look at the history fails. The row therefore has no count yet, and the one it
  // shows 3 seconds later must come from a later look.
  lab.driver.fault({ path: '/audit', answer: { status: 500 } })
  const looked = page.waitForResponse(/audit$/)
  await page.keyboard.press('Escape')
  arrive()
  await looked
  await expect(row(page, 'پروین')).not.toContainText('previous warnings')
  await page.clock.fastForward(3000)
  await expect(row(page, 'پروین')).toContainText('1 previous warning')

  // A lost connection makes the browser repeat the request by itself, so one press stores two
  // warnings. The page has to say so and name the member.
  lab.driver.fault({ path: '/warn', lose: 'connection' })
  await press(page, 'لیلا', 'Send warning')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  await inSheet(page, 'Send warning').press('Enter')
  await expect(page.getByText('was stored twice')).toHaveText(/لیلا/)
  expect(warningsOf('لیلا')).toBe(2)
})

test('what the team did is never denied because the browser has asked twice', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  await open(page, lab, MARYAM, `${ROOM}/manage`)
  await press(page, /^Members/)
  const cut = (path: RegExp) => lab.driver.fault({ path, lose: 'connection' })

  cut(/\/remove$/)
  // The first 'Remove from room' opens the question, the second one confirms it.
  await press(page, 'شیرین', 'Remove from room', 'Remove from room')
  await says(page, 'Removed from room')
  cut(/\/ban$/)
  await press(page, 'لیلا', 'Ban from room')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  await inSheet(page, 'Ban from room').press('Enter')
  await says(page, 'Banned from this room')
  // The message alone is not enough: the driver must hold the ban with its reason, and the
  // membership must be gone.
  expect(rooms.standing(PARENTS.leila, ROOM)).toMatchObject({ banReason: 'spam', isMember: false })
  // Here the role is really removed and just the answer is missing, so a report of failure would
  // be false.
  lab.driver.fault({ path: /\/roles\//, lose: 'answer' })
  await press(page, 'امیر', 'Remove role')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove role' }).press('Enter')
  await says(page, 'Role removed')
  await expect(page.getByText("That didn't go through")).toHaveCount(0)

  // Nobody waits for a slow history to put somebody out.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: /\/audit$/, delay })
  const read = page.waitForRequest(/audit$/)
  await press(page, 'بابک', 'Remove from room', 'Remove from room')
  await read
  // The history is still held back at this point. The row has to go without it, which is why
  // arrive() comes after both checks.
  await page.clock.fastForward(3000)
  await expect(row(page, 'بابک')).toBeHidden()
  expect(rooms.standing(PARENTS.babak, ROOM).isMember).toBe(false)
  arrive()

  // A colleague is quicker, and it is their deed.
  await press(page, 'کامران', 'Remove from room')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  // Done behind the page's back once the question is open. The page must then report its own press
  // as failed, unlike a repeat by the browser, which counts as its own success.
  rooms.staff(ELHAM, ROOM).remove(PARENTS.kamran)
  await inSheet(page, 'Remove from room').press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText("That didn't go through")
})

test('a message still stands though another of its sender was removed for the same reason', async ({
  page,
  lab,
}) => {
  const said = (text: string) => messages(page).getByText(text)
  const removals: string[] = []
  page.on('request', (sent) => /messages.*remove$/.test(sent.url()) && removals.push(sent.url()))
  // Both messages have the same sender and are removed for the same reason, so neither of these
  // can tell the two removals apart.
  for (const text of ['buy my syrup', 'buy my pills']) {
    lab.driver.as(PARENTS.kamran).send(ROOM, text)
  }
  async function remove(text: string): Promise<void> {
    // The class is named group/message, and its slash has to be escaped in a CSS selector.
    const line = messages(page).locator('.group\\/message', { hasText: text })
    await line.getByRole('button', { name: 'Message actions' }).press('Enter')
    await tap(page, 'Remove from the Room')
    await page.getByRole('radio', { name: 'Spam' }).check()
    await inSheet(page, 'Remove for the whole Room').press('Enter')
  }
  await open(page, lab, AMIR, ROOM)
  lab.driver.fault({ path: /messages\/[^/]+\/remove$/, lose: 'request' })
  await remove('buy my syrup')
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await page.keyboard.press('Escape')
  await remove('buy my pills')
  await expect(said('buy my pills')).toHaveCount(0)
  const removed = page.getByText('Message removed from the Room')
  await expect(removed).toBeVisible()
  // One notice, for the pills. A second one would mean that their removal had been taken for that
  // of the syrup.
  await page.clock.fastForward(2500)
  await expect(removed).toHaveCount(1)
  const looked = page.waitForResponse(/messages/)
  await page.clock.fastForward(20_000)
  await looked
  await expect(removed).toHaveCount(0)
  await expect(said('buy my syrup')).toBeVisible()

  lab.driver.fault({ path: /messages\/[^/]+\/remove$/, lose: 'answer' })
  await remove('buy my syrup')
  await expect(removed).toBeVisible()
  await expect(said('buy my syrup')).toHaveCount(0)
  // Three presses, three requests: the syrup whose request was lost, the pills, and the syrup
  // again.
  expect(removals).toHaveLength(3)
})

test('a comment goes out once, whatever became of an earlier removal', async ({ page, lab }) => {
  const { rooms } = lab.driver
  const event = EVENTS.startable
  const thanks = page.getByRole('listitem').filter({ hasText: 'Thank you all' })
  rooms.at(MARYAM, event).start()
  rooms.fillComments(event, 1)
  await open(page, lab, MARYAM, `${ROOM}/live/${event}`)
  await tap(page, 'OK', 'Comments', 'More')
  // The comment is removed but the answer is lost, and the first look at the list is refused too.
  // This leaves the page in doubt while the next comment is written.
  lab.driver.fault({ method: 'DELETE', path: /\/comments\//, lose: 'answer' })
  lab.driver.fault({ method: 'GET', path: /\/comments$/, answer: { status: 400 } })
  await tap(page, 'Remove')
  await says(page, "We can't tell yet")
  await page.getByRole('textbox', { name: 'Comment…' }).fill('Thank you all')
  await page.keyboard.press('Enter')
  await expect(thanks).toBeVisible()
  await page.clock.fastForward(3000)
  await says(page, 'Comment removed')
  // Settling the earlier removal must neither send the new comment again nor take it away.
  await expect(thanks).toHaveCount(1)
})

test('whoever leaves a room from its details has left it, though the browser asks twice', async ({
  page,
  lab,
}) => {
  await open(page, lab, PARVIN, `${ROOM}/details`)
  lab.driver.fault({ path: '/leave', lose: 'connection' })
  await press(page, 'Leave room', 'Leave Room')
  await says(page, 'You left the Room')
  // The repeated request comes from somebody who has already left, and must still end as a
  // success.
  await expect(page).toHaveURL('/rooms')
  expect(lab.driver.rooms.standing(PARVIN, ROOM).isMember).toBe(false)
})

test('whoever has not been to the bank is not kept from it by a lost answer', async ({
  page,
  lab,
}) => {
  await open(page, lab, SARA, `${roomOfPublicEvent(EVENTS.paid)}/events/${EVENTS.paid}`)
  lab.driver.fault({ path: /\/register$/, lose: 'answer' })
  await tap(page, /^Register ·/, 'Pay & register')
  await says(page, "We can't tell yet")
  await tap(page, /^Register ·/, 'Pay & register')
  // Without exact, 'Pay' would also match the 'Pay & register' button.
  await expect(page.getByRole('button', { name: 'Pay', exact: true })).toBeVisible()

  await page.goto(`/rooms/${ROOMS.paid}`)
  // A 504 leaves the outcome as open as a lost answer does. No payment has been made yet, so the
  // next press may go on to the bank.
  lab.driver.fault({ path: /\/join$/, answer: { status: 504 } })
  await tap(page, 'Join Room', 'Agree & Join')
  await says(page, "We can't tell yet")
  await tap(page, 'Agree & Join')
  await expect(page.getByRole('button', { name: 'Pay', exact: true })).toBeVisible()
})

test('whoever has paid for a seat is not sent to the bank again while it may still come', async ({
  page,
  lab,
}) => {
  const { bank } = lab.driver
  const registrations: string[] = []
  await open(page, lab, SARA, `${roomOfPublicEvent(EVENTS.paid)}/events/${EVENTS.paid}`)
  await tap(page, /^Register ·/, 'Pay & register')
  await expect(page.getByRole('button', { name: 'Pay', exact: true })).toBeVisible()
  // Set after the first registration and before 'Pay', so that it meets the request that follows
  // the payment.
  lab.driver.fault({ path: /\/register$/, lose: 'request' })
  await tap(page, 'Pay')
  await expect(page.getByTestId('payment-return-sheet')).toContainText("isn't confirmed yet")
  await tap(page, 'OK')
  // Listening starts after the payment, so an empty list means that nothing was sent since then.
  page.on('request', (sent) => sent.url().endsWith('/register') && registrations.push(sent.url()))
  for (const _press of ['first', 'second']) {
    // Matches the event's own address and not the one ending in /register: a press now looks at
    // the event instead of registering again.
    const looked = page.waitForResponse((answer) => answer.url().endsWith(EVENTS.paid))
    await tap(page, /^Register ·/, 'Pay & register')
    await says(page, "The payment isn't confirmed yet")
    await looked
  }
  // By then it can no longer arrive.
  await page.clock.fastForward(125_000)
  await says(page, "The payment isn't confirmed yet")
  expect(registrations).toEqual([])
  await tap(page, /^Register ·/, 'Pay & register')
  await expect(page.getByTestId('registration-card')).toContainText("You're registered")
  // The last press completes the registration with the order already paid, so there is no second
  // one.
  expect(bank.ordersOf(SARA)).toHaveLength(1)
})

test('a registration is never left in doubt once it is there, nor refused without a word', async ({
  page,
  lab,
}) => {
  const path = `/rooms/${roomOfPublicEvent(EVENTS.paid)}/events/${EVENTS.paid}`
  // Hides the imported sheet helper within this test.
  const sheet = page.getByTestId('payment-return-sheet')
  // open takes what follows '/rooms/': '/rooms/a/events/b' becomes 'a/events/b'.
  await open(page, lab, SARA, path.slice('/rooms/'.length))
  const refusal = heldAnswer()
  const answer = { status: 409, body: { code: 'capacity_full' } }
  lab.driver.fault({ path: /\/register$/, delay: refusal.delay, answer })
  const asked = page.waitForRequest(/register$/)
  await tap(page, /^Register ·/, 'Pay & register')
  await asked
  await jumpTo(page, '/rooms')
  await expect(page.getByRole('tab', { name: 'Events' })).toBeVisible()
  await jumpTo(page, path)
  // The request outlives the visit to another page: the button is still busy on return, and the
  // refusal is told there.
  await expect(page.getByRole('button', { name: /^Register ·/ })).toHaveAttribute('aria-busy')
  refusal.arrive()
  await says(page, /This event is full/)

  // Whoever has locked the app meanwhile reads it too, however late they unlock it.
  await setPin(page, '2580', { timeout: 'immediate' })
  const unseen = heldAnswer()
  const noBank = { status: 409, body: { code: 'billing_unavailable' } }
  lab.driver.fault({ path: /\/register$/, delay: unseen.delay, answer: noBank })
  const askedAgain = page.waitForRequest(/register$/)
  await tap(page, /^Register ·/, 'Pay & register')
  await askedAgain
  await leaveFor(page, 1000)
  unseen.arrive()
  // Attached, not visible: the message is already there behind the lock, and must still be there
  // 10 seconds later when the PIN is typed.
  await expect(page.getByText(/Billing isn't reachable/)).toBeAttached()
  await page.clock.fastForward(10_000)
  await page.keyboard.type('2580')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await says(page, /Billing isn't reachable/)
  await page.evaluate(() => localStorage.removeItem('quorel_app_lock'))

  await tap(page, /^Register ·/, 'Pay & register')
  await expect(page.getByRole('button', { name: 'Pay', exact: true })).toBeVisible()
  const completion = heldAnswer()
  lab.driver.fault({ path: /\/register$/, delay: completion.delay, lose: 'answer' })
  const completed = page.waitForRequest(/register$/)
  await tap(page, 'Pay')
  await completed
  // The registration is stored, but its answer is lost and the first look at the event fails. The
  // look 3 seconds later has to settle it and close the sheet.
  lab.driver.fault({ method: 'GET', path: new RegExp(`/${EVENTS.paid}$`), answer: { status: 503 } })
  completion.arrive()
  await expect(sheet).toContainText("isn't confirmed yet")
  await page.clock.fastForward(3000)
  await expect(page.getByTestId('registration-card')).toContainText("You're registered")
  await expect(sheet).toBeHidden()
  await expect(page).toHaveURL(path)
})

test('a price is no change that an older press could replace', async ({ page, lab }) => {
  // As in the Android app, where the page stays open behind the bank.
  await page.route(/\/bank\//, (route) => route.fulfill({ status: 204 }))
  await open(page, lab, SARA, ROOMS.paid)
  lab.driver.fault({ path: /\/join$/, lose: 'request' })
  await tap(page, 'Join Room', 'Agree & Join')
  await says(page, "We can't tell yet")
  // The bank's 204 keeps the browser on the page, so both buttons can be pressed in turn, and each
  // must lead to the bank.
  for (const name of ['Agree & Join', 'Join Room']) {
    const atBank = page.waitForRequest(/\/bank\//)
    await tap(page, name)
    await atBank
  }
  // An order may keep another price than the room has: that is said once, and then agreed to.
  const body = { paymentUrl: 'https://shop.example/bank/old', priceToman: 90_000 }
  // Two answers: one for the double tap, which may only bring up the price of 90,000, and one for
  // the later press that agrees to it.
  lab.driver.fault({ path: /\/join$/, answer: { status: 402, body }, times: 2 })
  const join = page.getByRole('button', { name: 'Join Room' })
  await expect(join).not.toHaveAttribute('aria-busy')
  await doubleTap(join, 'The price is now 90,000 Toman')
  await expect(join).not.toHaveAttribute('aria-busy')
  const atOldPrice = page.waitForRequest(body.paymentUrl)
  await tap(page, 'Join Room')
  await atOldPrice
  await page.clock.fastForward(10_000)
  await jumpTo(page, '/rooms')
  await says(page, 'Discover')
  // The join that was lost at first must not mistake the later ones for somebody else's change.
  await expect(page.getByText('Something else stands here')).toHaveCount(0)
})

test('what a colleague has set for a room stands, whatever became of an earlier press here', async ({
  page,
  lab,
}) => {
  const colleague = lab.driver.rooms.staff(ELHAM, ROOM)
  const interval = (name: string) => page.getByRole('radio', { name })
  await open(page, lab, MARYAM, `${ROOM}/manage`)
  await press(page, 'Room controls')
  lab.driver.fault({ method: 'PUT', path: '/controls', answer: { status: 503 } })
  await interval('10 seconds').press('Enter')
  await expect(interval('30 seconds')).toBeEnabled()
  await interval('30 seconds').press('Enter')
  await expect(interval('30 seconds')).toBeChecked()

  // The same value as the press that failed: 10 failed, 30 was stored, and now a colleague sets
  // 10. The page must show it as another's choice and not put 30 back, even after 130 seconds.
  colleague.setSlowMode(10)
  const looked = page.waitForResponse(/controls$/)
  await page.clock.fastForward(10_000)
  await looked
  await expect(interval('10 seconds')).toBeChecked()
  await says(page, 'Something else stands here by now')
  await page.clock.fastForward(120_000)
  await expect(interval('10 seconds')).toBeChecked()
  expect(colleague.controls().slowModeSeconds).toBe(10)
})

test('a corrected appeal is never taken for sent because the first one has arrived after all', async ({
  page,
  lab,
}) => {
  lab.driver.rooms.staff(MARYAM, ROOM).ban(PARVIN, 'spam')
  await open(page, lab, PARVIN, ROOM)
  await tap(page, 'Request review')
  const field = page.getByRole('textbox')
  await field.fill('It was my brother')
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: /\/appeal$/, delay, lose: 'answer' })
  const asked = page.waitForRequest(/\/appeal$/)
  await tap(page, 'Submit request')
  await asked
  // The first appeal is stored, but its answer is lost and the look at it fails, so the page lets
  // a corrected one be written.
  lab.driver.fault({ method: 'GET', path: /\/me$/, answer: { status: 503 } })
  arrive()
  await says(page, "We can't tell yet")
  await field.fill('It was my sister')
  await tap(page, 'Submit request')
  await says(page, 'What you sent before has arrived')
  // The correction was not sent, so it has to stay in the field.
  await expect(field).toHaveValue('It was my sister')
})

test('an appeal from another device does not pass for the one that is written here', async ({
  page,
  lab,
}) => {
  lab.driver.rooms.staff(MARYAM, ROOM).ban(PARVIN, 'spam')
  const read = page.waitForRequest(new RegExp(`${ROOM}/me$`))
  await open(page, lab, PARVIN, ROOM)
  await tap(page, 'Request review')
  const field = page.getByRole('textbox')
  await field.fill('It was my brother')
  // Borrows the authorization of the page's own request, so that the appeal below comes from the
  // same person without the page knowing of it.
  const { authorization = '' } = await (await read).allHeaders()
  const address = (await read).url().replace(/me$/, 'appeal')
  const headers = { authorization }
  // Checked at once, because without this stored appeal the refusal below would prove nothing.
  expect((await page.request.post(address, { headers, data: { note: '' } })).ok()).toBe(true)
  await tap(page, 'Submit request')
  await says(page, 'You already have an appeal under review')
  await expect(field).toHaveValue('It was my brother')
})
