import type { Page } from '@playwright/test'

export const row = (page: Page, name: string | RegExp) =>
  page.getByRole('main').getByRole('button', { name })
export const sheet = (page: Page) =>
  page.locator('[data-slot="sheet-content"][data-state="open"]').last()
export const inSheet = (page: Page, name: string) =>
  sheet(page).getByRole('button', { name, exact: true })

/** By keyboard: a tap where the last one fell a moment ago would count as its second half. */
export async function press(
  page: Page,
  name: string | RegExp,
  ...inSheets: string[]
): Promise<void> {
  await row(page, name).press('Enter')
  for (const next of inSheets) await inSheet(page, next).press('Enter')
}
