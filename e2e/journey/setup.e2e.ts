/*
 * Walks a family through describing its child in the browser and checks what becomes of the
 * description when the save is refused, left unanswered, held up or overtaken by another phone.
 * Several tests start from describeTara, which fills in the first step and stops there. A test
 * then arms a fault or holds the request back before it presses the button that sends it, since
 * neither could touch a request that is already answered. Results are read from the page, from the
 * requests it sent, or from the child that the driver holds.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { SARA } from '../../services/testing/people.ts'
import { sentTo } from '../peer-care/peer-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'
import { beginRegistration, chooseBirthDate, expectAt, goOn } from '../shared/sign-in-steps.ts'
import { button, gallery, openJourney } from './home-steps.ts'

/**
 * Stops with the first step filled in and Continue not yet pressed, so that a caller can still arm
 * its faults. The child exists on the page alone at this point.
 */
async function describeTara(page: Page, lab: Lab): Promise<void> {
  await openJourney(page, lab, SARA)
  await button(page, 'Create their Living Profile').click()
  await page.getByLabel('First name').fill('Tara')
  await page.getByLabel('Last name').fill('Azadi')
  await button(page, 'Girl').click()
  await page.getByLabel('Day').selectOption('15')
  await page.getByLabel('Month').selectOption('6')
  await page.getByLabel('Year').selectOption('2020')
}

test('a family sets its child up, through a refusal, a lost answer and a refresh', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { skills: false } })
  await openJourney(page, lab, SARA)
  await expect(button(page, 'Create their Living Profile')).toBeVisible()
  await expectUsableByEverybody(page)
  await button(page, 'Create their Living Profile').click()
  await expect(page.getByText('Step 1 of 2')).toBeVisible()
  // The spaces are typed on purpose: the stored first name is compared with a bare "Tara" at the
  // end, so they have to be trimmed on the way.
  await page.getByLabel('First name').fill(' Tara ')
  await expect(page.getByText('fill in: Last name, Date of birth, Boy or girl')).toBeVisible()
  await page.getByLabel('Last name').fill('Azadi')
  await button(page, 'Girl').click()

  const year = new Date().getFullYear()
  // Month 5 is June, so today becomes 15 June and the two choices below lie on either side of the
  // limit: the 16th is tomorrow and refused, the 15th is today and allowed. Noon leaves room for a
  // time zone that differs between the test and the browser.
  await page.clock.setSystemTime(new Date(year, 5, 15, 12))
  const date = page.getByRole('group', { name: 'Date of birth' })
  await date.getByLabel('Day').selectOption('16')
  await date.getByLabel('Month').selectOption('6')
  await date.getByLabel('Year').selectOption(String(year))
  await expect(page.getByRole('alert')).toHaveText("The date of birth can't be after today.")
  await expect(button(page, 'Continue')).toBeDisabled()
  // Nothing is missing any more, so the hint that lists empty fields has to give way to the alert
  // about the date.
  await expect(page.getByText('To continue')).toBeHidden()
  await expectUsableByEverybody(page)
  await date.getByLabel('Day').selectOption('15')
  await expect(button(page, 'Continue')).toBeEnabled()
  await page.clock.setSystemTime(new Date())
  await date.getByLabel('Year').selectOption('2020')
  // On a phone "Skip" comes to lie under the finger.
  await button(page, 'Continue').evaluate(async (onward) => {
    // It bubbles, so that listeners further up the page hear it too. A detail of 1 is what a
    // pointer's click carries; a click made by a key has 0.
    const tap = () => new MouseEvent('click', { bubbles: true, detail: 1 })
    const [first, second] = [tap(), tap()]
    onward.dispatchEvent(first)
    // Gives the page one turn to put the second step in place. Without it "Skip" would not be
    // there yet, and the second tap would have no target.
    await Promise.resolve()
    const skip = [...document.querySelectorAll('button')].find((one) => one.textContent === 'Skip')
    ;(skip as HTMLElement).dispatchEvent(second)
  })

  // "Back" is there to be tapped only if the second tap above skipped nothing. Its own double tap
  // must likewise end on the first step, where "Continue" is.
  await doubleTap(button(page, 'Back'))
  await button(page, 'Continue').click()
  await button(page, 'A few words').click()
  const save = button(page, 'Save and open Journey')
  // A 422 is a clear no: the page may say outright that nothing was created.
  lab.driver.fault({ method: 'POST', path: '/v1/persons', answer: { status: 422 } })
  await save.click()
  await expect(page.getByRole('alert')).toHaveText('Your Journey could not be created.')

  // Here the service does create the child and only the reply is lost, so the page must not claim
  // a failure. It says that the entries are not sent yet.
  lab.driver.fault({ method: 'POST', path: '/v1/persons', lose: 'answer' })
  await save.click()
  await expect(page.getByRole('alert')).toContainText('What stands here now is not sent yet.')
  // The wait starts before the event that causes the read, or a quick response could slip by
  // unseen.
  const found = page.waitForResponse('**/v1/persons/me')
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  // The response counts as arrived with its headers; finished() waits for the body as well, which
  // is what tells the page that the child exists.
  await (await found).finished()
  await expectUsableByEverybody(page)
  // Finding the child does not finish the step: the choice "A few words" still has to be saved, so
  // the button stays and is pressed once more.
  await expect(save, 'after a read that finds the child').toBeVisible()
  await save.press('Enter')

  await expect(page.getByRole('heading', { name: 'Tara', level: 1 })).toBeVisible()
  await expect(gallery(page)).toContainText('No photos added yet.')
  await expect(button(page, 'A few words')).toHaveAttribute('aria-pressed', 'true')
  expect(lab.driver.child(SARA).person()).toMatchObject({
    firstName: 'Tara',
    dateOfBirth: '2020-06-15',
    sex: 'girl',
  })
})

