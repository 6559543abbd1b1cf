/*
 * Takes a room's moderation console through the ranks: a moderator, a host, a co-host and a plain
 * member each sign in and find what they may do. The page is worked through its rows and sheets,
 * while `lab.driver.rooms` acts as other people behind its back and reads what the service has
 * stored. Faults set just before a press make a request fail, get lost or wait, and the test then
 * checks what the page says and keeps. The steps of a test build on one another, so counts, pins
 * and history entries depend on what was done earlier in it.
 */
import type { Page } from '@playwright/test'
import { PARENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM, PARVIN } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { inSheet, press, row, sheet } from './sheet-steps.ts'

const ROOM = ROOMS.parents
const CONSOLE = `/rooms/${ROOM}/manage`

/**
 * Counts the buttons inside named regions of the main part, so a view's headings and its Back
 * button outside those regions do not add to the expected numbers.
 */
const rows = (page: Page) => page.getByRole('main').getByRole('region').getByRole('button')
/**
 * Exact, because a name would otherwise also match every longer one that contains it.
 */
const choice = (page: Page, name: string) => page.getByRole('radio', { name, exact: true })

/**
 * Goes one step back and into another view, so it must start from a view directly below the
 * console. The row may carry more text than the view's name, such as a count, hence the match on
 * its beginning; the heading must equal the name.
 */
async function turnTo(page: Page, view: string): Promise<void> {
  await page.getByRole('button', { name: 'Back', exact: true }).press('Enter')
  await press(page, new RegExp(`^${view}`))
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(view)
}

