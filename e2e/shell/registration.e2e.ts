import type { Locator, Page } from '@playwright/test'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import {
  askForCode,
  beginRegistration,
  chooseBirthDate,
  codeField,
  expectAt,
  goOn,
  NEW_NUMBER,
  nameNewPerson,
  openPhoneStep,
  publishDocuments,
  termsSheet,
} from '../shared/sign-in-steps.ts'

test('a hasty thumb joins once', async ({ page }) => {
  await beginRegistration(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  const joined: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/auth/app/register')) joined.push(request.method())
  })
  await page.getByRole('button', { name: 'بعداً اضافه می‌کنم' }).evaluate((later: HTMLElement) => {
    later.click()
    later.click()
  })
  await expectAt(page, '/')
  expect(joined).toEqual(['POST'])
})

test('where nothing may be stored, a new family joins all the same', async ({ page }) => {
  await page.addInitScript(() => {
    for (const storage of ['localStorage', 'sessionStorage']) {
      Object.defineProperty(window, storage, {
        get() {
          throw new DOMException('The user refuses', 'SecurityError')
        },
      })
    }
  })
  await beginRegistration(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByRole('button', { name: 'بعداً اضافه می‌کنم' }).click()
  await expectAt(page, '/')
  await expect(page.getByRole('navigation').first()).toBeVisible()
})

test('whoever joins accepts the terms themselves, though somebody here did before', async ({
  page,
  lab,
}) => {
  lab.configure({ legal: { termsVersion: 'v1', privacyVersion: 'v1' } })
  await openPhoneStep(page)
  await page.reload()
  await nameNewPerson(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByRole('button', { name: 'بعداً اضافه می‌کنم' }).click()
  await expect(termsSheet(page).getByRole('heading')).toHaveText('پذیرش قوانین کورل')
  await expect(termsSheet(page)).not.toContainText('تازه')
  await termsSheet(page).getByRole('checkbox').check()
  await termsSheet(page).getByRole('button', { name: 'ادامه' }).click()
  await expectAt(page, '/')
  expect(lab.driver.person('+989121119001')).toMatchObject({ termsVersion: 'v1' })
})

test('a step back closes the list of countries, and keeps what was written', async ({ page }) => {
  await beginRegistration(page)
  await page.getByTestId('setup-country').click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expectAt(page, '/register')
  await expect(page.getByLabel('نام خانوادگی')).toHaveValue('آزادی')
})

test('a reload that meets new terms leads back to the form', async ({ page, lab }) => {
  await beginRegistration(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()
  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByLabel('نام فرزند').fill('نیکا')
  lab.configure({ legal: { termsVersion: 'v2', privacyVersion: 'v1' } })
  await page.reload()
  await page.getByRole('button', { name: 'می‌پذیرم' }).click()
  await expect(page.getByLabel('نام فرزند')).toHaveValue('نیکا')
  await page.getByRole('button', { name: 'بعداً اضافه می‌کنم' }).click()
  await expectAt(page, '/')
  await expect(termsSheet(page)).toBeHidden()
})

test('a new family adds its child; a reload, another language and new terms lose nothing', async ({
  page,
  lab,
}) => {
  await beginRegistration(page)
  await chooseBirthDate(page, '۳۰', 'مهر', '۱۳۷۰')
  await page.reload()
  await expect(page.getByLabel('نام', { exact: true })).toHaveValue('نسرین')
  await goOn(page).click()

  await page.getByRole('radio', { name: 'خانواده' }).check()
  await goOn(page).click()
  await page.getByLabel('نام فرزند').fill('نیکا')
  await expect(page.getByLabel('نام خانوادگی')).toHaveValue('آزادی')
  await page.getByRole('button', { name: 'دختر' }).click()
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۹۸')
  await page.reload()
  await page.evaluate(() =>
    dispatchEvent(new StorageEvent('storage', { key: 'quorel_lang', newValue: 'en' })),
  )
  const date = page.getByRole('group', { name: 'Date of birth' })
  await expect(date.getByLabel('Month')).toHaveValue('3')
  await expect(date.getByLabel('Year')).toHaveValue('2019')

  lab.configure({ legal: { termsVersion: 'v2', privacyVersion: 'v1' } })
  await goOn(page).click()
  await publishDocuments(page)
  await expect(termsSheet(page)).toContainText("Quorel's terms have been updated")
  await termsSheet(page).getByRole('link').first().click()
  await expect(page.getByText('بند دو')).toBeVisible()
  await page.goBack()
  await expect(date.getByLabel('Year'), 'a look at the terms').toHaveValue('2019')
  await goOn(page).click()
  await termsSheet(page).getByRole('checkbox').check()
  const created = page.waitForRequest('**/v1/persons')
  await termsSheet(page).getByRole('button', { name: 'Continue' }).click()
  expect((await created).postDataJSON()).toEqual({
    firstName: 'نیکا',
    lastName: 'آزادی',
    dateOfBirth: '2019-03-21',
    sex: 'girl',
  })
  await expectAt(page, '/')
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('quorel.firstRun.journeyResume')))
    .toBeTruthy()
  expect(await page.evaluate(() => Object.keys(sessionStorage))).toEqual([])
})

/** Reaches a control as people without a mouse do. */
async function tabTo(page: Page, control: Locator): Promise<void> {
  await expect(control).toBeVisible()
  for (let presses = 0; presses < 25; presses++) {
    await page.keyboard.press('Tab')
    if (await control.evaluate((element) => element === document.activeElement)) return
  }
  throw new Error(`The keyboard does not reach ${control}`)
}

for (const language of ['fa', 'en']) {
  test(`everybody can join, by keyboard alone, in ${language}`, async ({ page, lab }) => {
    // Every screen is looked at by axe.
    test.slow()
    await inLanguage(page, language)
    await page.goto('/login')
    const press = async (control: Locator) => {
      await tabTo(page, control)
      await page.keyboard.press('Enter')
    }
    const welcome = page.getByTestId('login-welcome')
    await expect(welcome).toBeVisible()
    await expectUsableByEverybody(page)
    await press(welcome.getByRole('button'))
    const consent = page.getByTestId('login-consent')
    await expect(consent).toBeVisible()
    await expectUsableByEverybody(page)
    await press(consent.getByRole('button'))

    await expect(page.locator('#login-phone')).toBeFocused()
    await expectUsableByEverybody(page)
    await page.keyboard.type(NEW_NUMBER)
    await page.keyboard.press('Enter')
    const code = await page.getByTestId('login-dev-code').innerText()
    await expectUsableByEverybody(page)
    await page.keyboard.type(code)

    await tabTo(page, page.locator('#setup-first'))
    await page.keyboard.type('Nasrin')
    await page.keyboard.press('Tab')
    await page.keyboard.type('Azadi')
    for (const steps of [1, 1, 40]) {
      await page.keyboard.press('Tab')
      for (let step = 0; step < steps; step++) await page.keyboard.press('ArrowDown')
    }
    await press(page.getByTestId('setup-country'))
    await expect(page.getByRole('dialog').getByRole('searchbox')).toBeFocused()
    await page.keyboard.type('turkey')
    await expectUsableByEverybody(page)
    await press(page.getByRole('dialog').getByRole('button', { name: /Turkey|ترکیه/ }))
    await expect(page.getByRole('dialog')).toBeHidden()
    await expectUsableByEverybody(page)
    await press(goOn(page))

    await tabTo(page, page.getByRole('radio').first())
    await page.keyboard.press('Space')
    await expectUsableByEverybody(page)
    await press(goOn(page))
    await expect(page.locator('fieldset')).toBeVisible()
    await expectUsableByEverybody(page)
    await press(page.getByRole('contentinfo').getByRole('button').last())
    await expectAt(page, '/')
    expect(lab.driver.person('+989121119001')).toMatchObject({ firstName: 'Nasrin', country: 'TR' })
  })
}

test('a therapist is old enough, corrects their number, and signs in after a lost answer', async ({
  page,
  lab,
}) => {
  await beginRegistration(page)
  await chooseBirthDate(page, '۱', 'فروردین', '۱۴۰۰')
  await goOn(page).click()
  await expect(page.getByRole('alert')).toContainText('باید دست‌کم ۱۸ سال داشته باشید')
  await page.getByRole('button', { name: 'بازگشت' }).click()
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  await goOn(page).click()

  await page.getByRole('radio', { name: 'درمانگر' }).check()
  await goOn(page).click()
  await page.getByRole('radio', { name: 'کاردرمانگر' }).check()
  const number = page.getByLabel('شمارهٔ نظام پزشکی')
  await number.fill('ک-د-۲')
  await expect(goOn(page)).toBeDisabled()
  await number.fill('ک-د-۲۰۴۱۸')
  await expect(number).toHaveValue('20418')
  await expectUsableByEverybody(page)

  const body = { statusCode: 422, code: 'PRACTITIONER_LICENSE_INVALID', message: 'No such number' }
  lab.driver.fault({ path: '/auth/app/register', answer: { status: 422, body } })
  await goOn(page).click()
  await expect(page.getByRole('alert')).toContainText('این شماره درست به نظر نمی‌رسد.')
  await number.fill('20419')
  lab.driver.fault({ path: '/auth/app/register', lose: 'connection' })
  await goOn(page).click()
  await expect(page.getByRole('alert')).toContainText('شاید حسابتان')
  await page.getByRole('button', { name: 'ورود دوباره' }).click()
  await codeField(page).fill(await askForCode(page, NEW_NUMBER))
  await expectAt(page, '/practitioner')
  expect(lab.driver.person('+989121119001')).toMatchObject({ profession: 'occupational_therapist' })
})

test('an account without a name gets one, and joins as a therapist only once', async ({
  page,
  lab,
}) => {
  await openPhoneStep(page)
  await codeField(page).fill(await askForCode(page, '912 111 0008'))
  await page.getByLabel('نام', { exact: true }).fill('نسرین')
  await page.getByLabel('نام خانوادگی').fill('آزادی')
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  const pickPhoto = () => page.locator('[type=file]').setInputFiles('services/chat/seed/rings.jpg')
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', answer: { status: 500 } })
  await pickPhoto()
  await expect(page.getByText(/record-500/)).toBeVisible()
  await pickPhoto()
  await page.getByRole('button', { name: 'حذف', exact: true }).click()
  await expect(page.getByRole('button', { name: 'افزودن عکس' })).toBeEnabled()
  await expect(page.getByText(/record-500/)).toBeHidden()
  await expect(page.getByLabel('نام', { exact: true })).toHaveValue('نسرین')
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', lose: 'request' })
  await goOn(page).click()
  await expect(page.getByRole('alert')).toContainText('هنوز معلوم نیست')
  await goOn(page).click()

  await page.getByRole('radio', { name: 'درمانگر' }).check()
  await goOn(page).click()
  await page.getByRole('radio', { name: 'روان‌شناس' }).check()
  await page.getByLabel('شمارهٔ عضویت نظام روان‌شناسی').fill('۵۵۵')
  const joined: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/identity/me/personas')) joined.push(request.method())
  })
  lab.driver.fault({ path: '/context/switch', answer: { status: 502, body: 'Bad gateway' } })
  await goOn(page).click()
  await expect(page.getByRole('alert')).toBeVisible()
  await page.getByLabel('شمارهٔ عضویت نظام روان‌شناسی').fill('۵۵۶')
  const corrected = page.waitForRequest(/practitioner-license$/)
  await goOn(page).click()
  await expectAt(page, '/practitioner')
  expect(joined).toEqual(['POST'])
  expect((await corrected).postDataJSON()).toMatchObject({ licenseNumber: '556' })
  expect(lab.driver.person('+989121110008')).toMatchObject({ displayName: 'نسرین آزادی' })
})

test('Enter keeps the keyboard where it is while an account is saved, and saves it once', async ({
  page,
  lab,
}) => {
  await openPhoneStep(page)
  await codeField(page).fill(await askForCode(page, '912 111 0008'))
  await page.getByLabel('نام', { exact: true }).fill('نسرین')
  const lastName = page.getByLabel('نام خانوادگی')
  await lastName.fill('آزادی')
  await chooseBirthDate(page, '۱', 'فروردین', '۱۳۶۰')
  const sent: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/identity/me') && request.method() === 'PATCH') sent.push('once')
  })
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', answer: { status: 500 }, delay })
  await lastName.press('Enter')
  await expect(goOn(page)).toBeDisabled()
  await expect(lastName).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.type('x')
  arrive()
  await expect(page.getByRole('alert')).toContainText('هنوز معلوم نیست')
  await expect(lastName).toBeFocused()
  await expect(lastName).toHaveValue('آزادی')
  expect(sent).toEqual(['once'])
})
