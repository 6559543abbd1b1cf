/*
 * Runs the web app inside a pretended Android shell and checks both directions of their talk. The
 * tests send the shell's events into the page with emit, and read what the app asked of the shell
 * from phone.asked. inShell comes before the page is loaded, because the app has to meet the shell
 * when it starts. What the service has stored, such as the phone's subscription, is read from the
 * lab's driver.
 */
import type { Page } from '@playwright/test'
import { sha256Of } from '../../services/testing/fake-shell.ts'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'
import { answer, callOf, hangUp, keyOf, ringOf } from '../calls/steps.ts'
import { row, sheet } from '../settings/settings-steps.ts'
import { composer, messages, openChat, write } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { APP, inShell, shellEvent } from '../shared/in-shell.ts'
import { expectAt } from '../shared/sign-in-steps.ts'

/**
 * shellEvent gives the source of a script, not a function. The same text serves further down as
 * the body of /config.js.
 */
const emit = (page: Page, event: string, detail?: object) =>
  page.evaluate(shellEvent(event, detail))
const pressBack = (page: Page) => emit(page, 'backButton')
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/**
 * Returns once the sign-in page is reached, so a caller can check right away what the sign-out
 * left behind.
 */
async function signOut(page: Page): Promise<void> {
  await row(page, 'Sign out').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await expectAt(page, '/login')
}

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test('a tap starts the app on its page and persona, and back leads out step by step', async ({
  page,
  lab,
  address,
}) => {
  lab.configure({ switches: { skills: true, assistantShell: true } })
  await signedIn(page, lab, ELHAM)
  const phone = await inShell(page, address)
  const data = { type: 'system', url: '/practitioner/settings', apc: 'practitioner' }
  // Has to be set before the page loads, since the app asks for it at the start. The data is
  // itself a JSON string within the answer.
  phone.answers.getLaunchNotification = () => ({ notification: { data: JSON.stringify(data) } })
  await page.goto('/')
  await expectAt(page, '/practitioner/settings')
  await row(page, 'About Quorel').click()
  await expect(sheet(page).getByText('Web bundle')).toContainText(' · App 1.4.0 (27)')
  await pressBack(page)
  await expect(sheet(page)).toBeHidden()

  await row(page, 'الهام').click()
  const name = sheet(page).getByLabel('Display name')
  await name.click()
  // With the cursor in a field, back first takes the focus away, as it would put away a keyboard.
  // The sheet stays until the second press.
  await pressBack(page)
  await expect(name).not.toBeFocused()
  await expect(name).toBeVisible()
  await pressBack(page)
  await expect(sheet(page)).toBeHidden()
  await expectAt(page, '/practitioner/settings')

  // Opens a page in the app that is already running. The settings page visited earlier is not
  // returned to: the way back from here leads to /practitioner.
  await emit(page, 'appUrlOpen', { url: `${APP}/practitioner/more` })
  await row(page, 'Settings').click()
  await expect(row(page, 'About Quorel')).toBeVisible()
  await pressBack(page)
  await expect(button(page, 'Log out')).toBeVisible()
  await pressBack(page)
  await expectAt(page, '/practitioner')
  expect(phone.asked('minimizeApp')).toHaveLength(0)
  // Nothing lies above the persona's first page, so here, and not a step sooner, back puts the app
  // in the background.
  await pressBack(page)
  await expect.poll(() => phone.asked('minimizeApp')).toHaveLength(1)

  // A first page has no history behind it, and leads to the page above.
  phone.answers.getLaunchNotification = () => ({})
  // The tapped notification is cleared first, or this load would be led by it again.
  await page.goto('/practitioner/settings')
  await expect(row(page, 'About Quorel')).toBeVisible()
  await pressBack(page)
  await expectAt(page, '/practitioner/more')
})

