import type { Page } from '@playwright/test'
import { expect } from './fixtures.ts'

export const NEW_NUMBER = '912 111 9001'

export const expectAt = (page: Page, path: string) =>
  expect(page).toHaveURL((url) => url.pathname === path)
export const codeField = (page: Page) => page.getByLabel('کد ۶ رقمی')
export const goOn = (page: Page) => page.getByRole('contentinfo').getByRole('button').first()
export const termsSheet = (page: Page) => page.getByTestId('terms-sheet')

/** The published documents are pages of another site. */
export async function publishDocuments(page: Page): Promise<void> {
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
export async function openPhoneStep(page: Page): Promise<void> {
  await page.goto('/login')
  await page.getByRole('button', { name: 'شروع' }).click()
  await page.getByRole('button', { name: 'می‌پذیرم' }).click()
  await expect(page.getByLabel('شمارهٔ موبایل')).toBeFocused()
}

export async function askForCode(page: Page, phone: string): Promise<string> {
  await page.getByLabel('شمارهٔ موبایل').fill(phone)
  await page.getByRole('button', { name: 'ارسال کد' }).click()
  await expect(codeField(page)).toBeFocused()
  return page.getByTestId('login-dev-code').innerText()
}

export async function beginRegistration(page: Page): Promise<void> {
  await openPhoneStep(page)
  await nameNewPerson(page)
}

/** From the phone step of a number without an account on. */
export async function nameNewPerson(page: Page): Promise<void> {
  await codeField(page).fill(await askForCode(page, NEW_NUMBER))
  await page.getByLabel('نام', { exact: true }).fill('نسرین')
  await page.getByLabel('نام خانوادگی').fill('آزادی')
}

export async function chooseBirthDate(page: Page, day: string, month: string, year: string) {
  const date = page.getByRole('group', { name: 'تاریخ تولد' })
  await date.getByLabel('روز').selectOption(day)
  await date.getByLabel('ماه').selectOption(month)
  await date.getByLabel('سال').selectOption(year)
}
