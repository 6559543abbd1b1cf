import { createHash } from 'node:crypto'
import type { Page } from '@playwright/test'

/** In Persian. */
export const lockOf = (page: Page) => page.getByRole('dialog', { name: 'کورل قفل است' })

export function setVisibility(page: Page, state: 'hidden' | 'visible'): Promise<void> {
  return page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true })
    Object.defineProperty(document, 'hidden', { value: value === 'hidden', configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, state)
}

/** The page goes out of sight for a while. */
export async function leaveFor(page: Page, milliseconds: number): Promise<void> {
  await setVisibility(page, 'hidden')
  await page.clock.fastForward(milliseconds)
  await setVisibility(page, 'visible')
}

/** As the settings leave it on the device. */
export async function setPin(
  page: Page,
  pin: string,
  { biometricCredId, timeout = '1min' }: { biometricCredId?: string; timeout?: string } = {},
): Promise<void> {
  const salt = 'c2FsdA=='
  const pinHash = createHash('sha256').update(`${salt}:${pin}`).digest('base64')
  const lock = { pinHash, salt, biometricCredId, timeout }
  await page.evaluate(
    (stored) => localStorage.setItem('quorel_app_lock', stored),
    JSON.stringify(lock),
  )
}