test('a child that is half described outlasts another page, and is created once', async ({
  page,
  lab,
}) => {
  // Begins before the page is opened and keeps filling up, so the count at the end covers the
  // whole test. The $ leaves out longer paths such as /v1/persons/me.
  const created = sentTo(page, /^POST .*\/v1\/persons$/)
  const name = page.getByLabel('First name')
  const leaveAndReturn = async () => {
    await page.getByRole('link', { name: 'Rooms' }).click()
    // The step must be gone before the way back is taken, or the form might never have been left.
    await expect(page.getByText(/^Step/)).toBeHidden()
    await page.getByRole('link', { name: 'Journey' }).click()
  }
  await describeTara(page, lab)
  await leaveAndReturn()
  await button(page, 'Create their Living Profile').click()
  await expect(name).toHaveValue('Tara')
  await expect(page.getByLabel('Year')).toHaveValue('2020')
  await button(page, 'Continue').press('Enter')
  await button(page, 'A few words').click()

  const { promise, resolve: letThrough } = Promise.withResolvers<void>()
  // Holds the POST until letThrough is called, which gives the test time to leave and return while
  // the save is under way. The pattern ends at "persons", so reads of /v1/persons/me pass freely.
  await page.route('**/v1/persons', async (route) => {
    await promise
    await route.continue()
  })
  await button(page, 'Save and continue').click()
  await leaveAndReturn()
  // A save in flight belongs to no single visit: the page that is opened anew still shows it and
  // offers no second press.
  await expect(button(page, 'Saving…')).toBeDisabled()
  letThrough()
  await expect(page.getByRole('heading', { name: 'Tara', level: 1 })).toBeVisible()
  await expect(button(page, 'A few words')).toHaveAttribute('aria-pressed', 'true')
  // The hold on the page has to end with the save. After a failed one, further down, the same
  // check expects true.
  await expect.poll(() => isHeld(page)).toBe(false)
  expect(created).toHaveLength(1)
})

test('a child that is found late goes on, and its everyday life is not lost in silence', async ({
  page,
  lab,
}) => {
  await describeTara(page, lab)
  await button(page, 'Continue').press('Enter')
  lab.driver.fault({ method: 'POST', path: '/v1/persons', lose: 'answer' })
  // The lost answer leaves the page to look for itself, and the 500 spoils that look too. The test
  // does nothing between the alert and the next heading, so a later read by the page must find the
  // child.
  lab.driver.fault({ path: '/v1/persons/me', answer: { status: 500 } })
  await button(page, 'Save and continue').click()
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  await expect(page.getByRole('heading', { name: 'Everyday life' })).toBeVisible()

  // Resolving the promise is what lets the 422 out, hence the name refuse. The refusal is to
  // arrive after the family has moved on to another page.
  const { promise: delay, resolve: refuse } = Promise.withResolvers<void>()
  lab.driver.fault({ path: /\/profile-items/, delay, answer: { status: 422 } })
  await page.getByRole('main').getByRole('button', { pressed: false }).first().click()
  await button(page, 'Save').click()
  await page.getByRole('link', { name: 'Rooms' }).click()
  await expect(page.getByText(/^Step/)).toBeHidden()
  refuse()
  // The step is no longer on the screen, so the message names it itself.
  await expect(page.getByText(/^Everyday life: /)).toBeVisible()
  await page.getByRole('link', { name: 'Journey' }).click()
  await expect(page.getByText('Not answered yet')).toBeVisible()
})

