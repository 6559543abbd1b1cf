import { AxeBuilder } from '@axe-core/playwright'
import type { Locator, Page } from '@playwright/test'
import { expect, signedIn, test } from './fixtures.ts'

const MARYAM = '+989121110001'
const NEW_NUMBER = '912 111 9001'

const expectAt = (page: Page, path: string) =>
  expect(page).toHaveURL((url) => url.pathname === path)
const codeField = (page: Page) => page.getByLabel('کد ۶ رقمی')
const goOn = (page: Page) => page.getByRole('contentinfo').getByRole('button').first()
const termsSheet = (page: Page) => page.getByTestId('terms-sheet')

async function expectUsableByEverybody(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page }).analyze()
  expect(violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)])).toEqual([])
}

/** The published documents are pages of another site. */
async function publishDocuments(page: Page): Promise<void> {
  await page.route('https://legal.quorel.example/**', (route) =>
    route.fulfill({
      contentType: 'text/html; charset=utf-8',
      headers: { 'Access-Control-Allow-Origin': '*' },
      body: `<title>x</title><nav><p>منو</p></nav><main><h1>قوانین کورل</h1><div><p>بند
        یک</p><ul><li><p>بند دو</p></li><li> </li></ul></div><script>document.title = ''</script>`,
    }),
  )
}

/** Everything up to the phone number, for somebody who has read it all before. */
async function openPhoneStep(page: Page): Promise<void> {
  await page.goto('/login')
  await page.getByRole('button', { name: 'شروع' }).click()
  await page.getByRole('button', { name: 'می‌پذیرم' }).click()
  await expect(page.getByLabel('شمارهٔ موبایل')).toBeFocused()
}

async function askForCode(page: Page, phone: string): Promise<string> {
  await page.getByLabel('شمارهٔ موبایل').fill(phone)
  await page.getByRole('button', { name: 'ارسال کد' }).click()
  await expect(codeField(page)).toBeFocused()
  return page.getByTestId('login-dev-code').innerText()
}

async function beginRegistration(page: Page): Promise<void> {
  await openPhoneStep(page)
  await codeField(page).fill(await askForCode(page, NEW_NUMBER))
  await page.getByLabel('نام', { exact: true }).fill('نسرین')
  await page.getByLabel('نام خانوادگی').fill('آزادی')
}

async function chooseBirthDate(page: Page, day: string, month: string, year: string) {
  const date = page.getByRole('group', { name: 'تاریخ تولد' })
  await date.getByLabel('روز').selectOption(day)
  await date.getByLabel('ماه').selectOption(month)
  await date.getByLabel('سال').selectOption(year)
}

test('a first visit leads from the welcome over the terms and a pasted code to the home', async ({
  page,
  lab,
}) => {
  lab.configure({ legal: { termsVersion: 'v2', privacyVersion: 'v1' } })
  const headers = { authorization: `Bearer ${lab.driver.signIn(MARYAM).access_token}` }
  const deletion = `${lab.config.apiBaseUrl}/chat-v2/account/deletion`
  await lab.fetch(`${deletion}/schedule`, { method: 'POST', headers })
  await publishDocuments(page)
  await page.goto('/')
  await page.getByRole('button', { name: 'شروع' }).click()
  const consent = page.getByTestId('login-consent')
  await expect(consent).toBeVisible()
  await page.reload()
  await consent.getByRole('link', { name: 'قوانین' }).click()
  await expect(page.getByRole('heading', { name: 'قوانین کورل' })).toBeVisible()
  await expect(page.getByRole('paragraph')).toHaveText(['بند یک', 'بند دو'])
  await page.getByRole('button', { name: 'بازگشت به ورود' }).click()
  await consent.getByRole('button', { name: 'می‌پذیرم' }).click()

  await expect(page.getByLabel('شمارهٔ موبایل')).toBeFocused()
  await page.keyboard.type('۰۹۱۲۱۱۱۰۰۰۱')
  await page.keyboard.press('Enter')
  const code = await page.getByTestId('login-dev-code').innerText()
  const persian = code.replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'.charAt(Number(digit)))
  await codeField(page).fill(`${persian.slice(0, 3)}-${persian.slice(3)}`)
  await expectAt(page, '/')
  expect(lab.driver.person(MARYAM)).toMatchObject({ termsVersion: 'v2', privacyVersion: 'v1' })
  await expect(page.getByText('حذف لغو شد — خوش برگشتید')).toBeVisible()
})

