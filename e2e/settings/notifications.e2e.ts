import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { closeSheet, row, sheet, toggle } from './settings-steps.ts'

const button = (page: Page, name: string) => sheet(page).getByRole('button', { name, exact: true })
const time = (page: Page, name: string) => sheet(page).getByRole('status', { name, exact: true })
const alert = (page: Page) => sheet(page).getByRole('alert')
const refused = { method: 'PUT', answer: { status: 500 } }

async function openNotifications(page: Page): Promise<void> {
  await page.goto('/settings')
  await row(page, 'Notifications').click()
}

/** The next write reaches the service at once; its answer waits for the returned function. */
function holdAnswer(lab: Lab, path: string, more = {}): () => void {
  const { promise, resolve } = Promise.withResolvers<void>()
  lab.driver.fault({ method: 'PUT', path, delay: promise, ...more })
  return resolve
}

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test('a category and quiet hours are kept, and what was not saved says so', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, AMIR)
  await openNotifications(page)
  lab.driver.fault({ ...refused, path: '/v1/preferences' })
  await toggle(page, 'New messages').click()
  await expect(alert(page)).toContainText("That change isn't saved yet.")
  await expect(toggle(page, 'New messages')).toBeChecked()
  await button(page, 'Try again').click()
  await expect(toggle(page, 'New messages')).not.toBeChecked()

  await toggle(page, 'Quiet hours').click()
  await button(page, 'Start Later').click({ clickCount: 3 })
  await expect(sheet(page)).toContainText('Between 22:30 – 07:00')
  const hours = { enabled: true, startMin: 1350, endMin: 420, timezone: 'Asia/Tehran' }
  await expect.poll(() => lab.driver.quietHoursOf(AMIR)).toEqual(hours)

  lab.driver.fault({ ...refused, path: '/v1/preferences' })
  await button(page, 'End Earlier').click()
  await expect(alert(page)).toContainText("Quiet hours aren't saved yet.")
  await expect(time(page, 'End')).toHaveText('06:30')
  await expectUsableByEverybody(page, '[role=dialog]')
  await button(page, 'Try again').click()
  await expect(alert(page)).toBeHidden()

  await page.reload()
  await expect(row(page, 'Notifications')).toContainText('Some off')
  await row(page, 'Notifications').click()
  await expect(toggle(page, 'New messages')).not.toBeChecked()
  await expect(sheet(page)).toContainText('Between 22:30 – 06:30')
})

test('ten quick steps end on the last one everywhere, however late the answers come', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await openNotifications(page)
  const start = time(page, 'Start')
  const morning = time(page, 'Morning message')

  // Only the first answers are held: those of any later writes would overtake them.
  const answerHours = holdAnswer(lab, '/v1/preferences')
  const answerMorning = holdAnswer(lab, '/me/companion')
  await button(page, 'Start Later').click({ clickCount: 10 })
  await button(page, 'Morning message earlier').click({ clickCount: 10 })
  await expect(start).toHaveText('03:00')
  await expect(morning).toHaveText('02:00')

  answerMorning()
  await expect.poll(() => lab.driver.companionOf(MARYAM).morning).toBe('02:00')
  await expect(morning).toHaveText('02:00')

  await closeSheet(page)
  answerHours()
  await expect.poll(() => lab.driver.quietHoursOf(MARYAM)?.startMin).toBe(180)
  await row(page, 'Notifications').click()
  await expect(start).toHaveText('03:00')

  await openNotifications(page)
  await expect(start).toHaveText('03:00')
  await expect(morning).toHaveText('02:00')
})

