/*
 * Browser tests that walk a family through its dealings with centres: searching, asking,
 * withdrawing, answering invitations and ending a connection. The page plays the family, while
 * `lab.driver` plays everything outside it: it adds centres, changes stored state behind the
 * page's back, and makes chosen calls fail, lose their reply or wait. A fault or held answer is
 * set up before the click whose call it should meet, so the order of those lines matters.
 * Assertions mostly read what the screen says, and some also read `lab.driver.centres` to learn
 * what was really stored. Much of the checking concerns unsent words, which outlive a closed
 * sheet, and writes whose outcome the page cannot know at once.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { unreadableAfterWrite } from './unreadable.ts'

/**
 * Takes a page or a locator, since both offer `getByRole`. Names must match exactly because
 * Playwright otherwise accepts a substring in any letter case.
 */
const button = (within: Pick<Page, 'getByRole'>, name: string) =>
  within.getByRole('button', { name, exact: true })
const section = (page: Page, name: string) => page.getByRole('region', { name })
/**
 * The locator is looked up anew at each use, so the same call serves for a sheet that is open,
 * closed or reopened.
 */
const sheet = (page: Page) => page.getByRole('alertdialog')

/**
 * Language and sign-in come before the navigation, so the first load of the address already
 * happens with both in place.
 */
async function open(page: Page, lab: Lab, phone: string, address: string) {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto(address)
}

test('a family finds a centre, reads about it, asks to connect, and takes that back', async ({
  page,
  lab,
}) => {
  const logo = 'https://omid.example/logo.png'
  // Answering the logo here keeps the test off the network and makes the image fail, which leaves
  // the centre with an initial in its place.
  await page.route(logo, (route) => route.fulfill({ status: 404 }))
  lab.driver.centres.add({
    id: 'omid',
    name: 'Omid',
    profile: {
      about: 'Speech and play',
      contactPhone: '۰۲۱ 555-01',
      contactEmail: 'hi@omid.example?bcc=x',
      website: 'https:omid.example/about',
      logo: { url: logo, width: 64, height: 64 },
    },
  })
  await open(page, lab, SARA, '/settings/connections')
  const found = section(page, 'Centres on Quorel').getByRole('group')
  await expect(found).toHaveCount(61)
  await expect(section(page, 'Your requests')).toBeHidden()
  // The blanks around the word and its small letters are part of the test: " omi " must still find
  // "Omid".
  await page.getByLabel('Search by centre name').fill(' omi ')
  // The first O is the initial that stands in for the missing logo, followed by the name "Omid"
  // and the text about the centre with no space between them.
  await expect(found).toHaveText([/^OOmidSpeech and play/])
  await expectUsableByEverybody(page, 'main')

  await button(found, 'View centre').click()
  const links = page.getByRole('main').getByRole('link')
  await expect(links).toHaveText([
    '۰۲۱ 555-01',
    'hi@omid.example?bcc=x',
    'https:omid.example/about',
  ])
  // Links show the text as the centre wrote it, but their targets are normalised. The phone number
  // gets Latin digits and loses its space and hyphen, "https:omid.example/about" gains its
  // slashes, and the question mark in the mail address is escaped so that "bcc" stays part of the
  // address instead of becoming a mail field.
  expect(await links.evaluateAll((all) => all.map((one) => one.getAttribute('href')))).toEqual([
    'tel:02155501',
    'mailto:hi@omid.example%3Fbcc=x',
    'https://omid.example/about',
  ])
  await expectUsableByEverybody(page, 'main')

  await button(page, 'Request connection').click()
  await expect(sheet(page)).toHaveAccessibleDescription(/shares your display name/)
  await page.getByLabel('Message (optional)').fill('Dr Ahmadi sent us')
  // Closing the sheet must not lose the message: it is never typed again, yet the stored request
  // is expected to contain it further down.
  await page.keyboard.press('Escape')
  await button(page, 'Request connection').click()
  const sending = { method: 'POST', path: '/family/clinic-requests' }
  // 5400 seconds are one and a half hours, which the sheet rounds to "about 2 hours".
  lab.driver.fault({ ...sending, answer: { status: 429, body: { retryAfterSeconds: 5400 } } })
  await button(page, 'Send request').click()
  await expect(sheet(page).getByRole('alert')).toContainText('in about 2 hours')
  // This time the request is taken but the reply is lost, and the page must still find out that it
  // was sent and say so.
  lab.driver.fault({ ...sending, lose: 'answer' })
  await button(page, 'Send request').press('Enter')
  await expect(page.getByText('Your request has been sent.')).toBeVisible()
  await expect(sheet(page)).toBeHidden()

  await page.goBack()
  await page.getByRole('radio', { name: 'Pending' }).click()
  await expect(found).toHaveText([/Omid.*Request sent.*View centre$/])
  const request = section(page, 'Your requests').getByRole('group')
  await expect(request).toContainText('Dr Ahmadi sent us')
  await button(request, 'Withdraw').click()
  await expect(request).toContainText('Withdrawn')
  await expect(page.getByText('No request is awaiting an answer.')).toBeVisible()
  // `toMatchObject` also compares the length of an array, so this proves that the refused try and
  // the one with the lost reply left a single request behind.
  expect(lab.driver.centres.of(SARA).requests).toMatchObject([{ status: 'withdrawn' }])

  await jumpTo(page, '/settings/connections/clinics/nowhere')
  await expect(page.getByText("This centre isn't available")).toBeVisible()
})

