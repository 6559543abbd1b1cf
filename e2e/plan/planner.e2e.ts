/*
 * Drives the planner in a browser as a parent would, and checks both what the screen says and what
 * the services have recorded. A test sets up its family through `lab.driver`, opens the page, and
 * then acts on the screen, on the page's clock or, as the other parent or the centre, on the
 * driver again. Plans and faults that concern the first load have to be in place before the page
 * opens, because the page reads them then. Promises for browser events are likewise created before
 * the action that causes the event and awaited after it. The helpers at the top find elements by
 * role and accessible name, so a renamed label breaks the tests that use it.
 */
import { rm, truncate, writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { setVisibility } from '../shared/lock-steps.ts'
import { askForCode, codeField, expectAt } from '../shared/sign-in-steps.ts'
import { NOON_ZONE as timezone } from './noon-zone.ts'
import { unreadableAfterWrite } from './unreadable.ts'

/**
 * The name has to match in full: 'Today' finds the button that leads back to today and not a day
 * called 'Today · Wednesday, March 18'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Looks in the list of sessions and the list of tasks alike. The title may be a part of the row's
 * name, so 'Rings' still finds a row that also carries a time, a state or a much longer title.
 */
const row = (page: Page, title: string) =>
  page.getByTestId(/^plan-(sessions|tasks)$/).getByRole('button', { name: title })
const sheet = (page: Page) => page.getByRole('dialog')

/**
 * Language and session are set before the first load of `/planner`. It does not wait for the plan
 * to show, so callers begin with an expectation or an action that waits by itself.
 */
async function openPlanner(page: Page, lab: Lab, phone = SARA) {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto('/planner')
}

/**
 * The wait for the chooser starts before the click, or the event could pass unseen. A string is
 * the path of a file on disk; a photo is handed over from memory.
 */
async function pick(page: Page, name: string, file: string | ReturnType<typeof photo>) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, name).click()
  await (await chooser).setFiles(file)
}

/**
 * Presses the overlay 5 pixels from its top left corner, where the sheet does not cover it.
 */
const pressBesideSheet = (page: Page) =>
  page.locator('[data-slot="sheet-overlay"]').click({ position: { x: 5, y: 5 } })

/**
 * The content is 4096 zero bytes whatever the name, so the name alone tells two photos apart in
 * the expectations.
 */
const photo = (name: string) => ({ name, mimeType: 'image/png', buffer: Buffer.alloc(4096) })

// Etc zones count the other way round: at 20:00 UTC the zone is `Etc/GMT+8`, eight hours behind
// UTC, where it is 12:00. The tasks and sessions planned below with `timezone` share it with the
// browser; the `describe` blocks set zones of their own.
test.use({ timezoneId: timezone })

test('a family without a centre checks again, and waits between two checks', async ({
  page,
  lab,
}) => {
  // Set before the page opens, so that the first load is the one that fails; the retry below has
  // to succeed.
  lab.driver.fault({ path: '/family/connections', answer: { status: 500 } })
  await openPlanner(page, lab)
  await expect(page.getByRole('main').getByRole('alert')).toContainText('could not be loaded')
  await button(page, 'Try again').click()
  await expect(page.getByText("You're not connected to any centre")).toBeVisible()
  await expectUsableByEverybody(page, 'main')

  const [check, status] = [
    page.getByTestId('plan-refresh'),
    page.getByTestId('plan-refresh-status'),
  ]
  await check.click()
  // Accepts 0:10 to 0:29, so the wait must have begun but need not be read at an exact second.
  await expect(status).toHaveText(/^Checked; no connection yet. You can check again in 0:[12]\d/)
  await jumpTo(page, '/settings')
  await expect(check).toBeHidden()
  await page.goBack()
  // The countdown outlives a visit to another screen, while the result of the check does not: the
  // pattern is anchored at the start and leaves no room for 'Checked'.
  await expect(status).toHaveText(/^\s*You can check again in 0:\d\d/)
  await expect(check).toBeDisabled()

  // Twenty seconds on the page's clock must end the wait, whatever was left of it.
  await page.clock.fastForward(20_000)
  await expect(status).toBeHidden()
  lab.driver.fault({ path: '/family/connections', answer: { status: 500 } })
  await check.click()
  await expect(status).toContainText('That did not work just now')

  await page.clock.fastForward(20_000)
  // Planning something gives the family its connection, which the next check then finds. The task
  // is due today in the browser's zone as well.
  lab.driver.plan(SARA, { tasks: [{ title: 'Rings', timezone }] })
  await check.click()
  await expect(row(page, 'Rings')).toContainText('Due today')
})

