import type { Page } from '@playwright/test'
import { HAMID, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { leaveFor, lockOf } from '../shared/lock-steps.ts'
import { askForCode, codeField, expectAt, openPhoneStep } from '../shared/sign-in-steps.ts'

const sheet = (page: Page) => page.getByRole('dialog', { name: 'قفل اپ' })
const lockSwitch = (page: Page) => sheet(page).getByRole('switch', { name: 'قفل اپ' })
const openSheet = (page: Page) => page.getByRole('button', { name: /^قفل اپ/ }).click()
const storedLock = (page: Page) => page.evaluate(() => localStorage.getItem('quorel_app_lock'))

const CURRENT = 'رمز فعلی‌تان را وارد کنید'
const NEW = 'یک رمز ۴ رقمی انتخاب کنید'
const AGAIN = 'یک‌بار دیگر واردش کنید'
const WRONG = 'این رمز درست نیست — دوباره تلاش کنید.'
const PASSKEY = 'باز کردن با چهره یا اثر انگشت'

async function answer(page: Page, prompt: string, pin: string): Promise<void> {
  await expect(sheet(page).getByRole('heading', { name: prompt })).toBeFocused()
  await page.keyboard.type(pin)
}

async function choosePin(page: Page, pin: string): Promise<void> {
  await answer(page, NEW, pin)
  await answer(page, AGAIN, pin)
  await expect(lockSwitch(page)).toBeChecked()
}

async function enterPin(page: Page, pin: string): Promise<void> {
  await expect(lockOf(page).getByRole('heading')).toBeFocused()
  await page.keyboard.type(pin)
}

test('a PIN is set, guards the app, and whoever forgets it signs in anew', async ({
  page,
  lab,
}) => {
  const lock = lockOf(page)
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await openSheet(page)
  await lockSwitch(page).click()
  await answer(page, NEW, '2580')
  await answer(page, AGAIN, '2581')
  await expect(sheet(page).getByRole('alert')).toHaveText('دو رمز یکی نبود — از نو شروع کنید.')
  await expectUsableByEverybody(page)
  expect(await storedLock(page)).toBeNull()
  await choosePin(page, '2580')
  await expect(sheet(page).getByRole('switch'), 'this device reads no finger').toHaveCount(1)
  await sheet(page).getByRole('radio', { name: 'پس از ۵ دقیقه' }).check()
  await expectUsableByEverybody(page)

  await page.reload()
  await enterPin(page, '1111')
  await expect(lock.getByRole('alert')).toHaveText(WRONG)
  await enterPin(page, '2580')
  await expect(lock).toHaveCount(0)
  await leaveFor(page, 120_000)
  await expect(lock).toHaveCount(0)
  await leaveFor(page, 300_000)
  await expect(lock).toBeVisible()

  // A notice is neither seen, nor read aloud, nor to be pressed.
  const notice = page.locator('[data-sonner-toast]').first()
  await expect(async () => {
    lab.driver.as(HAMID).send(lab.driver.direct(MARYAM, HAMID), 'جواب آزمایش آمد')
    await expect(notice).toContainText('جواب آزمایش آمد', { timeout: 500 })
  }).toPass()
  await expect(page.locator('[inert][aria-hidden] [data-sonner-toast]').first()).toBeAttached()
  const layers = ['.qu-toaster', '.z-lock'].map((selector) =>
    page.locator(selector).evaluate((layer) => Number(getComputedStyle(layer).zIndex)),
  )
  const [toaster = 0, cover = 0] = await Promise.all(layers)
  expect(cover).toBeGreaterThan(toaster)

  const signOut = lock.getByRole('button', { name: 'خروج از حساب' })
  await signOut.click()
  await lock.getByRole('button', { name: 'ماندن در حساب' }).click()
  await signOut.click()
  await expect(lock.getByRole('heading', { name: 'از کورل خارج می‌شوید؟' })).toBeFocused()
  await expectUsableByEverybody(page)
  await signOut.click()
  await expectAt(page, '/login')
  await expect(page.getByText('از حسابتان خارج شدید')).toBeVisible()
  await expect(page.getByText('جواب آزمایش آمد')).toHaveCount(0)

  await openPhoneStep(page)
  await codeField(page).fill(await askForCode(page, '912 111 0001'))
  await expectAt(page, '/')
  await expect(lock).toHaveCount(0)
  expect(await storedLock(page)).toBeNull()
})

test('a finger opens the lock, also after a new PIN, and only the PIN turns it off', async ({
  page,
  lab,
  address,
  browserName,
}) => {
  test.skip(browserName !== 'chromium', 'Only Chromium can pretend to read a finger.')
  const browser = await page.context().newCDPSession(page)
  await browser.send('WebAuthn.enable')
  const { authenticatorId } = await browser.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
    },
  })
  // Passkeys belong to a host's name, never to its number.
  const named = address.replace('127.0.0.1', 'localhost')
  await signedIn(page, lab, MARYAM, 'family', named)
  await page.goto(`${named}/settings`)
  await openSheet(page)
  await lockSwitch(page).click()
  await choosePin(page, '2580')
  const passkey = sheet(page).getByRole('switch', { name: PASSKEY })
  await passkey.click()
  await expect(passkey).toBeChecked()

  await sheet(page).getByRole('button', { name: 'تغییر رمز' }).click()
  await answer(page, CURRENT, '2580')
  await choosePin(page, '1379')
  await expect(passkey).toBeChecked()

  await page.reload()
  await openSheet(page)
  const { credentials } = await browser.send('WebAuthn.getCredentials', { authenticatorId })
  expect(credentials, 'made, and used once').toMatchObject([{ signCount: 2 }])

  await browser.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false })
  await leaveFor(page, 60_000)
  await enterPin(page, '2580')
  await expect(lockOf(page).getByRole('alert')).toHaveText(WRONG)
  await enterPin(page, '1379')

  await lockSwitch(page).click()
  await answer(page, CURRENT, '2580')
  await expect(sheet(page).getByRole('alert')).toHaveText(WRONG)
  await answer(page, CURRENT, '1379')
  await expect(lockSwitch(page)).not.toBeChecked()
  expect(await storedLock(page)).toBeNull()
})