/** Fills in a request that is not sent yet. */
async function writeToOmid(page: Page, lab: Lab) {
  lab.driver.centres.add({ id: 'omid', name: 'Omid' })
  await open(page, lab, SARA, '/settings/connections')
  const centre = section(page, 'Centres on Quorel').getByRole('group', { name: 'Omid' })
  await button(centre, 'Request connection').click()
  // The locator is bound to the label and not to Omid's sheet, so it later finds the message field
  // of whichever sheet is open.
  const message = page.getByLabel('Message (optional)')
  await message.fill('Dr Ahmadi sent us')
  return { centre, message }
}

test('words for a centre are forgotten once it was asked from another device', async ({
  page,
  lab,
}) => {
  const { centre } = await writeToOmid(page, lab)
  await page.keyboard.press('Escape')
  // The sheet is closed, but its unsent words still hold the page.
  expect(await isHeld(page)).toBe(true)
  // Asks behind the page's back, so the screen learns of the request only when it is shown again.
  lab.driver.centres.ask(SARA, 'omid')
  await jumpTo(page, '/settings')
  // Makes sure the list has been left before the clock moves on.
  await expect(centre).toBeHidden()
  await page.clock.fastForward(30_000)
  await page.goBack()
  await expect(centre).toContainText('Request sent')
  // `isHeld` gives one reading and does not wait, so it is polled until the words have been
  // dropped.
  await expect.poll(() => isHeld(page)).toBe(false)
})

test('words for a centre stay on the sheet that says why they were refused', async ({
  page,
  lab,
}) => {
  const { message } = await writeToOmid(page, lab)
  lab.driver.centres.ask(SARA, 'omid')
  // Omid already has a request by now, and the refusal of this second one must not close the sheet
  // or clear its words.
  lab.driver.fault({ method: 'POST', path: '/family/clinic-requests', answer: { status: 409 } })
  await button(page, 'Send request').click()
  await expect(sheet(page).getByRole('alert')).toContainText('could not be sent')
  // Only presence in the document is asked for, because the list lies behind the open sheet. The
  // exact match keeps out longer texts that merely contain these words.
  await expect(page.getByText('Request sent', { exact: true })).toBeAttached()
  await expect(message).toHaveValue('Dr Ahmadi sent us')
})