test('whatever goes wrong with a code is said, and the next try is one step away', async ({
  page,
  lab,
}) => {
  await openPhoneStep(page)
  lab.driver.fault({ path: '/otp/request', lose: 'request' })
  await page.keyboard.type('912 111 0001')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText('ارتباط با کورل برقرار نشد.')
  await expect(page.getByLabel('شمارهٔ موبایل')).toHaveValue('912 111 0001')

  const code = await askForCode(page, '912 111 0001')
  const wrong = code === '111111' ? '222222' : '111111'
  await codeField(page).fill(wrong)
  await expect(page.getByRole('alert')).toContainText('این کد درست نیست.')
  await expect(codeField(page)).toBeFocused()
  await expect(codeField(page)).toHaveValue('')

  lab.driver.fault({ path: '/otp/verify', answer: { status: 502, body: 'Bad gateway' } })
  await codeField(page).fill(code)
  await expect(page.getByRole('alert')).toContainText('ارتباط با کورل برقرار نشد.')

  // The countdown goes on for the number that was left.
  await page.getByRole('button', { name: 'تغییر شماره' }).click()
  await page.getByRole('button', { name: 'ارسال کد' }).click()
  await expect(page.getByRole('alert')).toContainText('کد همین حالا برای این شماره فرستاده شد.')
  await expect(page.getByRole('button', { name: 'ارسال دوباره' })).toBeHidden()
  await page.clock.fastForward('01:00')
  await expect(page.getByRole('alert')).toBeHidden()
  lab.driver.fault({ path: '/otp/request', answer: { status: 200, body: {} } })
  await page.getByRole('button', { name: 'ارسال دوباره' }).click()
  await expect(page.getByText('کد تازه‌ای برایتان فرستادیم.')).toBeVisible()

  for (let tries = 0; tries < 4; tries++) {
    await codeField(page).fill(wrong)
    await expect(page.getByRole('alert')).toBeVisible()
  }
  await expect(page.getByRole('alert')).toContainText('تلاش‌ها زیاد شد.')
  await expect(codeField(page)).toBeDisabled()
})

test('what was typed is corrected in its middle, and outlives the page', async ({ page }) => {
  await openPhoneStep(page)
  const phone = page.getByLabel('شمارهٔ موبایل')
  await page.keyboard.type('912 191 0001')
  for (let steps = 0; steps < '1 0001'.length; steps++) await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('1')
  await expect(phone).toHaveValue('912 111 0001')
  await page.getByRole('link', { name: 'قوانین' }).click()
  await page.getByRole('button', { name: 'بازگشت به ورود' }).click()
  await expect(phone).toHaveValue('912 111 0001')
  await page.keyboard.press('Enter')

  await expect(codeField(page)).toBeFocused()
  // A tap on the first box raises the keyboard, and must not mix up the digits.
  await page.keyboard.type('123')
  await codeField(page).click({ position: { x: 10, y: 20 } })
  await page.keyboard.type('4')
  await expect(codeField(page)).toHaveValue('1234')
  // The phone needed the memory for the text message.
  await page.reload()
  await expect(phone).toHaveValue('912 111 0001')
})

test('the keyboard does not cover the button', async ({ page }) => {
  await page.addInitScript(() => {
    const visible = Object.assign(new EventTarget(), { height: innerHeight, offsetTop: 0 })
    Object.defineProperty(window, 'visualViewport', { value: visible })
  })
  await openPhoneStep(page)
  const visiblePx = await page.evaluate(() => {
    const visible = window.visualViewport as unknown as EventTarget & { height: number }
    visible.height -= 300
    visible.dispatchEvent(new Event('resize'))
    return visible.height
  })
  const send = page.getByRole('button', { name: 'ارسال کد' })
  const bottom = () => send.evaluate((button) => button.getBoundingClientRect().bottom)
  await expect.poll(bottom).toBeLessThan(visiblePx)
})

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
    await page.addInitScript((chosen) => localStorage.setItem('quorel_lang', chosen), language)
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

test('a therapist is old enough, has a number, and corrects the one that was refused', async ({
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
  await goOn(page).click()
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
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', lose: 'request' })
  await goOn(page).click()
  await expect(page.getByRole('alert')).toContainText('مشکلی از سمت ما پیش آمد.')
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
  await goOn(page).click()
  await expectAt(page, '/practitioner')
  expect(joined).toEqual(['POST'])
  expect(lab.driver.person('+989121110008')).toMatchObject({ displayName: 'نسرین آزادی' })
})

test('new terms cover every page but their own until they are accepted', async ({ page, lab }) => {
  await publishDocuments(page)
  await signedIn(page, lab, MARYAM)
  lab.configure({ legal: { termsVersion: 'v2', privacyVersion: 'v1' } })
  await page.goto('/journey')
  const accept = termsSheet(page).getByRole('button', { name: 'ادامه' })
  await expect(accept).toBeDisabled()
  await page.keyboard.press('Escape')
  await expectUsableByEverybody(page)
  await termsSheet(page).getByRole('link', { name: 'حریم خصوصی' }).click()
  await expect(page.getByRole('heading', { name: 'قوانین کورل' })).toBeVisible()
  await expect(termsSheet(page)).toBeHidden()
  await page.getByRole('button', { name: 'بازگشت به تنظیمات' }).click()

  lab.driver.fault({ path: '/legal-acceptance', lose: 'request' })
  await termsSheet(page).getByRole('checkbox').check()
  await accept.click()
  await expect(page.getByRole('alert')).toContainText('پذیرش ثبت نشد.')
  await accept.click()
  await expect(termsSheet(page)).toBeHidden()

  // The service takes the acceptance of the next versions, and goes on asking.
  lab.configure({ legal: { termsVersion: 'v3', privacyVersion: 'v1' } })
  lab.driver.fault({ path: '/legal-acceptance', answer: { status: 200, body: {} } })
  await page.reload()
  await termsSheet(page).getByRole('checkbox').check()
  await accept.click()
  await expect(page.getByRole('alert')).toContainText('پذیرش این نسخه ثبت نشد.')
  await expect(accept).toBeDisabled()
  await termsSheet(page).getByRole('button', { name: 'خروج از حساب' }).click()
  await expectAt(page, '/login')
})
