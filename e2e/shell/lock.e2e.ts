import { createHash } from 'node:crypto'
import type { Page } from '@playwright/test'
import { MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'

const lockOf = (page: Page) => page.getByRole('dialog', { name: 'کورل قفل است' })

/** The page goes out of sight for a while. */
async function leaveFor(page: Page, milliseconds: number): Promise<void> {
  const show = (state: string) =>
    page.evaluate((visibility) => {
      Object.defineProperty(document, 'visibilityState', { value: visibility, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  await show('hidden')
  await page.clock.fastForward(milliseconds)
  await show('visible')
}

/** As the settings leave it on the device. */
async function setPin(page: Page, pin: string, biometricCredId?: string): Promise<void> {
  const salt = 'c2FsdA=='
  const pinHash = createHash('sha256').update(`${salt}:${pin}`).digest('base64')
  const lock = { pinHash, salt, biometricCredId, timeout: '1min' }
  await page.evaluate(
    (stored) => localStorage.setItem('quorel_app_lock', stored),
    JSON.stringify(lock),
  )
}

test('the lock lies above what was open, takes digits, and leaves it as it was', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580')
  const lock = lockOf(page)
  const menu = page.getByRole('dialog', { name: 'منوی حساب' })

  await page.goto('/account-setup')
  await expect(lock, 'from the start, and on every page').toBeVisible()
  await expectUsableByEverybody(page)
  await page.keyboard.type('2581')
  await expect(lock.getByRole('alert')).toHaveText('این رمز درست نیست — دوباره تلاش کنید.')
  await page.keyboard.type('2580')
  await expect(lock).toHaveCount(0)

  await page.goto('/')
  await expect(lock, 'every start is locked').toBeVisible()
  await page.keyboard.type('2580')
  await page.getByRole('button', { name: 'منوی حساب' }).click()
  await expect(menu).toBeVisible()
  await leaveFor(page, 59_000)
  await expect(lock).toHaveCount(0)
  await leaveFor(page, 60_000)
  await expect(lock).toBeVisible()
  await page.keyboard.press('Escape')
  for (const digit of '2580') await lock.getByRole('button', { name: digit }).click()
  await expect(lock).toHaveCount(0)
  await expect(menu).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(menu).toBeHidden()
  await expect(page.locator('[inert]'), 'the page is alive again').toHaveCount(0)
})

test('the lock asks for the finger once by itself, and then on request', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580', 'AAAA')
  await page.addInitScript(() => {
    let isRefused = true
    navigator.credentials.get = async () => {
      if (!isRefused) return { id: 'AAAA', type: 'public-key' }
      isRefused = false
      throw new DOMException('Put away', 'NotAllowedError')
    }
  })
  await page.goto('/')
  const lock = lockOf(page)
  await expect(lock).toBeVisible()
  await lock.getByRole('button', { name: 'باز کردن با چهره یا اثر انگشت' }).click()
  await expect(lock).toHaveCount(0)
})
