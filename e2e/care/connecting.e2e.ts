import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM, REZA } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

const THERAPISTS = '/journey?view=therapists'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const alert = (page: Page) => page.getByRole('main').getByRole('alert')

test.beforeEach(async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true, skills: true } })
  lab.driver.submitLicence(REZA)
  lab.driver.reviewLicence(REZA, 'verified')
  lab.driver.care.revoke(ELHAM, MARYAM)
  await inLanguage(page, 'en')
})

/** The parent has entered Reza's code, and reads whose it is. */
async function lookAtInvitation(page: Page, lab: Lab): Promise<string> {
  const code = lab.driver.care.practitionerCode(REZA)
  await signedIn(page, lab, MARYAM)
  await page.goto(`${THERAPISTS}&step=enter#${code}`)
  await button(page, 'See the invitation').click()
  await button(page, 'Connect').waitFor()
  return code
}

for (const { offer, path, press, open, again } of [
  {
    offer: 'a connection',
    path: '/accept',
    press: 'Connect',
    open: lookAtInvitation,
    again: ['See the invitation'],
  },
  {
    offer: 'a code',
    path: '/family/care-invites',
    press: 'Make the code',
    async open(page: Page, lab: Lab) {
      await signedIn(page, lab, MARYAM)
      await page.goto(`${THERAPISTS}&step=issue`)
    },
    again: ['Add', /^Make a code for a therapist/],
  },
]) {
  test(`the access of ${offer} stands still while it is sent`, async ({ page, lab }) => {
    await open(page, lab)
    await page.getByRole('radio', { name: 'See and record', exact: true }).check()
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ method: 'POST', path, delay })
    await button(page, press).press('Enter')
    await expect(page.getByRole('radio', { name: 'Only see' })).toBeDisabled()
    await expect(page.getByRole('radio', { name: 'See and record', exact: true })).toBeChecked()
    await expect(button(page, 'Only some parts')).toBeDisabled()
    await expect(page.getByLabel('How should they be named')).not.toBeEditable()
    arrive()
    await expect(button(page, press)).toBeHidden()
    await expect(page.getByText('See and record').or(page.getByText('and records.'))).toBeVisible()
  })

  test(`who comes back while ${offer} is lost is not left with a wider access`, async ({
    page,
    lab,
  }) => {
    await open(page, lab)
    await page.getByRole('radio', { name: 'Only see' }).check()
    await button(page, 'Only some parts').press('Enter')
    const part = page.getByRole('checkbox').first()
    await part.check()
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ method: 'POST', path, delay, answer: { status: 504 } })
    await button(page, press).press('Enter')
    await button(page, 'Back').press('Enter')
    for (const name of again) await page.getByRole('button', { name }).press('Enter')
    await expect(part).toBeChecked()
    arrive()
    await expect(alert(page)).toContainText("We can't tell yet")
    await expect(page.getByRole('radio', { name: 'Only see' })).toBeChecked()
    await expect(part).toBeChecked()
    await part.uncheck()
    await expect(button(page, press), 'which would allow every part').toBeDisabled()
    await button(page, 'Every part').press('Enter')
    await expect(button(page, press)).toBeEnabled()
  })
}

test('a code that the browser sends twice has connected all the same', async ({
  page,
  lab,
  openDevice,
}) => {
  const { care } = lab.driver
  await lookAtInvitation(page, lab)
  lab.driver.fault({ path: '/care-invites/accept', lose: 'connection' })
  await button(page, 'Connect').press('Enter')
  await expect(page.getByText(/رضا فروتن. is connected to .نیکا/)).toBeVisible()
  await expect(page).toHaveURL(THERAPISTS)

  await page.getByRole('button', { name: 'رضا فروتن' }).click()
  await button(page, 'Disconnect').press('Enter')
  lab.driver.fault({ path: '/revoke', lose: 'connection' })
  await page.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' }).click()
  await expect(page.getByText('Disconnected.', { exact: true })).toBeVisible()

  const reza = await openDevice()
  await inLanguage(reza, 'en')
  await signedIn(reza, lab, REZA, 'practitioner')
  await reza.goto(`/practitioner/redeem#${care.familyCode(MARYAM, { level: 'log' })}`)
  await button(reza, 'See the invitation').click()
  lab.driver.fault({ path: '/care-invites/redeem', lose: 'connection' })
  await button(reza, 'Accept').press('Enter')
  await expect(reza.getByText(/^Connected. You now work with/)).toBeVisible()
})

for (const { list, trouble } of [
  { list: 'silent', trouble: { delay: new Promise(() => {}) } },
  { list: 'broken', trouble: { answer: { status: 500 } } },
]) {
  test(`a ${list} list of connections holds up nobody who connects`, async ({ page, lab }) => {
    await lookAtInvitation(page, lab)
    lab.driver.fault({ method: 'GET', path: '/family/care-connections', ...trouble })
    await button(page, 'Connect').press('Enter')
    await page.clock.fastForward(3000)
    await expect(page.getByText(/رضا فروتن. is connected to .نیکا/)).toBeVisible({ timeout: 5000 })
  })
}

