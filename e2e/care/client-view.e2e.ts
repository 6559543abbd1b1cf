/*
 * Drives a therapist's work with one client in a browser, while `lab.driver` arranges and inspects
 * the server's side: connections, steps, tasks, and answers that fail, get lost or come late. Each
 * test signs in through `asElham`, which yields the client's address, and goes deeper by pressing
 * through the screens or by adding a query to that address. Steps are worked on in a sheet over
 * the branch, and the outcome is checked on the screen, in the driver's data or on a second device
 * that plays the family. Faults and revocations have to be set before the action that is meant to
 * run into them.
 */
import type { Locator, Page } from '@playwright/test'
import { DRAWINGS } from '../../services/journey/seed/drawings.ts'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { openJourney, pullToRefresh } from '../journey/home-steps.ts'
import { unreadableAfterWrite } from '../plan/unreadable.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'

/**
 * A step's key is its branch's key, an underscore and a number, and `stepQuery` relies on that
 * shape to get the branch back.
 */
const BRANCH = 'expressive_language'
/**
 * This step has to start out as reported by the family: the first test confirms it and expects
 * Undo to return it to exactly that status.
 */
const SEEN = `${BRANCH}_4`
const NEXT = `${BRANCH}_5`
/**
 * Sought after a connection has ended, and also required to stay away when a read merely fails, so
 * the two cases cannot be confused.
 */
const LOST = /^You no longer have access/

/**
 * `exact` only affects names given as strings; a regular expression is matched as it is written.
 */
const button = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true })
/**
 * Works by keyboard: the button takes the focus and receives Enter, so a control that reacts to
 * the pointer alone would fail these tests.
 */
const press = (place: Page | Locator, name: string | RegExp) => button(place, name).press('Enter')
/**
 * Matches part of the name and takes the first hit inside main. Where two places carry the same
 * text, a test first has to wait for the one it means.
 */
const row = (page: Page, name: string) =>
  page.getByRole('main').getByRole('button', { name }).first()
const sheetOf = (page: Page) => page.getByTestId('step-sheet')
/**
 * For `expressive_language_5` the trailing `_5` is cut off to get the branch, giving
 * `?tab=branch&branch=expressive_language&node=expressive_language_5`.
 */
const stepQuery = (node: string) => `?tab=branch&branch=${node.replace(/_\d+$/, '')}&node=${node}`

/** Returns the address of Nika's page. */
async function asElham(page: Page, lab: Lab): Promise<string> {
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  // Carries no query, so callers can append one directly, and it also serves as the expected
  // address after a step back from a branch.
  return `/practitioner/clients/${lab.driver.growth(MARYAM).profileId}`
}

test.beforeEach(({ lab }) => lab.configure({ switches: { assistantShell: true, skills: true } }))