test('the daily messages can be loaded again, and a change that fails behind a closed sheet is told', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  lab.driver.fault({ method: 'GET', path: '/me/companion', answer: { status: 400 } })
  await openNotifications(page)
  await expect(alert(page)).toContainText('The daily-messages setting could not be loaded.')
  await expect(toggle(page, "Quorel's daily messages")).toBeDisabled()
  await button(page, 'Try again').click()

  const reset = button(page, 'Back to the defaults (08:30 and 20:30)')
  await reset.click()
  await expect(reset).toBeHidden()
  await expect.poll(() => lab.driver.companionOf(MARYAM).morning).toBe('08:30')

  const fail = holdAnswer(lab, '/me/companion', { answer: { status: 200, body: '<html>' } })
  await toggle(page, "Quorel's daily messages").click()
  await closeSheet(page)
  fail()
  await expect(page.getByText('The daily-messages setting is not saved yet.')).toBeVisible()
  await row(page, 'Notifications').click()
  await button(page, 'Try again').click()
  await expect.poll(() => lab.driver.companionOf(MARYAM).enabled).toBe(false)
  await expect(sheet(page)).toContainText('Off — Quorel sends nothing on its own')
})

test.describe('on a phone in another zone', () => {
  test.use({ timezoneId: 'Europe/Berlin' })

  test('times that were set at home say so, and what a step does to them', async ({
    page,
    lab,
  }) => {
    await signedIn(page, lab, MARYAM)
    await openNotifications(page)
    await expect(sheet(page)).toContainText('in Iran Standard Time, and stay so')
    await button(page, 'Start Later').click()
    await expect(time(page, 'Start')).toHaveText('22:30')
    await expect.poll(() => lab.driver.quietHoursOf(MARYAM)?.startMin).toBe(1350)
    expect(lab.driver.quietHoursOf(MARYAM)?.timezone).toBe('Asia/Tehran')

    await expect(sheet(page)).toContainText('20:30, Iran Standard Time.')
    await button(page, 'Morning message later').click()
    await expect(sheet(page)).toContainText("20:30, your phone's time.")
    await expect.poll(() => lab.driver.companionOf(MARYAM).timezone).toBe('Europe/Berlin')
    await expect(sheet(page)).toContainText('in Iran Standard Time, and stay so')
  })
})

test('a switch that fails behind its closed sheet is told, unless only the answer was lost', async ({
  page,
  lab,
}) => {
  const toasts = page.locator('[data-sonner-toast]')
  await signedIn(page, lab, AMIR)
  await page.goto('/settings')
  async function switchAndLeave(opener: string, name: string, answer: () => void) {
    await row(page, opener).click()
    await toggle(page, name).click()
    await closeSheet(page)
    answer()
  }

  const lost = Promise.withResolvers<void>()
  await page.route('**/privacy', async (route) => {
    if (route.request().method() !== 'PUT') return route.fallback()
    await route.fetch()
    await lost.promise
    await route.abort()
  })
  await switchAndLeave('Last seen', 'Last seen', lost.resolve)
  await expect(row(page, 'Last seen')).toContainText('Some off')
  await page.unroute('**/privacy')

  await switchAndLeave('Notifications', 'New messages', holdAnswer(lab, '/v1/preferences', refused))
  await expect(toasts).toHaveText([/Notifications.*isn't saved yet/])
  await switchAndLeave('Last seen', 'Last seen', holdAnswer(lab, '/privacy', refused))
  await expect(toasts.first()).toHaveText(/Last seen & Seen.*isn't saved yet/)
})

test('without a network, no switch stands off or stays put without a word', async ({
  page,
  lab,
  context,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await expect(row(page, 'Last seen & Seen')).toContainText('On')
  await row(page, 'Last seen & Seen').click()
  await expect(toggle(page, 'Last seen')).toBeChecked()
  const afterRetries = (text: string) =>
    expect(async () => {
      await page.clock.fastForward(4000)
      expect(await sheet(page).textContent()).toContain(text)
    }).toPass({ timeout: 15_000 })

  await context.setOffline(true)
  await toggle(page, 'Last seen').click()
  await afterRetries("We couldn't load this")
  await closeSheet(page)
  await row(page, 'Notifications').click()
  await afterRetries("We couldn't load your quiet hours.")
  await afterRetries('The daily-messages setting could not be loaded.')

  await context.setOffline(false)
  await expect(toggle(page, 'Quiet hours')).toBeChecked()
  await expect(alert(page)).toHaveCount(0)
})