test.describe('far from the centre', () => {
  test.use({ timezoneId: 'America/Vancouver' })

  // The entries are taken apart by position in the test, so both languages need the same nine
  // words in the same order. Saturday, March 21, 2026 is the first day of the Persian year 1405,
  // and the week begins with it in English too.
  for (const { language, words } of [
    {
      language: 'fa',
      words: [
        'امروز · چهارشنبه ۲۷ اسفند',
        'شنبه ۱ فروردین',
        'فروردین ۱۴۰۵',
        '۰۱:۰۰',
        'هفتهٔ بعد',
        'هفتهٔ قبل',
        'امروز',
        'تلاش دوباره',
        'امروز · پنجشنبه ۲۸ اسفند',
      ],
    },
    {
      language: 'en',
      words: [
        'Today · Wednesday, March 18',
        'Saturday, March 21',
        'March 2026',
        '01:00',
        'Next week',
        'Previous week',
        'Today',
        'Try again',
        'Today · Thursday, March 19',
      ],
    },
  ] as const) {
    test(`the week leads into the new year and back, ${language}`, async ({ page, lab }) => {
      const [today, saturday, month, time, next, previous, toToday, retry, newDay] = words
      // 'Rings' was due on Monday, two days before the page's today but in the same week; 'Early'
      // lies in the week after.
      lab.driver.plan(SARA, {
        sessions: [{ title: 'Early', day: '2026-03-21', at: '01:00' }],
        tasks: [{ title: 'Rings', day: '2026-03-16' }],
      })
      // In Vancouver this is 13:00 on Wednesday. The clock is set before the page loads, so the
      // first heading already follows it.
      await page.clock.setSystemTime('2026-03-18T20:00:00Z')
      await inLanguage(page, language)
      await signedIn(page, lab, SARA)
      await page.goto('/planner')
      const heading = page.getByRole('main').getByRole('heading', { level: 2 })
      const dot = page.getByTestId('plan-day-dot')
      await expect(heading).toHaveText(today)
      // Passes with a single dot in the week only, since a locator that matches several elements
      // is an error here.
      await expect(dot).toHaveAttribute('data-needs-action', 'true')
      await expect(button(page, next)).toBeEnabled()
      await expect(button(page, previous)).toBeDisabled()

      // Opens the day that carries the dot, Monday. The dot goes once that day is the chosen one,
      // and its row takes over.
      await page.getByRole('button').filter({ has: dot }).click()
      await expect(row(page, 'Rings')).toBeVisible()
      await expect(dot).toBeHidden()
      await expectUsableByEverybody(page, 'main')

      lab.driver.fault({ path: '/agenda', answer: { status: 403 } })
      // Pressed by keyboard because the button is disabled afterwards and could not keep the
      // focus, which has to move to the chosen day. Heading and month change although the new week
      // cannot be read yet.
      await button(page, next).press('Enter')
      await expect(heading).toHaveText(saturday)
      await expect(page.getByText(month)).toBeVisible()
      await expect(button(page, next)).toBeDisabled()
      await expect(button(page, saturday)).toBeFocused()
      await button(page, retry).click()
      await expect(row(page, 'Early')).toContainText(time)

      await button(page, toToday).click()
      await expect(heading).toHaveText(today)
      await expect(button(page, toToday)).toBeHidden()

      // Planned before the clock moves on, so that the page finds it when it turns to the new day
      // without a reload.
      lab.driver.plan(SARA, { tasks: [{ title: 'Beads', day: '2026-03-19' }] })
      await page.clock.setSystemTime('2026-03-19T20:00:00Z')
      await expect(heading).toHaveText(newDay)
      await expect(row(page, 'Beads')).toBeVisible()
    })
  }
})

