import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { atPhone, hangUp, placeCall } from '../calls/steps.ts'
import { deviceOf, withPushService } from '../push/worker-steps.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'

const row = (page: Page) =>
  page.getByRole('list', { name: 'گفت‌وگوها' }).getByRole('listitem').filter({ hasText: 'امیر' })
const toasts = (page: Page) => page.locator('[data-sonner-toast]')

function sendPhoto(lab: Lab, chat: string): void {
  const file = { ref: 'photo', fileId: 'photo', files: ['rings.png'], fileType: 'image' }
  const meta = { ...file, mime: 'image/png', size: 1 }
  lab.driver.as(AMIR).send(chat, '', { attachments: [{ kind: 'image', meta }] })
}

/** Every notice that has stood on the page since. */
async function watchToasts(page: Page) {
  const seen = await page.evaluateHandle(() => {
    const texts = new Set<string>()
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('[data-sonner-toast]')) {
        texts.add(toast.textContent ?? '')
      }
    }).observe(document.body, { childList: true, characterData: true, subtree: true })
    return texts
  })
  return () => seen.evaluate((texts) => [...texts])
}

test('what the service says in English is told in Persian, and no notice lies over its own call', async ({
  page,
  lab,
  openDevice,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  lab.driver.ringFor(300_000)
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  const [amir] = await Promise.all([openDevice(), row(page).waitFor()])
  await atPhone(amir, lab, AMIR, chat)

  sendPhoto(lab, chat)
  await expect(toasts(page)).toHaveText(/امیر.*پیوست/)
  await expect(row(page)).toContainText('پیوست')
  await toasts(page).getByRole('button', { name: 'بستن' }).click()
  await expect(toasts(page)).toHaveCount(0)

  const seen = await watchToasts(page)
  await placeCall(amir)
  await expect(page.getByRole('alertdialog')).toContainText('امیر')
  await expect(page.getByText('تماس صوتی').first()).toBeAttached()
  lab.driver.as(AMIR).send(chat, 'گوشی را بردار')
  await expect(toasts(page)).toContainText('گوشی را بردار')
  expect(await seen()).toEqual([expect.stringContaining('گوشی را بردار')])
  await hangUp(amir)
  await expect(page.getByRole('alertdialog')).toBeHidden()

  await row(page).getByRole('button').click()
  await page.getByTitle('جزئیات گفت‌وگو').click()
  await page.getByRole('dialog').getByRole('button', { name: 'جست‌وجو' }).first().click()
  await page.getByPlaceholder('جست‌وجو').last().fill('امیر')
  await expect(page.getByRole('dialog').getByText('تماس صوتی بی‌پاسخ')).toBeVisible()
})

test.describe('while the app is closed', () => {
  test.use({ serviceWorkers: 'allow', permissions: ['notifications'] })

  test('its notifications speak the language that was chosen in it', async ({ page, lab }) => {
    const chat = lab.driver.direct(AMIR, MARYAM)
    await withPushService(page)
    await signedIn(page, lab, MARYAM)
    await page.goto('/settings')
    const device = await deviceOf(page, lab, MARYAM)
    await page.goto(`http://localhost:${new URL(page.url()).port}/offline.html`)
    sendPhoto(lab, chat)
    await device.deliver()
    await expect.poll(device.notifications).toEqual([expect.stringMatching(/امیر.*: پیوست/)])
  })
})