test('a request to a centre that is sent again while it travels is confirmed once', async ({
  page,
  lab,
}) => {
  lab.driver.centres.add({ id: 'omid', name: 'Omid' })
  await open(page, lab, SARA, '/settings/connections/clinics/omid')
  // One promise holds back every POST to this path, so a single `letThrough()` releases both sends
  // together. Reads of the same path pass at once.
  const { promise, resolve: letThrough } = Promise.withResolvers<void>()
  await page.route('**/clinic-requests', async (route) => {
    if (route.request().method() === 'POST') await promise
    await route.continue()
  })
  const ask = async () => {
    await button(page, 'Request connection').click()
    await button(page, 'Send request').press('Enter')
    // A disabled Cancel shows that the send is under way. Without this wait the test could leave
    // the page before anything was sent.
    await expect(button(sheet(page), 'Cancel')).toBeDisabled()
  }
  // The first send is left travelling while the page goes away and comes back, and then the same
  // request is sent a second time.
  await ask()
  await jumpTo(page, '/settings')
  await expect(sheet(page)).toBeHidden()
  await page.goBack()
  await ask()
  // The handle refers to a living array inside the page, to which the observer adds the number of
  // toasts after each change to the document. It must be in place before the sends are released,
  // or a short-lived second toast could go unseen. The leading 0 gives `Math.max` a value even if
  // nothing changes.
  const mostAtOnce = await page.evaluateHandle(() => {
    const counts = [0]
    const count = () => counts.push(document.querySelectorAll('[data-sonner-toast]').length)
    new MutationObserver(count).observe(document.body, { childList: true, subtree: true })
    return counts
  })
  letThrough()
  const confirmation = page.getByText('Request sent to')
  // The confirmation has to be seen before its absence means anything: a count of zero would also
  // hold before it first appears.
  await expect(confirmation).not.toHaveCount(0)
  await expect(confirmation).toHaveCount(0)
  expect(Math.max(...(await mostAtOnce.jsonValue()))).toBe(1)
  expect(lab.driver.centres.of(SARA).requests).toHaveLength(1)
})

test('invitations are answered in the planner, and the menu counts those that wait', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { assistantShell: true } })
  const late = lab.driver.centres.invite(AMIR, 'parvaz')
  await open(page, lab, AMIR, '/more')
  const menuRow = (name: RegExp) => page.getByRole('main').getByRole('button', { name })
  // The row ends in the number of waiting invitations, 3 including the one just made. Once all are
  // dealt with, the last check of this test expects no digit at the end.
  await expect(menuRow(/^Rehabilitation centres/)).toHaveText(/3$/)
  await menuRow(/^Plan/).click()
  const invitations = section(page, 'Connection request from a centre')
  const from = (name: string) => invitations.getByRole('group', { name })

  await button(from('پرواز'), 'Decline').click()
  await page.getByLabel('Note (optional)').fill('Not now')
  await page.keyboard.press('Escape')
  // The invitation expires while the page still offers it, so Accept is refused. The section must
  // drop it, going from 3 groups to 2, and give the reason.
  lab.driver.centres.expireInvitation(late.id)
  await button(from('پرواز'), 'Accept').click()
  await expect(invitations.getByRole('group')).toHaveCount(2)
  await expect(invitations.getByRole('alert')).toContainText('This invitation has expired.')

  await button(from('آفتاب'), 'Decline').click()
  await page.getByRole('radio', { name: "I don't know this centre" }).check()
  await page.getByLabel('Note (optional)').fill('Not our child')
  // Reason and note are entered once, before the sheet is closed. The stored refusal checked below
  // shows that both survived until it was opened again.
  await page.keyboard.press('Escape')
  await button(from('آفتاب'), 'Decline').click()
  await expectUsableByEverybody(page, '[role=alertdialog]')
  const held = heldAnswer()
  // The failing answer is held back so that the sheet can be tried while the call is under way:
  // Cancel is disabled and Escape must not close it. A 500 leaves open whether the refusal was
  // stored, hence the words "We can't tell yet" and a second press that succeeds.
  lab.driver.fault({ path: /decline$/, answer: { status: 500 }, delay: held.delay })
  await button(sheet(page), 'Decline').click()
  await expect(button(sheet(page), 'Cancel')).toBeDisabled()
  await page.keyboard.press('Escape')
  held.arrive()
  await expect(sheet(page).getByText(/^We can't tell yet/)).toBeInViewport()
  await button(sheet(page), 'Decline').press('Enter')
  await expect(invitations.getByRole('group')).toHaveCount(1)
  expect(lab.driver.centres.of(AMIR).invitations[0]).toMatchObject({
    declined: { reason: 'unknown_clinic', note: 'Not our child' },
  })

  await button(from('نارون'), 'Decline').click()
  await page.getByLabel('Note (optional)').fill('Too far')
  // Leaves an unsent refusal behind and then accepts the same invitation. Accepting must drop
  // those words too, or the page would stay held by something that can no longer be sent.
  await page.keyboard.press('Escape')
  await button(from('نارون'), 'Accept').click()
  await expect(page.getByText(/^Connected to/)).toBeVisible()
  await expect(invitations).toBeHidden()
  expect(await isHeld(page), 'by refusals of what no longer waits').toBe(false)
  await expect(button(page, 'Next week')).toBeVisible()
  await page.goBack()
  await expect(menuRow(/^Rehabilitation centres/)).toHaveText(/\D$/)
})