// The centre's clock is at +03:30. 18:00 there is 14:30 UTC and 15:30 in Berlin, on the same
// Thursday; 08:00 is 04:30 UTC and 21:30 in Los Angeles, still Wednesday. 'Swim', at 09:00 on
// March 13, falls on March 12 in Los Angeles, which is why its own date is added there and not in
// Berlin.
for (const { zone, at, time, today, otherDay, delivered } of [
  {
    zone: 'Europe/Berlin',
    at: '18:00',
    time: '15:30',
    today: 'Thursday, March 19',
    otherDay: 'Wednesday, March 18',
    delivered: 'SwimMarch 13Give feedback',
  },
  {
    zone: 'America/Los_Angeles',
    at: '08:00',
    time: 'Wednesday 21:30',
    today: 'Wednesday, March 18',
    otherDay: 'Thursday, March 19',
    delivered: 'SwimMarch 13Your time: March 12Give feedback',
  },
]) {
  test.describe(`in ${zone}`, () => {
    test.use({ timezoneId: zone })

    test("a family joins its session today, by its own clock beside the centre's", async ({
      page,
      lab,
    }) => {
      // The offset is written into the text, so the moment does not depend on the zone of the
      // machine that runs the tests.
      const startsAt = Date.parse(`2026-03-19T${at}+03:30`)
      // The services' own clock is later: to them the session is still on.
      const endsAt = Date.now() + 3_600_000
      const destination = 'https://meet.example/nika'
      lab.driver.plan(SARA, {
        sessions: [
          { title: 'Talk', startsAt, endsAt, destination },
          { title: 'Swim', day: '2026-03-13', at: '09:00', state: 'completed' },
        ],
      })
      // Five minutes before the start lies within the 15 minutes in which a session can be joined.
      await page.clock.setSystemTime(startsAt - 5 * 60_000)
      await openPlanner(page, lab)
      await expect(page.getByRole('heading', { name: `Today · ${today}` })).toBeVisible()
      await expect(row(page, 'Talk')).toContainText(`${at} · OnlineYour time: ${time}`)
      await expect(page.getByRole('region', { name: 'Your feedback' })).toContainText(delivered)
      await row(page, 'Talk').click()
      // The sheet gives the centre's date in both zones, so a family in Los Angeles reads Thursday
      // here under a heading that says Wednesday.
      await expect(sheet(page)).toContainText(`Thursday, March 19Time${at}Your time${time}`)
      await expect(button(page, 'Join session')).toBeEnabled()
      await page.keyboard.press('Escape')

      await expectUsableByEverybody(page, 'main')
      // For Los Angeles the other day is Thursday, the very date the centre gives for 'Talk'. It
      // has to be empty there: the session stands under the family's own today and must not appear
      // twice.
      await button(page, otherDay).click()
      await expect(page.getByText('No items for this day')).toBeVisible()
      await expect(button(page, today).getByTestId('plan-day-dot')).toBeVisible()
      await expect(page.getByTestId('plan-day-dot')).toHaveCount(1)
    })
  })
}