test('a link starts the app on its page, and nothing from outside leads out of it', async ({
  page,
  lab,
  address,
}) => {
  const chat = `/chat/${encodeURIComponent(lab.driver.direct(MARYAM, AMIR))}`
  await signedIn(page, lab, MARYAM)
  const phone = await inShell(page, address)
  // The event fires when /config.js runs, while the page is still loading. The app must not lose a
  // link that comes this early, and must keep its query and fragment.
  await page.route('/config.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: shellEvent('appUrlOpen', { url: `${APP}${chat}?x=2#m` }),
    }),
  )
  await page.goto('/')
  await expect(messages(page)).toBeVisible()
  await expect(page).toHaveURL(`${chat}?x=2#m`)

  // These begin with a slash like a path of the app, yet a browser can read them as another host:
  // it takes a backslash for a slash, and "/.//" shortens to "//". Each is sent in the three
  // shapes in which an address can arrive.
  for (const url of ['//evil.example', '/\\evil.example', '/.//evil.example']) {
    await emit(page, 'notificationTapped', { url })
    await emit(page, 'notificationTapped', { data: { url } })
    await emit(page, 'appUrlOpen', { url: `${APP}${url}` })
  }
  // The first would move the page to /settings if it ran as a script, and the check of the address
  // below would notice.
  for (const url of ['javascript:location="/settings"', 'https://evil.example/settings']) {
    await emit(page, 'notificationTapped', { data: { url } })
    await emit(page, 'appUrlOpen', { url })
  }

  await write(page, 'https://other.example/page')
  await messages(page)
    .getByRole('link', { name: /other\.example/ })
    .click()
  // An outside link in a message goes to the shell's browser. Since exactly one call is expected,
  // this also shows that none of the addresses above was passed on.
  await expect
    .poll(() => phone.asked('openBrowser'))
    .toEqual([{ url: 'https://other.example/page', presentationStyle: 'popover' }])
  await expect(page).toHaveURL(`${chat}?x=2#m`)
  expect(page.context().pages()).toHaveLength(1)

  // An address within the app is followed, which proves that the events above did arrive and were
  // turned down.
  await emit(page, 'notificationTapped', { data: { type: 'ticket.update', url: '/support' } })
  await expectAt(page, '/support')
})

test('a sign-out removes the phone, also while its registration is unanswered', async ({
  page,
  lab,
  address,
}) => {
  const { delay, arrive } = heldAnswer()
  await signedIn(page, lab, MARYAM)
  await inShell(page, address)
  await page.goto('/settings')
  await expect.poll(() => lab.driver.pushSubscriptions(MARYAM)).toEqual(['fcm phone-1'])

  // The provider replaces the id, and the new one reaches the service only after the sign-out.
  await page.route('**/v1/subscriptions', async (route) => {
    // Holds back the registration alone; the removal that the sign-out sends passes at once.
    if (route.request().method() === 'PUT') await delay
    await route.continue()
  })
  const registration = page.waitForRequest((request) => request.method() === 'PUT')
  await emit(page, 'registered', { deviceId: 'phone-2', provider: 'pushe' })
  const held = await registration
  await signOut(page)
  // Read without polling: the first id must already be gone when the sign-in page appears.
  expect(lab.driver.pushSubscriptions(MARYAM)).toEqual([])

  arrive()
  // The late registration succeeds and puts phone-2 on the service after its owner has left. The
  // app then has to remove it, which takes a moment, hence the poll.
  expect((await held.response())?.ok()).toBe(true)
  await expect.poll(() => lab.driver.pushSubscriptions(MARYAM)).toEqual([])
})

test('the sign-in page tells of a phone that may still get the messages of who has left', async ({
  page,
  lab,
  address,
}) => {
  const warning = page.getByText('This phone may still show notifications')
  await signedIn(page, lab, MARYAM)
  await inShell(page, address)
  await page.goto('/settings')
  await expect.poll(() => lab.driver.pushSubscriptions(MARYAM)).toEqual(['fcm phone-1'])

  // Every request about subscriptions now fails, so the sign-out cannot remove the phone and the
  // page has to say so.
  await page.route('**/v1/subscriptions', (route) => route.abort())
  await signOut(page)
  await expect(warning).toBeVisible()
  await page.setViewportSize({ width: 320, height: 640 })
  await page.evaluate("document.documentElement.style.fontSize = '200%'")
  // With letters twice as large the warning must still fit: a width above 320 would mean scrolling
  // sideways.
  expect(await page.evaluate('document.documentElement.scrollWidth')).toBe(320)
  await page.unroute('**/v1/subscriptions')
  // The return of the network makes the app try the removal again, and the warning goes once it
  // has worked.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(warning).toBeHidden()
  expect(lab.driver.pushSubscriptions(MARYAM)).toEqual([])

  // A session that had ended by itself while the app was closed.
  await signedIn(page, lab, MARYAM)
  await page.evaluate(() => localStorage.setItem('quorel_token', 'expired'))
  const body = { statusCode: 401, message: 'The refresh token has expired' }
  // Both the token and its renewal are refused, so the app lands on the sign-in page without a
  // sign-out, and the phone is still registered.
  lab.driver.fault({ path: '/auth/token/refresh', answer: { status: 401, body } })
  await page.goto('/')
  await expectAt(page, '/login')
  await expect(warning).toBeVisible()
})

