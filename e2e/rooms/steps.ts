import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'

export const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })

export const says = (page: Page, text: string | RegExp) =>
  expect(page.getByText(text).first()).toBeVisible()

/** `place`: a room, or a page in it. */
export async function open(page: Page, lab: Lab, phone: string, place: string): Promise<void> {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto(`/rooms/${place}`)
}

/** Of two with one name the last: a sheet's button often repeats the one that opened it. */
export async function press(page: Page, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) await button(page, name).last().click()
}

/** Whoever is asked on the way to the bank stays, and never pays. Browser tests would go on by themselves. */
export const stayWhenAsked = (page: Page) => page.on('dialog', (question) => question.dismiss())
