import type { Page } from '@playwright/test'
import { callerAt } from '../../services/testing/call.ts'
import { ELHAM, REZA } from '../../services/testing/people.ts'
import { holdAnswer, pullToRefresh } from '../journey/home-steps.ts'
import { deviceOf, withPushService } from '../push/worker-steps.ts'
import { row, sheet } from '../settings/settings-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'
import { expectAt } from '../shared/sign-in-steps.ts'

const PROFILES = '/v1/profiles'
const DOWN = { status: 500 }

test.beforeEach(({ page }) => inLanguage(page, 'en'))

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const clients = (page: Page) => page.getByTestId('clients').getByRole('button')
const names = (page: Page) => page.getByTestId('clients').locator('bdi')
const captioned = (page: Page) => clients(page).filter({ hasText: /old, \S/ })
const search = (page: Page) => page.getByRole('searchbox', { name: 'Search clients by name' })
const add = (page: Page) => button(page, "Invite or a family's code")

test.describe('with pushes', () => {
  test.use({ serviceWorkers: 'allow' })

  test('a licence is sent, rejected, corrected and verified, and only then do clients open', async ({
    page,
    context,
    lab,
  }) => {
    await withPushService(page)
    await context.grantPermissions(['notifications'])
    await signedIn(page, lab, REZA, 'practitioner')
    const lists: string[] = []
    page.on('request', (request) => request.url().endsWith(PROFILES) && lists.push(request.url()))
    await page.goto('/practitioner')
    const device = await deviceOf(page, lab, REZA)
    const main = page.getByRole('main')
    const number = sheet(page).getByRole('textbox')
    const send = button(page, 'Send for checking')

    await button(page, 'Add your Medical Council number').click()
    await expect(sheet(page).getByRole('radio', { name: 'Speech therapist' })).toBeChecked()
    await number.fill('۱۲۳۴۵۶۷۸۹')
    await expect(sheet(page)).toContainText("This number doesn't look right")
    await expect(send).toBeDisabled()
    await number.fill('گ-۱۳ ۸۶۲')
    await page.keyboard.press('Escape')
    await button(page, 'Add your Medical Council number').click()
    await expect(number).toHaveValue('13862')
    lab.driver.fault({ path: '/practitioner-license', answer: DOWN })
    await number.press('Enter')
    await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
    await expectUsableByEverybody(page)
    lab.driver.fault({ path: '/practitioner-license', lose: 'answer', times: 2 })
    await number.press('Enter')
    await expect(sheet(page)).toBeHidden()
    await expect(main).toContainText('Your Medical Council number is being checked')
    await expect(add(page)).toBeHidden()

    await button(page, 'Correct the number').click()
    await expect(send).toBeDisabled()
    await page.keyboard.press('Escape')

    lab.driver.reviewLicence(REZA, 'rejected', 'The name differs')
    await device.deliver()
    await expect(main).toContainText(/not verified.*Reason: .The name differs/)
    await page.getByRole('link', { name: 'Menu' }).click()
    await expect(main).toContainText('Reason:')
    await row(page, 'My specialty').click()
    await sheet(page).getByRole('radio', { name: 'Psychologist' }).check()
    await expect(number).toHaveAccessibleName('Psychology Organization membership number')
    await number.fill('4471')
    await number.press('Enter')
    await expect(main).toContainText(
      'Your Psychology Organization membership number is being checked',
    )
    await expect(row(page, 'My specialty')).toContainText('Psychologist')
    await page.goBack()
    await expect(button(page, 'Correct the number')).toBeVisible()
    expect(lists).toEqual([])

    await button(page, 'Correct the number').click()
    await number.fill('44')
    await page.keyboard.press('Escape')
    expect(await isHeld(page)).toBe(true)
    lab.driver.reviewLicence(REZA, 'verified')
    await device.deliver()
    await expect(main).toContainText('No families connected yet')
    await expect(add(page)).toBeVisible()
    await expect.poll(() => isHeld(page), 'by a number that nobody needs').toBe(false)
    await button(page, 'Invite a family').click()
    await expect(page).toHaveURL('/practitioner?view=invite')
    await expect.poll(() => lab.driver.care.openCodes(REZA, 'practitioner')).toHaveLength(1)
    await page.getByRole('banner').getByRole('button', { name: 'Back' }).click()
    await expect(page).toHaveURL('/practitioner')

    await page.getByRole('link', { name: 'Menu' }).press('Enter')
    await expect(main.getByText('Verified', { exact: true })).toBeVisible()
    await expect(main).toContainText('To change it, contact support.')
    await expect(row(page, 'My specialty')).toBeHidden()

    // Calls ring in the family's home, which this account lacks.
    lab.driver.onPhone(ELHAM).place(lab.driver.direct(ELHAM, REZA))
    await device.deliver()
    const refused = page.waitForResponse('**/context/switch')
    await device.tap()
    await refused
    await expect(main).toContainText('No families connected yet')
    const warning = { type: 'security.signin_new_device' }
    lab.driver.sendPush(REZA, { title: 'Quorel', body: 'A new device', data: warning })
    await device.deliver()
    await expect(page.locator('[data-sonner-toast]')).toHaveText([/New sign-in/])
  })
})