async function send(page: Page, reason: string, button: string): Promise<void> {
  // Without a reason nothing can be sent. The check needs a freshly opened sheet in which no
  // reason has been chosen yet.
  await expect(inSheet(page, button)).toBeDisabled()
  await choice(page, reason).press('Space')
  await inSheet(page, button).press('Enter')
}

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test('a moderator works through reports within his rank, until he is in the team no more', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const host = rooms.staff(MARYAM, ROOM)
  // This report joins those of the seed, which makes the four that the console announces.
  // Resolving one leaves three rows, dismissing another leaves two.
  rooms.report(PARVIN, PARENTS.babak, ROOM, 'harassment', 'He was unkind to me.')
  await signedIn(page, lab, AMIR)
  lab.driver.fault({ path: `/chat-v2${CONSOLE}`, answer: { status: 500 } })
  await page.goto(CONSOLE)
  await press(page, 'Try again')
  await expect(rows(page)).toHaveText([
    /^Members/,
    /4 new reports/,
    /^Restricted/,
    /2 pinned/,
    /history/,
  ])
  await expectUsableByEverybody(page)

  await press(page, 'Moderation queue')
  await press(page, 'الهام')
  await expect(sheet(page)).toContainText('Requires higher-level review')
  // A report above the moderator's rank can be opened and read, but no decision is offered on it.
  await expect(inSheet(page, 'Dismiss')).toBeHidden()
  await page.keyboard.press('Escape')
  await press(page, 'بابک')
  await expect(sheet(page)).toContainText(/Reported by .پروین.*He was unkind to me/)
  await sheet(page).getByRole('textbox').fill(' Talked to him ')
  // The service refuses the first attempt although the page offered it. The sheet stays open with
  // its text, so the next click sends the same summary, which is found again under the resolved
  // reports.
  const refusal = { message: { code: 'REQUIRES_HIGHER_REVIEW' } }
  lab.driver.fault({ method: 'PATCH', path: /reports/, answer: { status: 403, body: refusal } })
  await inSheet(page, 'Mark resolved').press('Enter')
  await expect(page.getByText('This action needs higher-level review')).toBeVisible()
  await inSheet(page, 'Mark resolved').click()
  await expect(rows(page)).toHaveCount(3)
  await press(page, /کامران.*Spam/, 'Dismiss')
  await expect(rows(page)).toHaveCount(2)
  expect(host.reports('dismissed')).toHaveLength(1)

  // The host is quicker with the next one.
  await press(page, 'کامران')
  const summary = sheet(page).getByRole('textbox')
  await summary.fill('Called his mother')
  // The request never reaches the service, but the page cannot know that, so it says that it
  // cannot tell. The summary has to survive closing and reopening the sheet.
  lab.driver.fault({ method: 'PATCH', path: /reports/, lose: 'request' })
  await inSheet(page, 'Mark resolved').press('Enter')
  await expect(sheet(page)).toContainText("We can't tell yet")
  await page.keyboard.press('Escape')
  await press(page, 'کامران')
  await expect(summary).toHaveValue('Called his mother')
  // Decides everything still new behind the page's back, so the moderator's next press comes too
  // late. The sheet then shows the host's decision and gives back the words that were not saved.
  for (const { reportId } of host.reports('new')) host.decideReport(reportId, 'resolved', 'Warned')
  await inSheet(page, 'Mark resolved').press('Enter')
  await expect(sheet(page)).toContainText(/Resolved.*Warned.*not saved:Called his mother/)
  await expect(sheet(page).getByRole('alert')).toContainText("That didn't go through")
  await expect(inSheet(page, 'Dismiss')).toBeHidden()
  await page.keyboard.press('Escape')
  await choice(page, 'Resolved').press('Enter')
  await press(page, 'بابک')
  await expect(sheet(page)).toContainText('Talked to him')
  // A report that has been decided shows its summary as text and takes no new one.
  await expect(sheet(page).getByRole('textbox')).toBeHidden()
  await page.keyboard.press('Escape')

  await turnTo(page, 'Members')
  await press(page, 'الهام')
  await expect(sheet(page)).toContainText('No moderation actions are available here')
  // The one button left is the one that closes the sheet.
  await expect(sheet(page).getByRole('button')).toHaveCount(1)
  await page.keyboard.press('Escape')
  await press(page, 'لیلا')
  // The pattern picks names ending in "ing" or "room" and those beginning with "Add". A moderator
  // must not see "Add moderator" here, and if it were offered it would turn up as a fifth entry.
  await expect(sheet(page).getByRole('button', { name: /ing$|room$|^Add/ })).toHaveText([
    'Send warning',
    'Pause posting',
    'Remove from room',
    'Ban from room',
  ])
  await page.keyboard.press('Escape')

  // One step back, though the button stands in the same place for the next one.
  await doubleTap(page.getByRole('button', { name: 'Back', exact: true }))
  await press(page, /^Pinned messages/)
  await expect(page.getByText('2 of 10 pins used')).toBeVisible()
  // After the first tap the next message's button may move under the finger. Two pins must become
  // one, not none.
  await doubleTap(row(page, 'Unpin').first())
  await expect(page.getByText('1 of 10 pins used')).toBeVisible()
  await expect(row(page, 'Unpin')).toBeEnabled()

  // The role is taken away while the console is open. The next press is refused, the page leaves
  // for the room, and the last pin is still there.
  host.takeRole(AMIR, 'moderator')
  await press(page, 'Unpin')
  await expect(page).toHaveURL(`/rooms/${ROOM}`)
  await expect(page.getByText("You are no longer in this Room's team")).toBeVisible()
  expect(host.pins()).toHaveLength(1)
})