test('a therapist confirms, notes and gives tasks, and sees what the family made of them', async ({
  page,
  lab,
  openDevice,
}) => {
  const nika = lab.driver.growth(MARYAM)
  const { title, branchTitle } = lab.driver.growthStep(SEEN)
  const sheet = sheetOf(page)
  const address = await asElham(page, lab)
  await page.goto('/practitioner')
  await row(page, 'نیکا').press('Enter')
  await expect(page.getByText(/years old, Access: view, record and confirm/)).toBeVisible()
  await expect(row(page, branchTitle)).toBeVisible()
  await expectUsableByEverybody(page)
  await row(page, branchTitle).press('Enter')
  // The branch's card on the map names this step too.
  await expect(page.getByRole('list', { name: /^Steps of/ })).toBeVisible()
  // `row` takes the first match, so without the wait for the list this press could land on the
  // branch's card.
  await row(page, title).press('Enter')
  await press(sheet, 'I confirm')
  await expect(sheet.getByText('You confirmed it')).toBeVisible()
  // The driver is read once, without retrying, so the confirmation must be visible on the screen
  // before this line runs.
  expect(nika.status(SEEN)).toBe('achieved')
  await button(page, 'Undo').click()
  await expect(button(sheet, 'I confirm')).toBeVisible()
  expect(nika.status(SEEN)).toBe('reported')

  await press(sheet, 'Note')
  await sheet.getByRole('textbox').fill('Clear at the table')
  await press(sheet, 'Save note')
  await expect(sheet.getByRole('listitem').filter({ hasText: 'Clear at the table' })).toBeVisible()

  await press(sheet, 'Give a task')
  await sheet.getByRole('checkbox', { name: 'Printable' }).press('Space')
  await sheet.getByRole('checkbox', { name: 'Photo or video' }).press('Space')
  await expectUsableByEverybody(page, '[data-testid="step-sheet"]')
  // Of the two tasks sent, one is refused with 422. The sheet has to tell the given one from the
  // refused one and offer only the latter again.
  lab.driver.fault({ path: '/plan/items', answer: { status: 422 } })
  await press(sheet, 'Give 2 to the family')
  await expect(sheet.getByRole('alert')).toHaveText(/^1 given\. These were not/)
  const held = heldAnswer()
  // Keeps the answer to the `/state` read back until `held.arrive()`, so everything up to that
  // call happens while the read is still open.
  lab.driver.fault({ path: /\/state$/, delay: held.delay })
  await press(sheet, 'Give to the family')
  await expect(sheet.getByText('Not done yet')).toHaveCount(2)
  // The next task can be given, however slowly the screen below the sheet is read again.
  await press(sheet, 'Give a task')
  await expect(sheet.getByLabel('A note for the family')).toBeEditable()
  await press(sheet, 'Cancel')
  held.arrive()
  const given = lab.driver
    .tasks(MARYAM)
    .all()
    .filter(({ nodeKey }) => nodeKey === SEEN)
  // One task from the first attempt and one from the second make two. Three would mean that the
  // second press had sent the successful one again.
  expect(given).toHaveLength(2)
  // The browser's own step back closes just the sheet; the page's Back button then leads from the
  // branch to the client's bare address.
  await page.goBack()
  await expect(sheet).toBeHidden()
  await press(page, 'Back')
  await expect(page).toHaveURL(address)

  // The same Persian text finds the task on both devices, even though the therapist's interface is
  // in English.
  const task = `عکس یا ویدیو از «${title}»`
  const maryam = await openDevice()
  await openJourney(maryam, lab, MARYAM, '/journey?view=growth&tab=plan')
  await row(maryam, task).press('Enter')
  await press(maryam, 'Add a photo or video')
  // The listener has to exist before Gallery is pressed, or the file chooser could open unnoticed
  // and the wait would never end.
  const choosing = maryam.waitForEvent('filechooser')
  await press(maryam, 'Gallery')
  await (await choosing).setFiles({
    name: 'a.png',
    mimeType: 'image/png',
    buffer: Buffer.from(DRAWINGS[0]),
  })
  await press(maryam, 'Send')
  await expect(button(maryam, 'photo')).toBeVisible()
  await maryam.getByLabel('A note for the therapist').fill('Twice today')
  await press(maryam, 'Done')
  await expect(maryam.getByRole('dialog')).toContainText('Done ✓')

  await row(page, 'Tasks you gave').press('Enter')
  const done = page.getByRole('article').filter({ hasText: task })
  await expect(done).toContainText('Twice today')
  await press(done, 'Seen')
  await expect(done).toContainText('Seen ✓')
  await page.getByRole('link', { name: 'Tasks' }).click()
  await expect(done).toContainText(/نیکا.*Seen ✓/)
})

// The step starts without a task, and the reads that follow the giving fail. All the screen has
// then is the older reading, which it must mark as possibly outdated instead of still claiming
// that no task was given.
test('a task that was given is not denied by what was read before it', async ({ page, lab }) => {
  const sheet = sheetOf(page)
  const none = sheet.getByText('You have not given a task for this step yet.')
  await page.goto(`${await asElham(page, lab)}${stepQuery(`${BRANCH}_6`)}`)
  await expect(none).toBeVisible()
  await press(sheet, 'Give a task')
  await sheet.getByRole('checkbox', { name: 'Printable' }).press('Space')
  // Comes after the first reading, which must succeed. The pattern fits `/plan`, `/plan/items` and
  // either with a query, but not a longer path such as `/plan/items/7`.
  await unreadableAfterWrite(page, /\/plan(\/items)?(\?|$)/)
  await press(sheet, 'Give to the family')
  await expect(sheet.getByText('This may not be the newest')).toBeVisible()
  await expect(none).toBeHidden()
})

test('a step back from a client leads to the same place in the same list', async ({
  page,
  lab,
}) => {
  await asElham(page, lab)
  await page.goto('/practitioner')
  const clients = page.getByTestId('clients').getByRole('button')
  // A row counts only once something follows the age. Twelve such rows mean the list is complete,
  // so the order copied next is the final one.
  await expect(clients.filter({ hasText: /old, \S/ })).toHaveCount(12)
  const order = await clients.allInnerTexts()
  await clients.last().scrollIntoViewIfNeeded()
  // The network has gone meanwhile.
  lab.driver.fault({ path: /\/profiles(\/|$)/, times: Number.POSITIVE_INFINITY, lose: 'request' })
  await clients.last().click()
  await expect(page.getByRole('alert')).toBeVisible()
  // The second click of the pair must not lead any further back: the address still has to be that
  // of the list, with the last client wholly in view.
  await button(page, 'Back').dblclick()
  await expect(clients.last()).toBeInViewport({ ratio: 1 })
  expect(await clients.allInnerTexts()).toEqual(order)
  await expect(page).toHaveURL('/practitioner')
})