test('a connection is ended in the settings, although the answer is lost', async ({
  page,
  lab,
}) => {
  // No language is set here, unlike in `open`, so this test reads the Persian labels.
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await page.getByRole('main').getByRole('button', { name: 'مراکز توان‌بخشی' }).click()
  await button(page, 'مدیریت اتصال‌ها').click()
  await expect(page.getByRole('region', { name: 'فهرست مراکز' })).toBeVisible()
  await page.goBack()
  const end = page.getByRole('group', { name: 'مرکز باران' }).getByRole('button')
  await end.click()
  // Buttons are told apart by position: the last one has the focus when the sheet opens, and the
  // first one ends the connection. Changing their order in the sheet would break both steps.
  await expect(sheet(page).getByRole('button').last()).toBeFocused()
  lab.driver.fault({ path: /\/end$/, lose: 'answer' })
  await sheet(page).getByRole('button').first().click()
  await expect(sheet(page)).toBeHidden()
  await expect(end).toBeHidden()
  await expectUsableByEverybody(page, 'main')

  await jumpTo(page, '/planner')
  await expect(page.getByTestId('plan-ended-banner')).toBeVisible()
})

test('what the browser sends twice is told as what it was', async ({ page, lab }) => {
  lab.driver.centres.add({ id: 'omid', name: 'Omid' })
  // `as const` keeps the literal type "connection", which would otherwise widen to `string` when
  // spread into a fault.
  const late = { lose: 'connection' } as const
  await open(page, lab, AMIR, '/settings/connections')
  const invitations = section(page, 'Pending invitations')
  const from = (name: string) => invitations.getByRole('group', { name })

  // Every write in this test loses its connection once, and each must still end in its ordinary
  // confirmation, not in a complaint that the thing was already done.
  lab.driver.fault({ path: /accept$/, ...late })
  await button(from('نارون'), 'Accept').click()
  await expect(page.getByText(/^Connected to/)).toBeVisible()
  await button(from('آفتاب'), 'Decline').click()
  lab.driver.fault({ path: /decline$/, ...late })
  await button(sheet(page), 'Decline').click()
  await expect(page.getByText('Invitation declined')).toBeVisible()

  await button(section(page, 'Your centres'), 'End connection').click()
  lab.driver.fault({ path: /end$/, ...late })
  await button(sheet(page), 'End connection').click()
  await expect(page.getByText('Connection ended')).toBeVisible()

  await button(page.getByRole('group', { name: 'Omid' }), 'Request connection').click()
  lab.driver.fault({ method: 'POST', path: '/family/clinic-requests', ...late })
  await button(page, 'Send request').click()
  await expect(page.getByText('Request sent to')).toBeVisible()
  lab.driver.fault({ path: /withdraw$/, ...late })
  await button(section(page, 'Your requests'), 'Withdraw').click()
  await expect(page.getByText('Request withdrawn')).toBeVisible()
})

