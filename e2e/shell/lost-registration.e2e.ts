import type { Page } from '@playwright/test'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import {
  askForCode,
  beginRegistration,
  chooseBirthDate,
  codeField,
  expectAt,
  goOn,
  NEW_NUMBER,
} from '../shared/sign-in-steps.ts'

const PHONE = '+989121119001'

/** Up to the button that opens the account, with a child that is ready to be sent. */
async function describeChild(page: Page): Promise<void> {
  await beginRegistration(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByLabel('نام فرزند').fill('نیکا')
  await page.getByRole('button', { name: 'دختر' }).click()
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۹۸')
}

const signInAgain = (page: Page) => page.getByRole('button', { name: 'ورود دوباره' })

for (const lose of ['answer', 'connection'] as const) {
  test(`an account whose ${lose} was lost is signed in to, with the child that was typed`, async ({
    page,
    lab,
  }) => {
    await describeChild(page)
    lab.driver.fault({ path: '/auth/app/register', lose })
    await goOn(page).click()
    if (lose === 'answer') {
      await expect(page.getByRole('alert')).toContainText('هنوز معلوم نیست')
      await goOn(page).click()
    }
    await expect(page.getByRole('alert')).toContainText('شاید حسابتان')
    await signInAgain(page).click()
    await codeField(page).fill(await askForCode(page, NEW_NUMBER))

    await expect(page.getByLabel('نام فرزند')).toHaveValue('نیکا')
    await expect(page.getByRole('button', { name: 'دختر' })).toHaveAttribute('aria-pressed', 'true')
    await expectUsableByEverybody(page)
    lab.driver.fault({ method: 'POST', path: '/v1/persons', lose })
    await goOn(page).click()
    await expect(page.getByLabel('نام فرزند')).toBeHidden()
    await expectAt(page, '/')
    const { id, person } = lab.driver.child(PHONE)
    expect(person()).toMatchObject({ firstName: 'نیکا', dateOfBirth: '2019-03-21' })
    const resumed = () => page.evaluate(() => localStorage.getItem('quorel.firstRun.journeyResume'))
    expect(await resumed()).toBe(id)
  })
}

test('a new home opens once its child is saved, or left for later', async ({ page, lab }) => {
  await describeChild(page)
  const { delay, arrive } = heldAnswer()
  const answer = { status: 422, body: { statusCode: 422, message: 'BORN_IN_FUTURE' } }
  lab.driver.fault({ method: 'POST', path: '/v1/persons', answer, delay })
  await goOn(page).click()
  await expectAt(page, '/')
  const name = page.getByLabel('نام فرزند')
  await expect(name).toBeDisabled()
  arrive()
  await expect(page.getByRole('alert')).toContainText('نوشته‌تان هنوز اینجاست.')

  await name.fill('آوا')
  await expect(page.getByRole('alert')).toBeHidden()
  const again = heldAnswer()
  lab.driver.fault({ method: 'POST', path: '/v1/persons', answer, delay: again.delay })
  await goOn(page).click()
  await expect(name).toBeDisabled()
  await page.getByRole('button', { name: 'بعداً اضافه می‌کنم' }).click()
  await expect(name).toBeHidden()
  again.arrive()
  await expect(page.getByText('دوباره از بخش «فرزندم»')).toBeVisible()
  expect(() => lab.driver.child(PHONE)).toThrow('no child')
})

test('a family can go on while nobody tells whether its child was saved', async ({ page, lab }) => {
  await describeChild(page)
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/v1/persons', delay })
  lab.driver.fault({ path: '/v1/persons/me', delay, times: 99 })
  await goOn(page).click()
  await expectAt(page, '/')
  const name = page.getByLabel('نام فرزند')
  await expect(name).toBeDisabled()
  await page.clock.fastForward(20_000)
  await expect(name).toBeEnabled()
  await name.fill('آوا')
  arrive()
  await expect(page.getByRole('alert')).toContainText('هنوز فرستاده نشده است')
  await goOn(page).click()
  await expectAt(page, '/journey')
  await expect(page.getByRole('heading', { name: 'نیکا', level: 1 })).toBeVisible()
  await expect(page.getByLabel('نام', { exact: true }), 'as it was corrected').toHaveValue('آوا')
})

test('the next person on this device sees nothing of a child that was typed', async ({
  page,
  lab,
}) => {
  await describeChild(page)
  lab.driver.fault({ path: '/auth/app/register', lose: 'connection' })
  await goOn(page).click()
  await signInAgain(page).click()
  await codeField(page).fill(await askForCode(page, '912 111 0004'))
  await expect(page.getByRole('navigation').first()).toBeVisible()
  await expect(page.getByLabel('نام فرزند')).toBeHidden()
})

test('a child that was typed outlasts a sign-up that ran out, and an account that another tab opens', async ({
  page,
  lab,
}) => {
  await describeChild(page)
  await page.clock.fastForward('16:00')
  await goOn(page).click()
  await signInAgain(page).click()
  await codeField(page).fill(await askForCode(page, NEW_NUMBER))
  await expect(page.getByLabel('نام', { exact: true })).toHaveValue('نسرین')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  const name = page.getByLabel('نام فرزند')
  await expect(name).toHaveValue('نیکا')
  await name.fill('آوا')

  const pending = await page.evaluate(() => sessionStorage.getItem('quorel_pending_registration'))
  const { phone, registrationToken, profile } = JSON.parse(pending ?? '')
  const known = { ...profile, preferredLanguage: 'fa' }
  const opened = await lab.fetch(`${lab.config.authBaseUrl}/auth/app/register`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ phone, registrationToken, profile: known, persona: 'family' }),
  })
  expect(opened.status).toBeLessThan(300)
  await signedIn(await page.context().newPage(), lab, PHONE)
  await expectAt(page, '/')
  await expect(name).toHaveValue('آوا')
  await goOn(page).click()
  await expect(name).toBeHidden()
  expect(lab.driver.child(PHONE).person()).toMatchObject({ firstName: 'آوا' })
})
