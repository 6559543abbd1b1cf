/*
 * Covers what happens when somebody corrects an entry whose first version got no answer and then
 * arrives after all. `sendLate` makes the first attempt fail and hands back a function; the test
 * changes the entry, calls that function, and checks that the correction is still on screen, is
 * not reported as sent, and that the service holds the first version. The last test is about a
 * message that arrived while its answer was lost.
 */
import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM, NEIGHBOURS } from '../../services/testing/people.ts'
import { button, openJourney } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages } from '../shared/chat-steps.ts'
import { expect, test } from '../shared/fixtures.ts'
import { AREA, press, said, screenOf } from './peer-steps.ts'

const { SHIRIN } = NEIGHBOURS

const notSentYet = (page: Page) => page.getByText(/^What you sent before has arrived\./)

/** Presses it, gets no answer, and returns what lets the service have it after all. */
async function sendLate(page: Page, lab: Lab, path: RegExp, send: Locator) {
  lab.driver.fault({ method: 'POST', path, answer: { status: 504 } })
  // Set up before the press, so that the request cannot slip past. Method and path are both
  // checked because reads may go out at the same time.
  const sent = page.waitForRequest((one) => one.method() === 'POST' && path.test(one.url()))
  await send.press('Enter')
  await expect(page.getByText(/^We can't tell yet/).first()).toBeVisible()
  const request = await sent
  return async () => {
    // Repeats the captured request with its method, headers and body. The service must have it
    // before the clock moves, since the page finds it when it looks again within those three
    // seconds.
    await page.request.fetch(request)
    await page.clock.fastForward(3000)
  }
}

test('corrected stars and words stay, and are not called sent, when the first ones arrive late', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  const { id } = peerCare.addWindow(ELHAM, SHIRIN, { status: 'completed' })
  const star = (stars: number) => button(page, stars === 1 ? '1 star' : `${stars} stars`)
  await openJourney(page, lab, ELHAM, screenOf(id))
  await star(1).click()
  const arrive = await sendLate(page, lab, /\/ratings$/, button(page, 'Send rating'))
  await star(5).click()
  await page.getByRole('textbox').fill('He came home calm.')
  await arrive()
  await expect(notSentYet(page)).toBeVisible()
  await expect(star(5)).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByRole('textbox')).toHaveValue('He came home calm.')
  await expect(said(page, 'Thank you. Your rating is recorded.')).toHaveCount(0)
  await expectUsableByEverybody(page)
  await press(page, 'Discard')
  await expect(said(page, 'You have rated this window.')).toBeVisible()
  // Narrowed to this window, as the host may have other reviews. Matching against an array also
  // checks its length: there is one rating, the 1 star sent first, and the 5 stars were not
  // recorded.
  const given = peerCare.reviewsOf(SHIRIN).filter(({ windowId }) => windowId === id)
  expect(given).toMatchObject([{ stars: 1 }])
})

test('a corrected reply stays, and is not called saved, when the first one arrives late', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  const { id, hostUid } = peerCare.addWindow(MARYAM, ELHAM, { status: 'completed' })
  peerCare.rate(id, 'seeker', 4, 'Nika came home calm.')
  const reply = page.getByRole('textbox')
  await openJourney(page, lab, ELHAM, `${AREA}&view=host&uid=${hostUid}`)
  await press(page, 'Reply')
  await reply.fill('She is welcom')
  const arrive = await sendLate(page, lab, /:reply$/, button(page, 'Send reply'))
  // Changes the text while the first version is still under way, so the field and the service hold
  // different replies when `arrive` is called.
  await reply.fill('She is welcome.')
  await arrive()
  await expect(page.getByRole('article')).toContainText("Host's replyShe is welcom")
  await expect(notSentYet(page)).toBeVisible()
  await expect(reply).toHaveValue('She is welcome.')
  await expect(said(page, 'Saved.')).toHaveCount(0)
  await press(page, 'Discard')
  await expect(reply).toHaveCount(0)
})

test('the right paper stays chosen when staff have the wrong one', async ({ page, lab }) => {
  const { peerCare } = lab.driver
  peerCare.host(ELHAM)
  await openJourney(page, lab, ELHAM, `${AREA}&view=hostForm`)
  const block = page.getByRole('group', { name: 'Credential', exact: true })
  const send = block.getByRole('button', { name: 'Send for review' })
  // The content of the file is its own name, which makes the two papers differ in bytes as well as
  // in name.
  const choose = (name: string) =>
    block
      .locator('input[type=file]')
      .setInputFiles({ name, mimeType: 'application/pdf', buffer: Buffer.from(name) })
  await choose('wrong.pdf')
  const arrive = await sendLate(page, lab, /\/verification$/, send)
  await choose('right.pdf')
  await arrive()
  await expect(notSentYet(page)).toBeVisible()
  await expect(block).toContainText('Ready')
  await expect(block).not.toContainText('Sent. Quorel staff will review it.')
  // The file is uploaded before the POST that refers to it, so `wrong.pdf` is there. `right.pdf`
  // is missing because choosing a file uploads nothing until it is sent.
  expect(peerCare.uploadsOf(ELHAM).map(({ filename }) => filename)).toEqual(['wrong.pdf'])
})

test('a host who declines after an unanswered yes reads that the yes has gone through', async ({
  page,
  lab,
}) => {
  const { id } = lab.driver.peerCare.addWindow(ELHAM, SHIRIN, { status: 'requested' })
  await openJourney(page, lab, SHIRIN, screenOf(id))
  const arrive = await sendLate(page, lab, /:accept$/, button(page, 'Accept'))
  // Must be armed before `arrive`, which moves the clock. The page's look at the window then
  // fails, it does not learn that the yes went through, and `Decline` is still there to be
  // pressed.
  lab.driver.fault({ method: 'GET', path: `/care-windows/${id}`, answer: { status: 503 } })
  await arrive()
  await press(page, 'Decline')
  await expect(page.getByText(/^What you chose before has gone through/)).toBeVisible()
  await expect(page.getByTestId('care-window-status')).toContainText('Awaiting payment')
})

test('a parent who is called again is called again', async ({ page, lab }) => {
  const { id } = lab.driver.peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  await openJourney(page, lab, SHIRIN, screenOf(id))
  await press(page, 'Tell the parent')
  await page.getByRole('textbox').fill('Please call me')
  // The message is stored and its confirmation is lost, so the page cannot tell at first whether
  // the parent was called.
  lab.driver.fault({ event: 'chat:append', lose: 'answer' })
  await press(page, 'Send')
  await page.clock.fastForward(15_000)
  await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
  // After these 121 seconds another press counts as a new call, not as a repeat of the first. That
  // is why the group ends up with the message twice.
  await page.clock.fastForward(121_000)
  await press(page, 'Send')
  await expect(said(page, 'Sent to the parent.')).toBeVisible()
  await press(page, 'Open the care group')
  await expect(messages(page).getByText('Please call me')).toHaveCount(2)
})