test('a child that is added on another phone takes away nothing that is typed here', async ({
  page,
  lab,
}) => {
  await describeTara(page, lab)
  // "Tarane" differs from the typed "Tara" by design: the two names show which value came from the
  // service and which from the form.
  const child = { firstName: 'Tarane', lastName: 'Azadi', dateOfBirth: '2020-06-15', sex: 'girl' }
  // Goes to the service directly with a sign-in of its own, so this page learns nothing of the
  // child yet.
  await lab.fetch(`${lab.config.journeyApiBaseUrl}/v1/persons`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${lab.driver.signIn(SARA).access_token}`,
      'content-type': 'application/json',
    },
    body: JSON.stringify(child),
  })
  const read = page.waitForResponse(/persons\/me$/)
  // Losing and regaining the network makes the page read the child again.
  await page.context().setOffline(true)
  await page.context().setOffline(false)
  await (await read).finished()
  await button(page, 'Continue').click()
  await button(page, 'Skip').press('Enter')
  await expect(page.getByRole('heading', { name: 'Tarane', level: 1 })).toBeVisible()
  // The heading shows the stored child while the field keeps what was typed here: neither
  // overwrites the other.
  await expect(page.getByLabel('First name')).toHaveValue('Tara')
})

test('a name that was corrected after no answer waits in the profile of the child', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { skills: false } })
  await describeTara(page, lab)
  await button(page, 'Continue').press('Enter')
  lab.driver.fault({ method: 'POST', path: '/v1/persons', lose: 'answer' })
  lab.driver.fault({ path: '/v1/persons/me', answer: { status: 500 } })
  // Creates the child as "Tara", though the page cannot know it: the answer is lost and the read
  // fails.
  await button(page, 'Skip').click()
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  await button(page, 'Back').press('Enter')
  await page.getByLabel('First name').fill('Tarane')
  await button(page, 'Continue').press('Enter')
  await button(page, 'Skip').press('Enter')
  // The second save finds the child that exists. Its stored name stays in the heading, and the
  // correction waits in the field until "Save" sends it.
  await expect(page.getByRole('heading', { name: 'Tara', level: 1 })).toBeVisible()
  await expect(page.getByLabel('First name')).toHaveValue('Tarane')
  await button(page, 'Save').press('Enter')
  await expect(page.getByRole('heading', { name: 'Tarane', level: 1 })).toBeVisible()
  expect(lab.driver.child(SARA).person()).toMatchObject({ firstName: 'Tarane' })
})

test('a child that was not created can be tried again by whoever signed out and in meanwhile', async ({
  page,
  lab,
}) => {
  await describeTara(page, lab)
  await button(page, 'Continue').press('Enter')
  const { promise, resolve: giveUp } = Promise.withResolvers<void>()
  // Applies once: the first POST is held and then broken off like a lost connection, while the
  // retry at the end goes through.
  await page.route(
    '**/v1/persons',
    async (route) => {
      await promise
      await route.abort()
    },
    { times: 1 },
  )
  await button(page, 'Skip').press('Enter')
  // The request has to be on its way before the sign-out, or there would be nothing left to fail
  // later.
  await expect(button(page, 'Saving…')).toBeVisible()

  await page.getByRole('link', { name: 'Settings' }).click()
  await page
    .getByRole('main')
    .getByRole('button', { name: /^Sign out/ })
    .click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await button(page, 'Start').click()
  await button(page, 'I accept').click()
  await page.getByLabel('Mobile number').fill(SARA.slice(3))
  await button(page, 'Send code').click()
  // No button follows: the complete code signs in by itself.
  await page.getByRole('textbox').fill(await page.getByTestId('login-dev-code').innerText())
  await page.getByRole('link', { name: 'Journey' }).click()
  await expect(button(page, 'Create their Living Profile')).toBeVisible()
  // The failure now reaches a page whose user has signed out and in again since the request was
  // sent.
  giveUp()
  await expect.poll(() => isHeld(page), 'by the child').toBe(true)
  await page.getByRole('link', { name: 'Rooms' }).click()
  await page.getByRole('link', { name: 'Journey' }).click()
  // The description survived both the sign-out and the change of page, so "Skip" can send it
  // without anything being typed again.
  await expect(page.getByText('About Tara')).toBeVisible()
  await button(page, 'Skip').click()
  await expect(page.getByRole('heading', { name: 'Everyday life' })).toBeVisible()
})

test('the child of a registration is asked about once, and not created again', async ({ page }) => {
  await beginRegistration(page)
  await chooseBirthDate(page, '۳۰', 'مهر', '۱۳۷۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByLabel('نام فرزند').fill('تارا')
  await button(page, 'دختر').click()
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۹۸')
  // Listens from just before the step that creates the child until after the reload. The pattern
  // takes POST, PUT and PATCH, on longer paths too, so a second write of either kind would show.
  const writes: string[] = []
  page.on('request', (request) => {
    if (/^P/.test(request.method()) && request.url().includes('/v1/persons'))
      writes.push(request.method())
  })
  await goOn(page).click()
  await expectAt(page, '/')

  await page.getByRole('link', { name: 'فرزندم' }).click()
  await expect(page.getByText('دربارهٔ تارا')).toBeVisible()
  // The registration has already answered the first step, so there is nothing to go back to.
  await expect(page.getByRole('main').getByRole('button', { name: 'بازگشت' })).toHaveCount(0)
  await button(page, 'با جمله').click()
  await button(page, 'رد شدن').click()
  for (const step of ['زندگی روزمره', 'نقطهٔ شروع']) {
    // Both steps carry the same button for later. Waiting for the heading keeps the second press
    // from landing on the step that is just leaving.
    await expect(page.getByRole('heading', { name: step })).toBeVisible()
    await button(page, 'بعداً').press('Enter')
  }
  await expect(page.getByTestId('profile-abilities')).toBeVisible()
  // Steps that were put off must not be asked again after a fresh load.
  await page.reload()
  await expect(page.getByTestId('profile-abilities')).toBeVisible()
  expect(writes).toEqual(['POST'])
})