test('nothing that has happened is told as refused where it cannot be looked up', async ({
  page,
  lab,
}) => {
  const late = { lose: 'connection' } as const
  await open(page, lab, AMIR, '/settings/connections')
  const invitation = section(page, 'Pending invitations').getByRole('group', { name: 'آفتاب' })
  await button(invitation, 'Decline').click()
  lab.driver.fault({ path: /decline$/, ...late })
  // Besides the lost connection, the lists that could show what became of the refusal cannot be
  // read after the write. The sheet may then say only that the invitation is no longer pending,
  // not that declining it failed.
  await unreadableAfterWrite(page, '**/family/{invitations,connections}**')
  await button(sheet(page), 'Decline').click()
  await expect(sheet(page).getByRole('alert')).toHaveText('This invitation is no longer pending.')
  // Lifts the blocked reads, so the reload shows the true state before the next part.
  await page.unrouteAll()
  await page.reload()

  await button(page.getByRole('group', { name: 'نارون' }), 'Accept').click()
  await button(section(page, 'Your centres'), 'End connection').click()
  lab.driver.fault({ path: /end$/, ...late })
  await unreadableAfterWrite(page, '**/family/connections**')
  await button(sheet(page), 'End connection').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  // The colour is checked as well as the words, because an unknown outcome must look like a
  // warning and not like an error.
  await expect(sheet(page).getByRole('alert'), 'which is no failure').toHaveClass(/warning-tint/)
})

test('a request that is found late leaves the sheet of another centre open', async ({
  page,
  lab,
}) => {
  lab.driver.centres.add({ id: 'sepid', name: 'Sepid' })
  const { message } = await writeToOmid(page, lab)
  // The request arrives, but neither its reply nor a later look at the list can tell the page so
  // until `letThrough` is called.
  const letThrough = await unreadableAfterWrite(page, '**/family/clinic-requests')
  lab.driver.fault({ method: 'POST', path: '/family/clinic-requests', lose: 'answer' })
  await button(page, 'Send request').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await button(sheet(page), 'Cancel').click()
  await button(page.getByRole('group', { name: 'Sepid' }), 'Request connection').click()
  // Same locator as before, now finding the field in Sepid's sheet. When Omid's request is
  // discovered below, its confirmation must appear without closing this sheet or emptying the
  // field.
  await message.fill('My sister knows you')
  await letThrough()
  await expect(page.getByText('Request sent to')).toBeVisible()
  await expect(message).toHaveValue('My sister knows you')
})

test('a corrected request is not called sent when the first one had arrived', async ({
  page,
  lab,
}) => {
  const { message } = await writeToOmid(page, lab)
  const letThrough = await unreadableAfterWrite(page, '**/family/clinic-requests')
  lab.driver.fault({ method: 'POST', path: '/family/clinic-requests', lose: 'answer' })
  await button(page, 'Send request').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  // The text now differs from what was sent, so finding the first request must not count as
  // success for this one. The first press reports that the earlier words arrived, the second that
  // the centre already has a request, and the correction stays in the field.
  await message.fill('Dr Ahmadi sent us, and she is in a hurry')
  await letThrough()
  await button(page, 'Send request').press('Enter')
  await expect(sheet(page).getByRole('alert')).toContainText('What you sent before has arrived')
  await button(page, 'Send request').press('Enter')
  await expect(page.getByText(/^This centre has a request of yours already/)).toBeVisible()
  await expect(message).toHaveValue('Dr Ahmadi sent us, and she is in a hurry')
  await expect(page.getByText('Request sent to')).toBeHidden()
})