test('a home task is handed in with its photo, or knowingly without', async ({ page, lab }) => {
  // The first title is 3800 characters long. `row` finds it by its beginning, and the sheet is
  // checked for accessibility with it.
  const tasks = [
    { title: 'Rings, one by one. '.repeat(200), timezone },
    { id: 'Bubbles', title: 'Bubbles', timezone },
  ]
  lab.driver.plan(SARA, { tasks })
  await openPlanner(page, lab)
  await row(page, 'Rings').click()
  await page.getByLabel('What would you like to record').fill(' Three times ')
  await pick(page, 'Add photo', photo('first.png'))
  await expect(sheet(page)).toContainText('Ready to send')
  // A press beside the sheet must not close it while something would be lost. Escape does close
  // it; the note is there again with its spaces, and the photo is picked anew.
  await pressBesideSheet(page)
  await expect(sheet(page)).toContainText('Ready to send')
  await page.keyboard.press('Escape')
  await row(page, 'Rings').click()
  await expect(page.getByLabel('What would you like to record')).toHaveValue(' Three times ')
  await pick(page, 'Add photo', photo('first.png'))
  await expect(sheet(page)).toContainText('Ready to send')
  // A 503 does not tell whether the note was recorded, so the sheet may claim neither success nor
  // failure.
  lab.driver.fault({ method: 'POST', path: '/progress', answer: { status: 503 } })
  await button(page, 'Mark as done').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")

  // Holds back the answer to the call that completes the upload. The bytes are through but the
  // photo is not ready, so progress stays at 99% and nothing can be sent until `arrive` is called.
  const completion = heldAnswer()
  lab.driver.fault({ path: /:complete$/, delay: completion.delay })
  await button(page, 'Remove').click()
  await pick(page, 'Add photo', photo('better.png'))
  await expect(sheet(page)).toContainText('Uploading… 99%')
  await expect(button(page, 'Try again')).toBeDisabled()
  await expect(button(page, 'Mark as done')).toBeDisabled()
  await expectUsableByEverybody(page, '[role="dialog"]')
  completion.arrive()
  // The week cannot be read again: what was recorded shows all the same.
  lab.driver.fault({ path: /agenda$/, answer: { status: 403 } })
  // The click waits until the button is enabled, which happens once the held upload is complete.
  await button(page, 'Try again').click()
  await expect(page.getByText('Done', { exact: true })).toBeVisible()
  await row(page, 'Rings').filter({ hasText: 'Completed' }).click()
  await expect(sheet(page)).toContainText(/Completed today at \d\d:\d\d.*Three times.*better.png/)
  await page.keyboard.press('Escape')

  await row(page, 'Bubbles').click()
  await page.getByLabel('What would you like to record').fill('She laughed')
  // The other parent finishes the task while this form is open with an unsent note. The page
  // learns of it after time has passed on its clock and a `visibilitychange` makes it read again.
  lab.driver.planTask('Bubbles').complete('From the other parent')
  await page.clock.fastForward(31_000)
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await expect(sheet(page)).toContainText('Completed')
  lab.driver.fault({ method: 'PUT', path: /storage/, answer: { status: 500 } })
  await pick(page, 'Add photo', photo('lost.png'))
  await expect(page.getByTestId('upload-failure-ref')).toContainText('put-500')
  // With a failed upload the first press sends nothing and moves the focus to the retry. Escape
  // closes this question but leaves the sheet, so the second press can ask again and be answered.
  await button(page, 'Mark as done').click()
  await expect(button(page, 'Retry upload')).toBeFocused()
  await page.keyboard.press('Escape')
  await button(page, 'Mark as done').click()
  await button(page, 'Continue without attachment').click()
  await expect(page.getByText('Done — without the attachment')).toBeVisible()
  // The newest entry comes first. Both are kept: a task that is already completed still takes the
  // note of the second parent.
  expect(lab.driver.planTask('Bubbles').progress()).toMatchObject([
    { note: 'She laughed', attachmentRefs: [] },
    { note: 'From the other parent' },
  ])
})

test('a note that never left the device outlasts what the other parent records', async ({
  page,
  lab,
}) => {
  lab.driver.plan(SARA, { tasks: [{ id: 'rings', title: 'Rings', timezone }] })
  await openPlanner(page, lab)
  await row(page, 'Rings').click()
  const note = page.getByLabel('What would you like to record')
  await note.fill('Three times')
  // The request itself is lost, so the services hold nothing from this device. With `lose:
  // 'answer'`, used further down, the entry is recorded and just the reply is missing.
  lab.driver.fault({ method: 'POST', path: '/progress', lose: 'request' })
  await button(page, 'Mark as done').click()
  await expect(sheet(page).getByRole('alert')).toBeVisible()
  lab.driver.planTask('rings').complete('From the other parent')
  await page.clock.fastForward(31_000)
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await expect(sheet(page)).toContainText('Completed')
  // The sheet now shows the task as completed, yet the unsent text has to stay in its field and
  // remain sendable.
  await expect(note).toHaveValue('Three times')
  await button(page, 'Mark as done').click()
  await expect(page.getByText('Done', { exact: true })).toBeVisible()
  const recorded = lab.driver.planTask('rings').progress()
  expect(recorded.map((entry) => entry.note)).toEqual(['Three times', 'From the other parent'])
})

