import type { Page } from '@playwright/test'
import { expect } from '../shared/fixtures.ts'

/** A row of the settings or the menu, by the beginning of its text. */
export const row = (page: Page, label: string) =>
  page.getByRole('main').getByRole('button', { name: new RegExp(`^${label}`) })

export const sheet = (page: Page) => page.getByRole('dialog')

export const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true })

export async function closeSheet(page: Page): Promise<void> {
  await page.keyboard.press('Escape')
  await expect(sheet(page)).toBeHidden()
}