test('a call has its notice and the loudspeaker, and back neither ends nor leaves it', async ({
  page,
  lab,
  address,
}) => {
  const chat = lab.driver.direct(MARYAM, AMIR)
  const phone = await inShell(page, address)
  await openChat(page, lab, MARYAM, chat)
  const here = page.url()
  expect(phone.asked('setStatusBarStyle')).toEqual([{ style: 'light' }])
  expect(phone.asked('setStatusBarColor')).toEqual([{ color: '#FBF8F1' }])

  lab.driver.ringFor(300_000)
  lab.driver.onPhone(AMIR).place(chat)
  await expect(ringOf(page)).toBeVisible()
  // Back during the ringing must not decline the call, or there would be nothing left to answer.
  await pressBack(page)
  await answer(page)
  await expect
    .poll(() => phone.asked('start'))
    .toEqual([{ title: 'Call in progress', body: 'Tap to return to Quorel', video: false }])
  await pressBack(page)
  await keyOf(page, 'Speaker').click()
  await expect.poll(() => phone.asked('setSpeaker')).toEqual([{ on: true }])
  await expect(callOf(page)).toBeVisible()
  await expect(page).toHaveURL(here)

  await hangUp(page)
  await expect.poll(() => phone.asked('stop')).toHaveLength(1)
  // Hanging up also switches the loudspeaker off, so that it does not stay on after the call.
  await expect.poll(() => phone.asked('setSpeaker')).toEqual([{ on: true }, { on: false }])
  expect(phone.asked('minimizeApp')).toEqual([])
})

test('a live update needs its digest, and takes no unsent text away', async ({
  page,
  lab,
  address,
}) => {
  const phone = await inShell(page, address)
  const version = 'fffffff-2'
  const archive = `${APP}/android/direct/bundles/${version}.zip`
  // Puts the description of a version where the app looks for it. The digest is always that of
  // "the client", so an archive with other content does not match.
  const publish = (minShell: number) =>
    phone.files.set(
      `${APP}/android/direct/bundle.json`,
      JSON.stringify({ version, sha256: sha256Of('the client'), minShell }),
    )
  // The shell reports itself as 27 in the first test. A version that asks for 28 cannot be taken
  // live, so the button leads to the package to install instead.
  publish(28)
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, AMIR))
  await button(page, 'Get the new version').click()
  await expect
    .poll(() => phone.asked('openBrowser'))
    .toMatchObject([{ url: `${APP}/android/quorel-family.apk` }])

  // What was refused rests for a while.
  const returnLater = async () => {
    // Jumps an hour ahead, past the rest after a refusal, and the resume then makes the app look
    // again.
    await page.clock.fastForward('01:00:00')
    await emit(page, 'resume')
  }
  publish(27)
  phone.files.set(archive, 'something else')
  // Repeats until a second download is asked for: the archive with the wrong digest is fetched
  // again later but never applied.
  await expect(async () => {
    await returnLater()
    expect(phone.asked('download').length).toBeGreaterThan(1)
  }).toPass()
  expect(phone.asked('apply')).toEqual([])

  phone.files.set(archive, 'the client')
  await composer(page).fill('Half a thought')
  await returnLater()
  await button(page, 'Update').click()
  await expect(page.getByText('will update when it next starts')).toBeVisible()
  // With text still unsent the new version is handed over with now set to false, so it waits for
  // the next start and the words stay.
  expect(phone.asked('apply')).toEqual([{ version, now: false }])

  await composer(page).clear()
  await page.goto('/settings')
  await button(page, 'Update').click()
  // The composer is empty by now, so the same button applies the version at once. The last call is
  // the one that counts, as the earlier one is still in the list.
  await expect.poll(() => phone.asked('apply').at(-1)).toEqual({ version, now: true })
})
