import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { askForCode, codeField, expectAt, openPhoneStep } from '../shared/sign-in-steps.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const sentCode = (page: Page) => page.getByTestId('deletion-dev-code').innerText()
const banner = (page: Page) =>
  page.getByRole('status').filter({ hasText: /حساب شما در .+ حذف می‌شود|will be deleted on \w+/ })
const held = (lab: Lab, phone: string) =>
  lab.driver.pendingDeletionsOf(phone).map(({ persona }) => persona)

/** As on another device, which can go on to `post`. */
async function scheduleFamilyDeletion(lab: Lab, phone: string) {
  const authorization = `Bearer ${lab.driver.signIn(phone).access_token}`
  const post = async (address: string, body?: object) => {
    const headers = { authorization, 'content-type': 'application/json' }
    return (
      await lab.fetch(address, { method: 'POST', headers, body: JSON.stringify(body) })
    ).json()
  }
  const account = `${lab.config.authBaseUrl}/identity/me`
  const { devCode } = await post(`${account}/deletion/otp`)
  await post(`${account}/personas/family/deletion`, { code: devCode })
  return post
}

test('the last persona that stays takes the whole account with it', async ({ page, lab }) => {
  await scheduleFamilyDeletion(lab, ELHAM)
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/settings')
  await page.getByText('حذف حساب', { exact: true }).click()
  await expect(page.getByText('با حذف این یکی، کل حسابتان حذف می‌شود.')).toBeVisible()
  await expect(page.getByText('حساب خانواده‌تان می‌ماند')).toBeHidden()
  await button(page, 'ادامه').click()
  await expect(button(page, 'حذف حساب من')).toBeVisible()
})

test('one of two personas is deleted with a code, says so on its pages, and is kept after all', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner')
  await jumpTo(page, '/practitioner/settings/delete')
  await expect(page.getByText('فقط حساب درمانگر شما حذف می‌شود.')).toBeVisible()
  await expectUsableByEverybody(page)
  await button(page, 'ادامه').click()

  const field = page.getByLabel('کد تأیید')
  const submit = button(page, 'حذف حساب درمانگر')
  const question = page.getByRole('alertdialog')
  await expect(field).toBeFocused()
  const code = await sentCode(page)
  await page.keyboard.type('۱۲ a۳۴۵')
  await page.keyboard.press('Enter')
  await expect(submit).toBeDisabled()
  await expect(question).toBeHidden()
  await page.keyboard.type('۶۷')
  await expect(field).toHaveValue('123456')
  await page.keyboard.press('Enter')
  await expect(question).toContainText('حساب خانواده‌تان می‌ماند.')
  await button(page, 'بله، حذف شود').click()
  await expect(page.getByRole('alert')).toHaveText('این کد درست نیست — دوباره تلاش کنید.')
  await expect(field).toHaveValue('')
  await expect(field).toBeFocused()
  await expectUsableByEverybody(page)

  // A second request would meet the service's waiting time, and say so.
  await field.fill(code)
  await page.goBack()
  await button(page, 'ادامه').click()
  await expect(field).toHaveValue(code)
  await expect(page.getByRole('alert')).toBeHidden()
  await button(page, 'بازگشت').click()
  await button(page, 'نگه داشتن حساب').click()
  await expectAt(page, '/practitioner/settings')
  await page.getByText('حذف حساب درمانگر').click()
  await button(page, 'ادامه').click()
  expect(await sentCode(page), 'the first code is still good').toBe(code)
  await expect(page.getByRole('alert')).toBeHidden()
  await field.fill(code)
  await button(page, 'ارسال دوبارهٔ کد').click()
  await expect(page.getByRole('alert')).toContainText('کمی صبر کنید.')
  await expect(page.getByText('کد را دوباره فرستادیم')).toBeHidden()

  await submit.click()
  await button(page, 'بله، حذف شود').click()
  await expectAt(page, '/practitioner/settings')
  await expect(page.getByText('درخواست حذف ثبت شد')).toBeVisible()
  expect(held(lab, ELHAM)).toEqual(['practitioner'])
  await expect(banner(page)).toBeVisible()
  await page.goBack()
  await expectAt(page, '/practitioner')
  await page.goForward()
  await expect(banner(page)).toBeVisible()

  await page.getByRole('link', { name: 'مراجعان' }).click()
  await expectAt(page, '/practitioner')
  await expect(banner(page)).toBeVisible()
  const top = async (part: Locator) => (await part.boundingBox())?.y ?? 0
  expect(await top(banner(page)), 'it pushes no child from under a finger').toBeGreaterThan(
    await top(page.getByTestId('clients')),
  )
  await page.goto('/practitioner/settings')
  await page.getByText('در انتظار حذف').click()
  await expectAt(page, '/practitioner/settings/delete')
  await expect(banner(page)).toBeVisible()
  await expectUsableByEverybody(page)
  await expect(button(page, 'ادامه')).toBeHidden()
  await button(page, 'لغو حذف').click()
  await expect(page.getByText('حذف لغو شد — خوش برگشتید')).toBeVisible()
  await expect(button(page, 'ادامه')).toBeVisible()
  expect(held(lab, ELHAM)).toEqual([])
})