test('a host warns, pauses, bans and undoes it, and the history lists it all', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  // A function, because the standing changes during the test and must be read anew each time.
  const leila = () => rooms.standing(PARENTS.leila, ROOM)
  await signedIn(page, lab, MARYAM)
  await page.goto(CONSOLE)
  await expect(rows(page)).toHaveCount(8)
  await press(page, /^Members/)

  // The warning's answer comes when the sheet of another member is open.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/warn', delay })
  await press(page, 'بابک', 'Send warning')
  await sheet(page).getByRole('textbox').fill(' Please be kind. ')
  const warning = page.waitForRequest(/warn$/)
  await send(page, 'Harassment', 'Send warning')
  // The note was typed with a space on either side and is sent without them.
  expect((await warning).postDataJSON()).toEqual({
    reasonId: 'harassment',
    note: 'Please be kind.',
  })
  await page.keyboard.press('Escape')
  await press(page, 'لیلا', 'Pause posting')
  arrive()
  await expect(page.getByText('Warning sent')).toBeVisible()

  await choice(page, 'Custom…').press('Enter')
  await choice(page, 'Days').press('Enter')
  await choice(page, 'Spam').press('Space')
  // The field takes Persian digits. 31 days are too many, so the button stays disabled; 2 days are
  // sent as 2 × 24 × 60 = 2880 minutes.
  await page.getByLabel('Amount').fill('۳۱')
  await expect(inSheet(page, 'Pause posting')).toBeDisabled()
  await page.getByLabel('Amount').fill('۲')
  await expectUsableByEverybody(page, '[role="dialog"]')
  const pause = page.waitForRequest(/restrict$/)
  await inSheet(page, 'Pause posting').press('Enter')
  expect((await pause).postDataJSON()).toEqual({ minutes: 2880, reasonId: 'spam' })
  await expect(row(page, 'لیلا')).toContainText('Posting paused until')
  await expect(row(page, 'بابک')).toContainText('1 previous warning')
  // The names are pressed in turn: the member's row, the action in the sheet, and the button that
  // confirms it.
  await press(page, 'لیلا', 'Lift restriction', 'Lift restriction')
  await expect(row(page, 'لیلا')).not.toContainText('paused')

  await press(page, 'شیرین', 'Remove from room', 'Remove from room')
  // Leila's row shows that the list is drawn, so Shirin's absence means that she was removed.
  await expect(row(page, 'لیلا')).toBeVisible()
  await expect(row(page, 'شیرین')).toBeHidden()
  await press(page, 'لیلا', 'Remove from room', 'Ban instead')
  // The service's own words appear in the message. The sheet keeps the chosen reason, so a plain
  // click is enough to try again.
  lab.driver.fault({ path: '/ban', answer: { status: 400, body: { message: 'Not now' } } })
  await send(page, 'Other', 'Ban from room')
  await expect(page.getByText(/That didn't go through: .Not now/)).toBeVisible()
  await inSheet(page, 'Ban from room').click()
  await expect(page.getByText('Banned from this room')).toBeVisible()
  expect(leila()).toMatchObject({ banReason: 'other', isMember: false })

  await turnTo(page, 'Banned members')
  await press(page, 'Unban: لیلا', 'Unban')
  await expect(page.getByText('No banned members')).toBeVisible()
  expect(leila().bannedAt).toBeNull()

  // A pause by somebody else, so that the history has an entry that bears another name and rank
  // than the host's.
  rooms.staff(AMIR, ROOM).pause(PARVIN, 60, 'privacy')
  await turnTo(page, 'Restricted members')
  await expect(page.getByRole('main')).toContainText('Privacy violation')
  await press(page, 'Lift: پروین', 'Lift restriction')
  await expect(page.getByText('No active restrictions')).toBeVisible()

  await turnTo(page, 'Moderation history')
  // Newest first, and the list must match in length and order: the eight entries are the test's
  // steps read backwards, from the last lifted pause to the first warning.
  await expect(rows(page)).toContainText([
    /^Restriction lifted.*پروین/,
    /^Posting paused.*پروین.*امیر.*\(Moderator\).*Privacy violation/,
    /^Ban lifted.*لیلا/,
    /^Banned.*لیلا.*Other/,
    /^Removed from Room.*شیرین/,
    /^Restriction lifted.*لیلا/,
    /^Posting paused.*لیلا.*Spam/,
    /^Warning.*بابک.*مریم.*\(Host\).*Harassment/,
  ])
  await press(page, /^Ban lifted/)
  await expect(sheet(page).getByRole('term')).toHaveText(['By', 'Action', 'Target', 'When'])
})

test('a co-host sets the controls and chooses moderators, but no co-hosts', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const host = rooms.staff(MARYAM, ROOM)
  rooms.crowd(ROOM, 30)
  await signedIn(page, lab, ELHAM)
  await page.goto(CONSOLE)
  // The controls cannot be read at first, and the retry is expected to bring them.
  lab.driver.fault({ path: '/controls', answer: { status: 400 } })
  await press(page, 'Room controls')
  await press(page, 'Try again')
  await choice(page, '30 seconds').press('Enter')
  await expect(choice(page, '30 seconds')).toBeChecked()
  // Saving must not throw the keyboard's focus off the option just chosen.
  await expect(choice(page, '30 seconds')).toBeFocused()
  // After a 504 nobody knows whether the change was made. The switch goes back to off and stays
  // usable, so the same change can be tried again.
  lab.driver.fault({ method: 'PUT', path: '/controls', answer: { status: 504 } })
  await page.getByRole('switch').click()
  await expect(page.getByText("We can't tell yet")).toBeVisible()
  await expect(page.getByRole('switch')).not.toBeChecked()
  await expect(page.getByRole('switch')).toBeEnabled()
  await page.getByRole('switch').press('Enter')
  await expect(page.getByRole('switch')).toBeChecked()
  expect(host.controls()).toEqual({ slowModeSeconds: 30, readOnly: true })

  await turnTo(page, 'Roles')
  // A co-host finds one moderator to remove and a way to add another, but no button for co-hosts.
  // The list is compared whole, so one would be noticed.
  await expect(rows(page)).toHaveText(['Remove role', 'Add moderator'])
  await press(page, 'Remove role: امیر', 'Remove role')
  await expect(page.getByText('None yet')).toBeVisible()
  await press(page, 'Add moderator')
  await inSheet(page, 'Show more').press('Enter')
  // All 38 but the host and herself, and the button that closes the sheet.
  await expect(sheet(page).getByRole('button')).toHaveCount(37)
  // She is a member herself, yet cannot be picked for a role, so the search for her own name finds
  // nobody.
  await page.getByLabel('Search members').fill('الهام')
  await expect(sheet(page)).toContainText('No members to add')
  await page.getByLabel('Search members').fill('لیلا')
  await inSheet(page, 'لیلا مرادی').press('Enter')
  await expect(row(page, 'Remove role: لیلا')).toBeVisible()

  await turnTo(page, 'Members')
  await press(page, 'لیلا', 'Remove role')
  // Taking a role away from the members' list asks once more, in a dialog of its own beside the
  // sheet.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove role' }).press('Enter')
  await expect(row(page, 'لیلا')).not.toContainText('Moderator')
  await press(page, 'پروین')
  await expect(inSheet(page, 'Add co-host')).toBeHidden()
  await inSheet(page, 'Add moderator').press('Enter')
  await expect(row(page, 'پروین')).toContainText('Moderator')
})