test('a photo that was added to a note which had arrived is still sent', async ({ page, lab }) => {
  lab.driver.plan(SARA, { tasks: [{ id: 'rings', title: 'Rings', timezone }] })
  await openPlanner(page, lab)
  await row(page, 'Rings').click()
  await page.getByLabel('What would you like to record').fill('Three times')
  // From the first write on, reads of this path are aborted, so the page cannot find out by itself
  // that its note has arrived. It has to be in place before the button is pressed.
  const letThrough = await unreadableAfterWrite(page, '**/progress')
  lab.driver.fault({ method: 'POST', path: '/progress', lose: 'answer' })
  await button(page, 'Mark as done').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await pick(page, 'Add photo', photo('rings.png'))
  await expect(sheet(page)).toContainText('Ready to send')
  await letThrough()
  // With reads let through again, this press finds the earlier note and says so in place of
  // sending. The photo stays in the form, and the next press sends it.
  await button(page, 'Mark as done').click()
  await expect(sheet(page).getByRole('alert')).toContainText('What you sent before has arrived')
  await expect(sheet(page)).toContainText('rings.png')
  await button(page, 'Mark as done').click()
  await expect(sheet(page)).toBeHidden()
  const recorded = lab.driver.planTask('rings').progress()
  // Newest first: the later entry has the photo, the one whose answer was lost has none.
  expect(recorded.map((entry) => entry.attachmentRefs.length)).toEqual([1, 0])
})

test('a video of 200 MB goes up unread, and stops when it is removed', async ({
  page,
  lab,
}, info) => {
  // 209,715,200 bytes, below the 512 MB that the sheet names as its limit.
  const size = 200 * 1024 * 1024
  const video = info.outputPath('walk.mp4')
  // `truncate` needs an existing file, hence the empty write before it. It extends the file with
  // zero bytes, and the test never builds the 200 MB in its own memory.
  await writeFile(video, '')
  await truncate(video, size)
  // Whatever would bring a file into the page's memory fails the journey.
  await page.addInitScript(() => {
    const refuse = () => {
      throw new Error('The file was read')
    }
    // `File` inherits these methods from `Blob`, so a picked file is covered. An arrow function
    // cannot be called with `new`, so `new FileReader()` throws as well, with a TypeError of its
    // own.
    Object.assign(Blob.prototype, {
      arrayBuffer: refuse,
      bytes: refuse,
      stream: refuse,
      text: refuse,
    })
    Object.assign(window, { FileReader: refuse })
  })
  lab.driver.plan(SARA, { tasks: [{ id: 'walk', title: 'Walk', timezone }] })
  await openPlanner(page, lab)
  await row(page, 'Walk').click()
  await expect(sheet(page)).toContainText('a video up to 512 MB')

  // The DevTools protocol is needed to slow the upload down, which ties this test to Chromium.
  const line = await page.context().newCDPSession(page)
  await line.send('Network.enable')
  // Throughput is in bytes per second, and -1 lifts the limit.
  const limitUpload = (uploadThroughput: number) =>
    line.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput,
    })
  // A hundredth of the size per second is 2,097,152 bytes, about 100 seconds for the whole file.
  // That leaves time to see the progress and remove the video on the way.
  await limitUpload(size / 100)
  await pick(page, 'Add video', video)
  // Matches 1% to 99%, so the upload has begun and is not over.
  await expect(sheet(page)).toContainText(/Uploading… [1-9]\d?%/)
  // Removing the video has to abort the request that is under way, not just take the name off the
  // screen.
  const stopped = page.waitForEvent('requestfailed', (request) => request.method() === 'PUT')
  await button(page, 'Remove').click()
  await stopped

  await limitUpload(-1)
  await pick(page, 'Add video', video)
  await expect(sheet(page)).toContainText('Ready to send', { timeout: 60_000 })
  // The upload is complete, so the file on disk is no longer needed for what follows.
  await rm(video)
  // It was recorded, and nobody was told.
  lab.driver.fault({ method: 'POST', path: '/progress', lose: 'answer' })
  await button(page, 'Mark as done').click()
  // The page can read here, so it finds its own entry after the lost answer and shows 'Done'
  // without asking for a second press.
  await expect(page.getByText('Done', { exact: true })).toBeVisible()
  await row(page, 'Walk').click()
  await expect(sheet(page)).toContainText(/Completed today.*walk.mp4/)
  // Oldest first: the upload that was stopped never arrived, and the second one is complete at
  // full size.
  expect(lab.driver.planTask('walk').uploads()).toMatchObject([
    { size, hasArrived: false },
    { size, isComplete: true },
  ])
})