test('what centres say about themselves moves nothing when it comes late', async ({
  page,
  lab,
}) => {
  await open(page, lab, AMIR, '/settings')
  const centre = (name: string) =>
    section(page, 'Centres on Quorel').getByRole('group', { name, exact: true })
  const ask = button(centre('خانهٔ رشد پرواز'), 'Request connection')
  const accept = button(section(page, 'Pending invitations').getByRole('group').first(), 'Accept')
  const about = centre('مرکز باران').getByText('بازی گروهی')

  // The list of centres and their details come from two calls, held separately so that the test
  // can release one and look at the screen before the other arrives.
  const list = heldAnswer()
  lab.driver.fault({ path: '/family/clinics', delay: list.delay })
  const details = heldAnswer()
  lab.driver.fault({ path: '/family-directory/clinics', delay: details.delay })
  await jumpTo(page, '/settings/connections')
  await expect(section(page, 'Centres on Quorel')).toBeVisible()
  // Invitations wait for the list even though their own call is not held, since a list arriving
  // later would move the Accept button under the user's finger.
  await expect(accept, 'the centres would push it away').toBeHidden()
  list.arrive()
  await expect(ask).toBeVisible()
  await expect(accept).toBeVisible()
  const place = await ask.boundingBox()
  // The wait is set up before the details are released, so that a quick answer cannot finish
  // unnoticed.
  const answered = page.waitForEvent('requestfinished', (one) => /directory/.test(one.url()))
  details.arrive()
  await answered
  // The expected outcome is that nothing changes, which leaves no text to wait for. The pause
  // gives a late render time to show itself before the button is measured again.
  await page.waitForTimeout(300)
  expect(await ask.boundingBox()).toEqual(place)
  await expect(about).toBeHidden()

  await jumpTo(page, '/settings')
  await expect(ask).toBeHidden()
  // Details that came too late are not thrown away: they are withheld from the list on screen and
  // appear when it is opened again.
  await page.goBack()
  await expect(about).toBeVisible()
  await page.getByLabel('Search by centre name').fill('باران')
  await expect(ask).toBeHidden()
  await expect(about).toBeVisible()
})

test('the button that asks a centre stays where it is when its details come late', async ({
  page,
  lab,
}) => {
  lab.driver.centres.add({ id: 'omid', name: 'Omid', profile: { about: 'Speech and play' } })
  const { delay, arrive } = heldAnswer()
  // The dots in the pattern match the slashes of the path, and the `$` limits it to the details of
  // this one centre.
  lab.driver.fault({ path: /family-directory.clinics.omid$/, delay })
  await open(page, lab, SARA, '/settings/connections/clinics/omid')
  const ask = button(page, 'Request connection')
  await expect(ask).toBeVisible()
  const place = await ask.boundingBox()
  arrive()
  // Here the late text does appear, and it must be visible before the second measurement, or the
  // button would be compared with itself too early.
  await expect(page.getByText('Speech and play')).toBeVisible()
  expect(await ask.boundingBox()).toEqual(place)
})

test('a silent service keeps neither the way to the centres nor a found one', async ({
  page,
  lab,
}) => {
  lab.driver.centres.add({ id: 'omid', name: 'Omid' })
  const { delay, arrive } = heldAnswer()
  // The first two reads of the connections get no answer until `arrive()`, and the way to the
  // centres must be offered in the meantime.
  lab.driver.fault({ path: '/family/connections', delay, times: 2 })
  await open(page, lab, SARA, '/settings/centres')
  const manage = button(page, 'Manage connections')
  await expect(manage).toBeVisible()
  await manage.click()
  arrive()

  const centres = section(page, 'Centres on Quorel')
  const search = page.getByLabel('Search by centre name')
  const nothing = centres.getByText('No centre with this name was found.')
  await search.fill('nowhere')
  await expect(nothing).toBeVisible()
  const details = heldAnswer()
  lab.driver.fault({ path: '/family-directory/clinics', delay: details.delay })
  // Listening starts before the search is typed, so the request it sets off cannot be missed.
  const asked = page.waitForRequest(/family-directory/)
  await search.fill('omid')
  await asked
  // The details are still held at this point. The short limit makes sure that the old "not found"
  // text goes because of the new search and does not linger until the service answers.
  await expect(nothing).toBeHidden({ timeout: 1000 })
  await expect(centres.getByRole('group', { name: 'Omid' })).toBeVisible()
  // Releases the held call only after the checks, which shows that the centre was found without
  // its details.
  details.arrive()
})