test("a member looks through a room's details, is kept out of its console, and leaves", async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const standing = () => rooms.standing(PARVIN, ROOM)
  // More than two hundred members, of whom the sheet may draw fewer than forty buttons at first.
  rooms.crowd(ROOM, 200)
  await signedIn(page, lab, PARVIN)
  await page.goto(CONSOLE)
  // The address alone opens no console for a plain member: it leads back to the room.
  await expect(page).toHaveURL(`/rooms/${ROOM}`)
  await page.goto(`/rooms/${ROOM}/details`)
  await expect(row(page, 'Events')).toContainText('1 · دورهمی هفتگی')
  await expect(row(page, 'Manage room')).toBeHidden()
  await expectUsableByEverybody(page)

  await press(page, 'Notifications')
  await choice(page, 'Muted').press('Space')
  await expect(choice(page, 'Muted')).toBeChecked()
  await page.getByRole('switch').click()
  await expect(page.getByRole('switch')).not.toBeChecked()
  // Both settings are read from the service: the level chosen by the radio button and the switch
  // for events.
  expect(standing()).toMatchObject({ notifyLevel: 'muted', eventNotify: 0 })
  await page.keyboard.press('Escape')
  await expect(row(page, 'Notifications')).toContainText('Muted')

  lab.driver.fault({ path: '/members', answer: { status: 400 } })
  await press(page, /^Members/, 'Try again')
  await expect(sheet(page).getByRole('heading', { level: 3 })).toHaveText(['Room team', 'Members'])
  expect(await sheet(page).getByRole('button').count()).toBeLessThan(40)
  await page.getByLabel('Search members').fill('nobody')
  // Each dot stands for one character between the quotation mark and the name, so the test need
  // not spell out which one it is.
  await expect(sheet(page)).toContainText(/No member matches “.nobody.”/)
  await page.getByLabel('Search members').fill('امیر')
  await sheet(page).getByRole('button', { name: 'امیر' }).press('Enter')
  await expect(sheet(page)).toContainText(/امیر.*Moderator/)
  await inSheet(page, 'Message').press('Enter')
  await expect(page).toHaveURL(/\/chat\//)

  await page.goBack()
  // The page cannot tell whether a failed request was carried out, so the sheet stays and the
  // person may press again. The second time the membership ends.
  lab.driver.fault({ path: '/leave', answer: { status: 500 } })
  await press(page, 'Leave room', 'Leave Room')
  await expect(page.getByText("We can't tell yet")).toBeVisible()
  await inSheet(page, 'Leave Room').click()
  await expect(page).toHaveURL('/rooms')
  expect(standing().isMember).toBe(false)
})
