import type { Page } from '@playwright/test'
import { button } from '../journey/home-steps.ts'

export const AREA = '/journey?area=lumeth'
export const screenOf = (windowId: string) => `${AREA}&view=window&window=${windowId}`

export const said = (page: Page, text: string) => page.getByText(text, { exact: true })
/** By keyboard: a click where another has just been would count as its second half. */
export const press = (page: Page, name: string) => button(page, name).press('Enter')

/** In the next month, for a request. */
export async function pickDay(page: Page, day: string) {
  await page.getByRole('button', { name: /^Date/ }).click()
  await press(page, 'Next month')
  await press(page, day)
}

/** What the page sends to addresses like this one, from now on. */
export function sentTo(page: Page, address: RegExp) {
  const bodies: unknown[] = []
  page.on('request', (request) => {
    if (address.test(`${request.method()} ${request.url()}`)) bodies.push(request.postDataJSON())
  })
  return bodies
}
