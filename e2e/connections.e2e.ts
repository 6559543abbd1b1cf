/*
 * Runs two signed-in browsers against one direct chat and checks that both end with the same
 * messages after a lost network, a restart or a change of account. The first two tests share the
 * `other` device and a first `#hello` from the setup; the last works in two tabs of a single
 * browser context.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../services/lab.ts'
import { expect, signedIn, test } from './fixtures.ts'

const MARYAM = '+989121110001'
const HAMID = '+989121110005'

const list = (page: Page) => page.getByRole('log')

async function openChat(page: Page, lab: Lab, phone: string): Promise<void> {
  await page.addInitScript(() => localStorage.setItem('quorel_lang', 'en'))
  await signedIn(page, lab, phone)
  await page.goto(`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, HAMID))}`)
}

async function write(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox').fill(text)
  await page.getByRole('button', { name: 'Send message' }).click()
}

/** Both see these messages, in one order, each once. */
async function expectSame(pages: readonly Page[], texts: readonly string[]): Promise<void> {
  // For `hello` and `there` this gives `^[^#]*#hello[^#]*#there[^#]*$`. No other `#` may stand in
  // between, so a repeated, missing or swapped message fails, provided every message written
  // starts with `#`.
  const inOrder = new RegExp(`^${texts.map((text) => `[^#]*#${text}`).join('')}[^#]*$`, 's')
  for (const page of pages) await expect(list(page)).toHaveText(inOrder, { timeout: 10_000 })
}

test.describe('two people talk on', () => {
  let other: Page

  test.beforeEach(async ({ page, lab, openDevice }) => {
    other = await openDevice()
    await Promise.all([openChat(page, lab, MARYAM), openChat(other, lab, HAMID)])
    await write(page, '#hello')
    await expectSame([page, other], ['hello'])
  })

  test('when one of them loses the network for a while', async ({ page }) => {
    await page.context().setOffline(true)
    await write(other, '#there')
    await write(page, '#kept')
    await write(page, '#regretted')
    await page.clock.fastForward(15_000)
    await expect(list(page).getByText('Not sent')).toHaveCount(2)
    // Both messages have failed, and the later one is deleted, so `#kept` alone may go out on
    // reconnecting.
    await list(page).getByRole('button', { name: 'Delete' }).last().click()
    await page.context().setOffline(false)
    await expectSame([page, other], ['hello', 'there', 'kept'])
  })

  test('when the services restart, and no token is good any more', async ({ page, lab }) => {
    lab.driver.fault({ event: 'chat:append', cut: true })
    await write(page, '#unanswered')
    lab.driver.expireAccessTokens()
    lab.driver.restart(2000)
    await write(other, '#meanwhile')
    await expectSame([page, other], ['hello', 'unanswered', 'meanwhile'])
  })
})

test('who signs in in the next tab finds a chat that lives, and nothing of the one before', async ({
  page,
  lab,
}) => {
  await openChat(page, lab, MARYAM)
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected' } })
  await write(page, 'Only for Maryam to send')
  await expect(list(page).getByText('Not sent')).toBeVisible()
  await page.getByRole('textbox').fill('Only for Maryam to finish')

  // Pages of one context share their storage, so this sign-in replaces Maryam's in the first tab
  // too.
  await signedIn(await page.context().newPage(), lab, HAMID)
  await expect(page.getByRole('textbox')).toHaveValue('')
  lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, HAMID), 'Good evening, Hamid')
  // This waits for a living chat before the count below, which an empty page would pass as well.
  await expect(list(page).getByText('Good evening, Hamid')).toBeVisible()
  await expect(page.getByText('Only for Maryam')).toHaveCount(0)
})