test('where no number is needed, the specialty is simply chosen', async ({ page, lab }) => {
  lab.configure({ licenceRequired: false })
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner/more')
  await row(page, 'My specialty').click()
  await expect(sheet(page).getByRole('button', { pressed: true })).toHaveText('Speech therapist')
  await expectUsableByEverybody(page)
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', answer: DOWN })
  await button(page, 'Physiotherapist').click()
  await expect(page.getByText(/We can't tell yet/)).toBeVisible()
  await button(page, 'Special education teacher').press('Enter')
  await expect(sheet(page)).toBeHidden()
  await page.reload()
  await expect(row(page, 'My specialty')).toContainText('Special education teacher')
})

test('a profession in own words is shown, and comes back after a slip', async ({ page, lab }) => {
  lab.configure({ licenceRequired: false })
  const asReza = callerAt(lab, lab.config.authBaseUrl, REZA, 'practitioner')
  await asReza('PATCH', '/identity/me', { profession: 'Music therapist' })
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner/more')
  const specialty = row(page, 'My specialty')
  await expect(specialty).toContainText('Music therapist')
  const other = sheet(page).getByRole('button', { name: /^Other/, pressed: true })
  await specialty.click()
  await other.click()
  await expect(sheet(page)).toBeHidden()
  await specialty.click()
  await button(page, 'Physiotherapist').click()
  await expect(specialty).toContainText('Physiotherapist')
  await specialty.click()
  await sheet(page)
    .getByRole('button', { name: /^Other/ })
    .click()
  await expect(sheet(page)).toBeHidden()
  await page.reload()
  await expect(specialty).toContainText('Music therapist')
})

test('a specialty is not called saved where an earlier choice lands after it', async ({
  page,
  lab,
}) => {
  lab.configure({ licenceRequired: false })
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner/more')
  await row(page, 'My specialty').click()
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', lose: 'request' })
  const first = page.waitForRequest((one) => one.method() === 'PATCH')
  await button(page, 'Physiotherapist').click()
  await expect(page.getByText(/We can't tell yet/)).toBeVisible()
  await button(page, 'Speech therapist').press('Enter')
  await expect(sheet(page)).toBeHidden()
  await page.request.fetch(await first)
  await page.clock.fastForward(10_000)
  await expect(page.getByText(/Something else stands here by now/)).toBeVisible()
  await expect(row(page, 'My specialty')).toContainText('Physiotherapist')
})

test('thirty clients fill in, are searched and ordered, and outlast failed reads', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  const [newest, broken] = care.addClients(ELHAM, 18)
  const [former] = care.clientsOf(ELHAM, 'ended')
  if (!newest || !broken || !former) throw new Error('The scene lacks its clients')
  await signedIn(page, lab, ELHAM, 'practitioner')

  lab.driver.fault({ path: PROFILES, answer: DOWN })
  await page.goto('/practitioner')
  await expect(page.getByRole('alert')).toHaveText("The growth path couldn't be loaded.")
  await expect(page.getByText('No families connected yet')).toBeHidden()

  const arrive = holdAnswer(lab, 'GET', `${newest.profileId}/state`)
  lab.driver.fault({ path: `${broken.profileId}/state`, answer: DOWN })
  await button(page, 'Try again').click()
  await expect(clients(page)).toHaveCount(30)
  await expect(captioned(page)).toHaveCount(28)
  arrive()
  await expect(captioned(page)).toHaveCount(29)
  await expect(row(page, 'نیکا')).toContainText(/years old, A question about .* unanswered/)
  await expectUsableByEverybody(page)

  // Nothing that is shown gives way to a read that is slow, or fails.
  const arriveAgain = holdAnswer(lab, 'GET', `${newest.profileId}/state`)
  lab.driver.fault({ path: '/care-connections', answer: DOWN, times: 2 })
  await pullToRefresh(page, `**${PROFILES}`)
  await expect(captioned(page)).toHaveCount(30)
  arriveAgain()
  await expect(row(page, 'Access ended')).toBeVisible()
  lab.driver.fault({ path: PROFILES, answer: DOWN })
  await pullToRefresh(page, `**${PROFILES}`)
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(captioned(page)).toHaveCount(30)

  await search(page).fill('نيكا')
  await expect(names(page)).toHaveText(['نیکا'])
  await expect(row(page, 'Access ended')).toBeHidden()
  await search(page).fill('دلارام')
  await expect(page.getByText('No client by that name.')).toBeVisible()
  await row(page, 'Access ended').click()
  await row(page, 'دلارام').click()
  await expectAt(page, `/practitioner/chat/${encodeURIComponent(former.childRef)}`)
  await expect(search(page)).toBeHidden()
  await page.goBack()

  await button(page, 'Sort: Last activity').click()
  await button(page, /^Newest connection/).click()
  const byConnection = care.clientsOf(ELHAM).map(({ name }) => name ?? '')
  await expect(names(page)).toHaveText(byConnection)
  await button(page, 'Sort: Newest connection').click()
  await button(page, /^Name/).click()
  await expect(names(page)).toHaveText([...byConnection].sort(new Intl.Collator('fa').compare))
  await page.reload()
  await expect(button(page, 'Sort: Name')).toBeVisible()
  await row(page, newest.name ?? '').click()
  await expectAt(page, `/practitioner/clients/${newest.profileId}`)
})