test('a note about a new client outlasts a list that does not know them yet', async ({
  page,
  lab,
}) => {
  const address = await asElham(page, lab)
  // The list is read while the connection is gone, and Kian's row proves that reading finished.
  // Connecting again afterwards leaves the page with a list that lacks Nika.
  lab.driver.care.revoke(ELHAM, MARYAM)
  await page.goto('/practitioner')
  await expect(row(page, 'کیان')).toBeVisible()
  lab.driver.care.connect(ELHAM, MARYAM)
  await jumpTo(page, address + stepQuery(NEXT))
  await press(sheetOf(page), 'Note')
  await sheetOf(page).getByRole('textbox').fill('To be sent')
  await page.keyboard.press('Escape')
  await jumpTo(page, '/practitioner')
  await expect(row(page, 'نیکا')).toBeVisible()
  // Neither the older list nor the newer one may discard the unsent note, so the page still has to
  // count as held.
  expect(await isHeld(page)).toBe(true)
})

test('links from outside climb back to the list, and work stops with both connections', async ({
  page,
  lab,
}) => {
  const address = await asElham(page, lab)
  const { profileId } = lab.driver.care.connect(ELHAM, MARYAM)
  // The pattern ends at the profile's id, so reads of addresses below the profile are not hit by
  // the 503.
  lab.driver.fault({ path: new RegExp(`/profiles/${profileId}$`), answer: { status: 503 } })
  await page.goto(`${address}?tab=life`)
  await expect(page.getByRole('alert')).toContainText("couldn't be loaded")
  await press(page, 'Try again')
  await expect(page.getByText('The family has not filled in this section yet.')).toBeVisible()
  for (const choiceKey of ['communicates_with_signs', 'schooling_special_school']) {
    lab.driver.child(MARYAM).addItem({ sectionKey: 'daily_life', choiceKey })
  }
  // The skills service hears of them a moment later.
  await expect(async () => {
    // Each round refreshes and then waits a single second for the two entries. A round that comes
    // too early fails quickly, and `toPass` starts another one with a fresh reading.
    await pullToRefresh(page, `**/profiles/${profileId}`)
    await expect(page.getByRole('main').getByRole('listitem')).toHaveText(
      [/^School or work.*Special school$/, /Signs$/],
      { timeout: 1000 },
    )
  }).toPass()
  await expectUsableByEverybody(page)

  await page.goto(`${address}?tab=ask&branch=relationships_safety`)
  await expect(page.getByText(/recorded under your name/)).toBeVisible()
  await press(page, 'Yes')
  await press(page, 'See this path')
  await expect(page).toHaveURL(`${address}?tab=branch&branch=relationships_safety`)
  // Back goes up to the client's page, not back to the question that led here.
  await press(page, 'Back')
  await expect(page).toHaveURL(address)

  // The map has no such step, which says nothing about the access.
  await page.goto(address + stepQuery(`${BRANCH}_99`))
  await expect(sheetOf(page).getByRole('alert')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page).toHaveURL(`${address}?tab=branch&branch=${BRANCH}`)
  await press(page, 'Back')
  await expect(row(page, 'Daily life')).toBeVisible()
  await press(page, 'Back')
  await expect(page).toHaveURL('/practitioner')

  await page.goto(address + stepQuery(NEXT))
  await press(sheetOf(page), 'Note')
  // This draft stays unsent to the end of the test. It keeps the page held until the work with the
  // family has stopped.
  await sheetOf(page).getByRole('textbox').fill('Never sent')
  await page.keyboard.press('Escape')
  await expect(sheetOf(page)).toBeHidden()
  await press(page, 'Back')
  // To the page and its map, a gateway answers in the place of the service: the child is still there.
  const refresh = () => pullToRefresh(page, `**/profiles/${profileId}`)
  // Once it is over, nothing else reads the two.
  await refresh()
  const path = new RegExp(`/profiles/${profileId}$`)
  // Exactly two answers are replaced. A stray earlier read would use one of them up, which is why
  // a full refresh is awaited first.
  lab.driver.fault({ path, times: 2, answer: { status: 404 } })
  await refresh()
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(page.getByText(LOST)).toBeHidden()
  await press(page, 'Back')
  await row(page, 'نیکا').press('Enter')
  await press(page, 'More actions')
  expect(await isHeld(page)).toBe(true)
  await press(page, 'Stop working with this family')
  // The harmless choice has the focus, so a second Enter out of habit does not end the connection.
  await expect(button(page, 'Keep going')).toBeFocused()
  lab.driver.fault({ path: '/leave', lose: 'request' })
  await press(page, 'Stop')
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  // The first attempt never reached the server; this one does its work there, but the answer is
  // lost. The 503 on the profile also blocks the read that could have settled the matter.
  lab.driver.fault({ path: '/leave', lose: 'answer' })
  lab.driver.fault({ path, answer: { status: 503 } })
  await press(page, 'Stop')
  await expect(page.getByRole('alert')).toContainText(
    "We can't tell yet whether that went through.",
  )
  // No further press comes before this, so the page has to find out by itself that the leaving
  // went through.
  await expect(page.getByText(/^You stopped working with .?نیکا/)).toBeVisible()
  await expect(page).toHaveURL('/practitioner')
  await expect(row(page, 'کیان')).toBeVisible()
  expect(lab.driver.care.clientsOf(ELHAM).map(({ name }) => name)).not.toContain('نیکا')
  await expect.poll(() => isHeld(page)).toBe(false)
})