test('an online session opens by itself, and says that its link leads away', async ({
  page,
  lab,
}) => {
  const destination = 'https:meet.example/nika'
  const sessions = [{ id: 'talk', title: 'Talk', inMinutes: 20, destination, timezone }]
  lab.driver.plan(SARA, { sessions })
  // Set on the context and not on the page, so that it also answers the tab that the link opens.
  await page.context().route('https://meet.example/*', (route) => route.fulfill({ body: '' }))
  await openPlanner(page, lab)
  await row(page, 'Talk').click()
  const join = button(page, 'Join session')
  // The start is 20 minutes away and joining opens at 15, so five minutes are missing.
  await expect(join).toBeDisabled()
  await expect(join).toHaveAccessibleDescription(/15 minutes before/)

  // This device's clock is behind: the session opens sooner than it says.
  lab.driver.planSession('talk').startIn(15)
  // The open sheet has to pick up the earlier start within 15 seconds, without a reload.
  await page.clock.fastForward(15_000)
  await expect(join).toBeEnabled()
  lab.driver.planSession('talk').startIn(20)
  await page.reload()
  await row(page, 'Talk').click()

  // This device's clock is ahead: when it first asks, the session has not opened yet.
  const asked = page.waitForResponse(/agenda\?/)
  // Five minutes and one second leave 14:59 by the page's clock, just inside the 15 minutes, while
  // for the services the session is still 20 minutes away.
  await page.clock.fastForward('05:01')
  await asked
  await expect(join).toHaveAccessibleDescription(/hasn't provided the link/)
  lab.driver.planSession('talk').startIn(15)
  await page.clock.fastForward(15_000)
  await expect(sheet(page)).toContainText('Starting soon')
  const answer = heldAnswer()
  // While the answer to the join is held, neither the close button nor Escape may take the sheet
  // away; the link appears in it afterwards.
  lab.driver.fault({ path: /:join$/, delay: answer.delay })
  await join.click()
  await expect(button(page, 'Close')).toBeDisabled()
  await page.keyboard.press('Escape')
  answer.arrive()
  await expect(page.getByTestId('plan-join-external-url')).toHaveText(destination)
  await expectUsableByEverybody(page, '[role="dialog"]')

  const opening = page.context().waitForEvent('page')
  await page.getByRole('link', { name: 'Open link' }).click()
  const other = await opening
  await expect(other).toHaveURL('https://meet.example/nika')
  // The opened page gets no handle on the planner and is not told where the visitor came from.
  expect(await other.evaluate(() => [window.opener, document.referrer])).toEqual([null, ''])
  await other.close()
  await expect(sheet(page)).toContainText('The link opened in your browser')

  await button(page, 'Cancel').click()
  // Cancelled after the sheet was read, so the page still offers to join and learns the truth from
  // the refused request.
  lab.driver.planSession('talk').change({ state: 'cancelled' })
  await join.click()
  await expect(sheet(page).getByRole('alert')).toHaveText("This session can't be joined right now.")
  await expect(sheet(page)).toContainText('The clinic cancelled this appointment')
  await expect(join).toBeHidden()
})

test('a family rates one session and skips the other', async ({ page, lab }) => {
  await openPlanner(page, lab, MARYAM)
  const card = page.getByRole('region', { name: 'Your feedback on sessions' })
  await card.getByRole('button').first().click()
  const send = button(page, 'Send feedback')
  // Each key is a word from the name of a question. Sending stays disabled until the last of the
  // four has its answer, which is checked before each choice.
  for (const [question, label] of Object.entries({
    overall: 'Very good',
    practitioner: 'Good',
    explanations: 'Fair',
    punctual: 'Poor',
  })) {
    await expect(send).toBeDisabled()
    const choices = page.getByRole('group', { name: question })
    await choices.getByRole('button', { name: label, exact: true }).click()
  }
  await page.getByLabel('anything else').fill(' Thank you ')
  await pressBesideSheet(page)
  await page.keyboard.press('Escape')
  await card.getByRole('button').first().click()
  await expectUsableByEverybody(page, '[role="dialog"]')
  lab.driver.fault({ method: 'POST', path: /session-feedback/, answer: { status: 500 } })
  await send.click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await send.click()
  await expect(page.getByText('Your feedback was sent.')).toBeVisible()
  // 'Very good' counts as 5, 'Good' as 4, 'Fair' as 3 and 'Poor' as 2. The comment arrives without
  // the spaces typed around it.
  const said = { overall: 5, manner: 4, clarity: 3, punctuality: 2, comment: 'Thank you' }
  expect(lab.driver.planSession('nika-delivered').read().feedback).toEqual(said)

  // The rated session has left the card, and the focus goes to the one button that remains.
  await expect(card.getByRole('button')).toBeFocused()
  await page.keyboard.press('Enter')
  await page.getByLabel('anything else').fill('Too short')
  await page.keyboard.press('Escape')
  const other = lab.driver.planSession('nika-delivered-speech')
  // Waits until the card is gone before going back, so that the return is a real new opening of
  // the planner.
  const revisit = async () => {
    await jumpTo(page, '/settings')
    await expect(card).toBeHidden()
    await page.goBack()
  }
  await revisit()
  await expect(card).toBeVisible()
  // The comment without stars is a draft that could still be completed, so it holds the page. Once
  // the session is skipped elsewhere nothing can be sent, and the hold has to end.
  expect(await isHeld(page), 'by what can still be sent').toBe(true)
  other.change({ feedback: 'skipped' })
  await revisit()
  await expect.poll(() => isHeld(page), 'by what was answered elsewhere').toBe(false)
  other.change({ feedback: undefined })
  // One opening reads it, and a later one shows it.
  await expect(async () => {
    await revisit()
    await expect(card).toBeVisible({ timeout: 1000 })
  }).toPass()
  await card.getByRole('button').press('Enter')
  await button(page, 'Skip this session').click()
  await expect(sheet(page)).toBeHidden()
  await expect(card).toBeHidden()
  // The card disappears together with the button that had the focus, so the focus must land on
  // something visible in the main part.
  await expect(page.getByRole('main').locator(':focus')).toBeVisible()
  expect(lab.driver.planSession('nika-delivered-speech').read().feedback).toBe('skipped')
})

test('stars that were corrected after no answer are not dropped without a word', async ({
  page,
  lab,
}) => {
  await openPlanner(page, lab, MARYAM)
  const card = page.getByRole('region', { name: 'Your feedback on sessions' })
  await card.getByRole('button').first().click()
  const stars = (question: string, label: string) =>
    page.getByRole('group', { name: question }).getByRole('button', { name: label, exact: true })
  for (const question of ['overall', 'practitioner', 'explanations', 'punctual']) {
    await stars(question, 'Very good').click()
  }
  // The first stars are recorded but the page can neither hear nor read that. The correction to
  // 'Poor' therefore meets an answer that already exists, and must be neither reported as sent nor
  // reset on the screen.
  const letThrough = await unreadableAfterWrite(page, '**/session-feedback/**')
  lab.driver.fault({ method: 'POST', path: /session-feedback/, lose: 'answer' })
  await button(page, 'Send feedback').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await stars('punctual', 'Poor').click()
  await letThrough()
  await button(page, 'Send feedback').press('Enter')
  await expect(sheet(page).getByRole('alert')).toContainText('What you sent before has arrived')
  await expect(stars('punctual', 'Poor')).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByText('Your feedback was sent.')).toBeHidden()
})

