import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor } from '../shared/lock-steps.ts'
import {
  askForCode,
  codeField,
  expectAt,
  openPhoneStep,
  publishDocuments,
  termsSheet,
} from '../shared/sign-in-steps.ts'
import { stopClock } from '../shared/stopped-clock.ts'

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
  await expectUsableByEverybody(page)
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

test('a first visit waits for the logo once', async ({ page }) => {
  const logo = page.locator('.z-splash')
  await page.removeLocatorHandler(logo)
  await page.goto('/')
  await expect(logo).toBeVisible()
  await stopClock(page)
  await page.clock.runFor(2000)
  await expect(page.getByTestId('login-welcome')).toBeVisible()
})

test('the first page takes the place of the splash, and moves nothing', async ({ page }) => {
  await page.addInitScript(() => {
    const page = Object.assign(window, { moved: 0 })
    new PerformanceObserver((list) => {
      for (const { value } of list.getEntries().map((shift) => shift.toJSON())) page.moved += value
    }).observe({ type: 'layout-shift', buffered: true })
  })
  await page.goto('/')
  await expect(page.getByTestId('login-welcome')).toBeVisible()
  // Of the page's height: a browser may paint the splash before all of it has come.
  expect(await page.evaluate('moved')).toBeLessThan(0.05)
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
  await expect(phone).toBeFocused()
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

test('a session that the service has ended says so on the way back in', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  await expect(page.getByRole('navigation').first()).toBeVisible()
  lab.driver.fault({ path: '/auth/token/refresh', lose: 'answer' })
  const passMinute = async () => {
    await page.clock.fastForward('01:00')
    return new URL(page.url()).pathname
  }
  await expect.poll(passMinute).toBe('/login')
  await expect(page.getByText('لطفاً دوباره وارد شوید.')).toBeVisible()
  await expectUsableByEverybody(page)
})

test('what was not sent waits through a session that the service has ended, for its writer alone', async ({
  page,
  lab,
}) => {
  const chat = `/chat/${lab.driver.direct(MARYAM, SARA)}`
  const write = page.getByRole('textbox', { name: 'پیام' })
  const lost = page.getByText('داروی عصرش را ندهید')
  const endSession = async (phone: string) => {
    for (const token of lab.driver.liveRefreshTokens(phone)) lab.driver.revokeRefreshToken(token)
    lab.driver.expireAccessTokens()
    lab.driver.cutSockets(phone)
    await expectAt(page, '/login')
  }
  const comeBack = async (phone: string) => {
    await codeField(page).fill(await askForCode(page, phone))
    await expect(page.getByRole('navigation').first()).toBeVisible()
    await jumpTo(page, chat)
  }
  await signedIn(page, lab, MARYAM)
  await page.goto(chat)
  lab.driver.fault({ event: 'chat:append', lose: 'request' })
  await write.fill('داروی عصرش را ندهید')
  await page.getByRole('button', { name: 'ارسال پیام' }).click()
  await write.fill('ساعت پنج')
  await endSession(MARYAM)
  await page.getByRole('button', { name: 'شروع' }).click()
  await page.getByRole('button', { name: 'می‌پذیرم' }).click()
  await comeBack(MARYAM)
  await expect(write).toHaveValue('ساعت پنج')
  await expect(lost).toBeVisible()
  await expect(page.getByRole('log').getByText('فرستاده نشد')).toBeVisible()

  await endSession(MARYAM)
  await comeBack(SARA)
  await expect(write).toHaveValue('')
  await expect(lost).toBeHidden()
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

  lab.configure({ legal: { termsVersion: 'v3', privacyVersion: 'v1' } })
  lab.driver.fault({ path: '/legal-acceptance', lose: 'answer' })
  await page.reload()
  await termsSheet(page).getByRole('checkbox').check()
  await accept.click()
  await expect(termsSheet(page), 'for what has arrived').toBeHidden()

  const newer = { termsVersion: 'v4', privacyVersion: 'v1' }
  lab.configure({ legal: newer })
  await page.reload()
  await expect(accept).toBeVisible()
  const { access_token } = lab.driver.signIn(MARYAM)
  await lab.fetch(`${lab.config.authBaseUrl}/identity/me/legal-acceptance`, {
    method: 'POST',
    headers: { authorization: `Bearer ${access_token}`, 'content-type': 'application/json' },
    body: JSON.stringify(newer),
  })
  await leaveFor(page, 1000)
  await expect(termsSheet(page), 'for what was accepted elsewhere').toBeHidden()

  // The service takes the acceptance of the next versions, and goes on asking.
  lab.configure({ legal: { termsVersion: 'v5', privacyVersion: 'v1' } })
  lab.driver.fault({ path: '/legal-acceptance', answer: { status: 200, body: {} } })
  await page.reload()
  await termsSheet(page).getByRole('checkbox').check()
  await accept.click()
  await expect(page.getByRole('alert')).toContainText('پذیرش این نسخه ثبت نشد.')
  await expect(accept).toBeDisabled()
  await termsSheet(page).getByRole('button', { name: 'خروج از حساب' }).click()
  await expectAt(page, '/login')
})