test('the notice of a deletion moves nothing that is drawn before it', async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true, skills: true } })
  await scheduleFamilyDeletion(lab, MARYAM)
  await signedIn(page, lab, MARYAM)
  const first = page.getByRole('main').getByRole('button').first()
  for (const path of ['/today', '/settings']) {
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ method: 'GET', path: '/identity/me', delay })
    await page.goto(path)
    await expect(first).toBeVisible()
    const place = await first.boundingBox()
    arrive()
    await expect(banner(page)).toBeVisible()
    expect(await first.boundingBox()).toEqual(place)
  }
})

test('a deletion and a cancellation whose answers are lost are never called failed', async ({
  page,
  lab,
  context,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings/delete')
  await expect(page.getByText('This is your only Quorel account')).toBeVisible()
  await button(page, 'Continue').click()
  await page.getByLabel('Verification code').fill(await sentCode(page))
  await button(page, 'Delete my account').click()

  /** The service does it, and the network goes before its answer is back. */
  const loseNextAnswer = () =>
    page.route(
      '**/personas/family/deletion',
      async (route) => {
        await route.fetch()
        await context.setOffline(true)
        await route.abort()
      },
      { times: 1 },
    )

  await loseNextAnswer()
  await button(page, 'Yes, delete').click()
  await expect(page.getByRole('alert')).toContainText('the deletion may have been scheduled')
  expect(held(lab, MARYAM)).toEqual(['account'])
  await context.setOffline(false)
  await expect(banner(page)).toBeVisible()

  await loseNextAnswer()
  await button(page, 'Cancel deletion').click()
  await expect(page.getByText("We couldn't confirm that the deletion was cancelled.")).toBeVisible()
  expect(held(lab, MARYAM)).toEqual([])
  await context.setOffline(false)
  await expect(button(page, 'Continue')).toBeVisible()
})

test('a sign-in does not call a deletion cancelled that goes on', async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true } })
  const post = await scheduleFamilyDeletion(lab, MARYAM)
  await post(`${lab.config.apiBaseUrl}/chat-v2/account/deletion/schedule`)

  await openPhoneStep(page)
  const chatCancelled = page.waitForResponse((answer) => answer.request().method() === 'DELETE')
  await codeField(page).fill(await askForCode(page, '912 111 0001'))
  await chatCancelled
  await expect(banner(page)).toBeVisible()

  // Toasts keep their order: one of the sign-in would stand before this one does.
  lab.driver.fault({ path: '/family/deletion', answer: { status: 502 } })
  await button(page, 'لغو حذف').click()
  await expect(page.getByText('انجام نشد. کمی بعد دوباره تلاش کنید.')).toBeVisible()
  expect(await page.getByText('حذف لغو شد').count()).toBe(0)
})