test('what the other parent has answered empties no open form', async ({ page, lab }) => {
  await openPlanner(page, lab, MARYAM)
  const card = page.getByRole('region', { name: 'Your feedback on sessions' })
  await card.getByRole('button').first().click()
  const comment = page.getByLabel('anything else')
  await comment.fill('He was tired')
  lab.driver.planSession('nika-delivered').change({ feedback: 'skipped' })
  await page.clock.fastForward(31_000)
  // The wait begins before the event that triggers the reading, and `finished` makes sure the
  // whole answer has come in before the form is checked.
  const read = page.waitForResponse(/session-feedback/)
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await (await read).finished()
  await expect.poll(() => isHeld(page), 'by what can no longer be sent').toBe(false)
  await expect(comment).toHaveValue('He was tired')
})

test('a late request for feedback moves no day, and is there at the next opening', async ({
  page,
  lab,
}) => {
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/session-feedback/pending', delay })
  await openPlanner(page, lab, MARYAM)
  const card = page.getByRole('region', { name: 'Your feedback on sessions' })
  const day = button(page, 'Next week')
  await expect(day).toBeVisible()
  // The place of the week's button, measured while the request for feedback is unanswered, is
  // compared after the answer: the card may not push the days about under a finger.
  const place = await day.boundingBox()
  const answered = page.waitForEvent('requestfinished', (one) => /feedback/.test(one.url()))
  arrive()
  await answered
  // Real time, not the page's clock, in which a late shift of the layout would show.
  await page.waitForTimeout(300)
  expect(await day.boundingBox()).toEqual(place)
  await setVisibility(page, 'hidden')
  await setVisibility(page, 'visible')
  await expect(card).toBeVisible()
  await jumpTo(page, '/settings')
  await expect(day).toBeHidden()
  // The request is lost this time, so the card has to come from what was read before.
  lab.driver.fault({ path: '/session-feedback/pending', lose: 'request' })
  await page.goBack()
  await expect(card).toBeVisible()
})

