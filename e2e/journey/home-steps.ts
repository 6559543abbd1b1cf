import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
export const gallery = (page: Page) => page.getByRole('region', { name: 'Photos' })

export async function openJourney(page: Page, lab: Lab, phone: string, address = '/journey') {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto(address)
}

/** Pulls the page down from its top, and waits until the refresh has ended. */
export async function pullToRefresh(
  page: Page,
  read: string | RegExp = '**/v1/persons/me',
): Promise<void> {
  const indicator = page.getByTestId('pull-indicator')
  const asked = page.waitForRequest(read)
  await indicator.evaluate((element) => {
    for (let box: Element | null = element; box; box = box.parentElement) box.scrollTop = 0
    const moves = { touchstart: [0], touchmove: [300], touchend: [] }
    for (const [type, heights] of Object.entries(moves)) {
      const touches = heights.map((clientY) => ({ clientX: 0, clientY }))
      element.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches }))
    }
  })
  await asked
  await expect(indicator).toHaveAttribute('data-phase', 'idle')
}

/** Keeps the next answer to this call back, until the returned function is called. */
export function holdAnswer(lab: Lab, method: string, path: string | RegExp): () => void {
  const { promise, resolve } = Promise.withResolvers<void>()
  lab.driver.fault({ method, path, delay: promise })
  return resolve
}