test('access is only what the family gave, and ends under an open form when they end it', async ({
  page,
  lab,
  openDevice,
}) => {
  const { care } = lab.driver
  const sheet = sheetOf(page)
  const address = await asElham(page, lab)
  care.revoke(ELHAM, MARYAM)
  care.connect(ELHAM, MARYAM, { level: 'read', branches: [BRANCH] })
  await page.goto(address + stepQuery(NEXT))
  await sheet.waitFor()
  await expect(sheet).toContainText('confirming this step is not yours to do')
  // The pattern covers the sheet's other actions as well, and the list of one text demands exactly
  // one match, so Note must be the only one of them on offer.
  await expect(button(sheet, /^(Note|I confirm|Give a task|I've seen it|Add to.*)$/)).toHaveText([
    'Note',
  ])
  await page.goto(`${address}?tab=branch&branch=motor`)
  await expect(
    page.getByText('This branch is not part of the access the family gave you.'),
  ).toBeVisible()
  await press(page, 'Back')
  // The end of the pattern matters: with fuller access the text would go on with further rights
  // after "view".
  await expect(page.getByText(/, Access: view$/)).toBeVisible()

  care.revoke(ELHAM, MARYAM)
  const { connectionId } = care.connect(ELHAM, MARYAM, { level: 'log' })
  await page.goto(address)
  await row(page, 'Ask Quorel about').press('Enter')
  await expect(page.getByRole('textbox').last()).toBeVisible()
  await page.goBack()
  await row(page, lab.driver.growthStep(NEXT).branchTitle).press('Enter')
  await expect(page.getByRole('list', { name: /^Steps of/ })).toBeVisible()
  await row(page, lab.driver.growthStep(NEXT).title).press('Enter')
  await press(sheet, 'Give a task')
  await sheet.getByRole('checkbox', { name: 'Printable' }).press('Space')
  await sheet.getByLabel('A note for the family').fill('Every evening')
  expect(await isHeld(page)).toBe(true)

  const maryam = await openDevice()
  await openJourney(maryam, lab, MARYAM, `/journey?view=therapists&therapist=${connectionId}`)
  await press(maryam, 'Disconnect')
  await press(maryam.getByRole('alertdialog'), 'Disconnect')
  // Once the dialog has closed, the family's side is done, so the therapist's filled-in form is
  // now sent into an ended connection.
  await expect(maryam.getByRole('alertdialog')).toBeHidden()

  await press(sheet, 'Give to the family')
  await expect(page.getByText(LOST)).toBeVisible()
  await expect(sheet).toBeHidden()
  await expect.poll(() => isHeld(page)).toBe(false)
  await expectUsableByEverybody(page)
  await press(page, 'Back to families')
  // An ended connection stays reachable from the list, and its log still names the child.
  await row(page, 'Access ended').press('Enter')
  await row(page, 'نیکا').press('Enter')
  await expect(page.getByRole('log')).toContainText('نیکا')

  care.connect(ELHAM, MARYAM)
  await page.goto(address)
  await expect(page.getByTestId('branch-motor')).toBeVisible()
  // The page was loaded while the connection stood and hears nothing of its end. The next reading,
  // for the given tasks, has to bring it out.
  care.revoke(ELHAM, MARYAM)
  await row(page, 'Tasks you gave').press('Enter')
  await expect(page.getByText(LOST)).toBeVisible()
  await pullToRefresh(page, /\/timeline/)
  // Lost access must not be passed off as a reading that is merely out of date.
  await expect(page.getByText('This may not be the newest')).toBeHidden()
})