test('the chosen centre outlasts a sign-out, and its plan the connection', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { assistantShell: true } })
  lab.driver.plan(SARA, { tasks: [{ title: 'Rings', timezone }] })
  // The second centre for the same family. Its connection's id is kept, to end that connection
  // while nobody is signed in.
  const { connectionId = '' } = lab.driver.plan(SARA, {
    centre: 'narvan',
    sessions: [{ title: 'Swim', inMinutes: 5, destination: 'https://meet.example/a', timezone }],
    tasks: [{ title: 'Kick', timezone }],
  })
  await signedIn(page, lab, SARA)
  await page.goto('/planner')
  await expect(row(page, 'Rings')).toBeVisible()
  const narvan = page.getByTestId('plan-clinic-chip').filter({ hasText: 'نارون' })
  await narvan.click()
  await expect(row(page, 'Swim')).toContainText('به‌زودی')

  await jumpTo(page, '/more')
  await button(page, 'خروج از حساب').click()
  // Both buttons have the same name, so the second is looked up inside the confirmation.
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).click()
  lab.driver.centres.end(connectionId)
  await button(page, 'شروع').click()
  await button(page, 'می‌پذیرم').click()
  await codeField(page).fill(await askForCode(page, SARA.slice(3)))
  // The code field has to go and the start page has to come before the next jump, or it would
  // interrupt the sign-in.
  await expect(codeField(page)).toBeHidden()
  await expectAt(page, '/')
  await jumpTo(page, '/planner')

  await expect(narvan).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByTestId('plan-ended-banner')).toBeVisible()
  await expect(row(page, 'Swim')).toContainText('دیگر به‌روز نمی‌شود')
  await button(page, 'مرکز انتخاب‌شده').click()
  await expect(sheet(page)).toContainText('پایان اتصال')
  await page.keyboard.press('Escape')
  // The plan of the ended connection can still be used: a task is marked as done, and the message
  // says it was recorded for the family itself.
  await row(page, 'Kick').click()
  await button(page, 'انجام دادیم').click()
  await expect(page.getByText('برای خودتان ثبت شد.')).toBeVisible()
})