test('what the other parent has allowed by the same code is not taken for this', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  const code = await lookAtInvitation(page, lab)
  await page.route('**/care-invites/accept', async (route) => {
    care.expireCode(code)
    care.connect(REZA, MARYAM, { level: 'read' })
    await route.continue()
  })
  await button(page, 'Connect').press('Enter')
  await expect(alert(page)).toContainText('The therapist may already be connected')
  await button(page, 'Back').press('Enter')
  await button(page, 'Back').press('Enter')
  await expect(page.getByRole('button', { name: 'رضا فروتن' })).toContainText('Only see')
})

test('a refused code is no connection to another child of the same name', async ({ page, lab }) => {
  const { care } = lab.driver
  const { name } = care.connect(ELHAM, MARYAM)
  care.connect(REZA, ELHAM, { childDisplayName: name })
  const code = care.familyCode(MARYAM)
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto(`/practitioner/redeem#${code}`)
  await button(page, 'See the invitation').click()
  await button(page, 'Accept').waitFor()
  care.expireCode(code)
  lab.driver.fault({ path: '/practitioner/care-connections', answer: { status: 500 } })
  await button(page, 'Accept').press('Enter')
  await expect(alert(page)).toContainText('This code no longer works.')
  await expect(page.getByText(/^Connected. You now work with/)).toBeHidden()
})

test('an attempt that never arrived is not found in what the next one has made', async ({
  page,
  lab,
}) => {
  await page.clock.install()
  await lookAtInvitation(page, lab)
  lab.driver.fault({ path: '/care-invites/accept', lose: 'request' })
  await button(page, 'Connect').press('Enter')
  await expect(alert(page)).toContainText("We can't tell yet")
  await page.getByRole('radio', { name: 'Only see' }).check()
  await button(page, 'Connect').press('Enter')
  await expect(page.getByText(/رضا فروتن. is connected to .نیکا.\.$/)).toBeVisible()
  await expect(page).toHaveURL(THERAPISTS)
  await expect(page.getByRole('button', { name: 'رضا فروتن' })).toContainText('Only see')
  // There is a second look only if the first has found nothing.
  for (const pause of [15_000, 25_000]) {
    const look = page.waitForResponse('**/family/care-connections*')
    await page.clock.fastForward(pause)
    await look
  }
  await expect(page.getByText(/the access you chose earlier/)).toBeHidden()
})

test('a therapist who goes back while it is sent is not told that the code is wrong', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner/redeem')
  const lookAt = async (code: string) => {
    await page.getByLabel('Family code').fill(code)
    await button(page, 'See the invitation').press('Enter')
  }
  const acceptAndLookAgain = async () => {
    const code = care.familyCode(MARYAM)
    await lookAt(code)
    await button(page, 'Accept').press('Enter')
    await button(page, 'Back').press('Enter')
    await lookAt(code)
  }
  const connected = page.getByText(/^Connected. You now work with/)

  // The service has applied it, and its answer is on the way.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/care-invites/redeem', delay })
  await acceptAndLookAgain()
  await expect(alert(page)).toContainText('You may already be connected to this child')
  arrive()
  await expect(connected).toBeVisible()

  // It has not reached the service yet, whose answer will not say who the child is.
  const { name } = care.connect(REZA, MARYAM)
  care.revoke(REZA, MARYAM)
  const { promise, resolve: letThrough } = Promise.withResolvers<void>()
  await page.route('**/care-invites/redeem', async (route) => {
    await promise
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), childDisplayName: null } })
  })
  await acceptAndLookAgain()
  await expect(button(page, 'Not now')).toBeDisabled()
  letThrough()
  await expect(button(page, 'Go to the therapist home')).toBeVisible()
  await expect(page.getByRole('main').getByText(/^Connected/)).toContainText(name)
})

test('a parent who leaves while a code is made finds it on coming back', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await page.goto(`${THERAPISTS}&step=issue`)
  await page.getByRole('radio', { name: 'Only see' }).check()
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ method: 'POST', path: '/family/care-invites', delay })
  await button(page, 'Make the code').press('Enter')
  await button(page, 'Back').press('Enter')
  await button(page, 'Add').press('Enter')
  await page.getByRole('button', { name: 'Make a code for a therapist' }).press('Enter')
  await expect(page.getByRole('radio', { name: 'Only see' })).toBeChecked()
  arrive()
  await expect(page.getByTestId('care-code')).toBeVisible()
  await expect(
    page.getByText('The therapist sees the growth path and can write notes'),
  ).toBeVisible()
  expect(lab.driver.care.openCodes(MARYAM, 'family')).toHaveLength(1)
})
