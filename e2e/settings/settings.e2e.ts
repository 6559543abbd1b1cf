import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { AMIR, ELHAM, MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { expectAt } from '../shared/sign-in-steps.ts'
import { closeSheet, row, sheet, toggle } from './settings-steps.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const rows = (page: Page) => page.getByRole('main').getByRole('button')
const PHOTO = 'services/chat/seed/rings.jpg'
/** Of a kind that this browser cannot open, and so cannot take the place out of it. */
const UNREADABLE = {
  name: 'our street.heic',
  mimeType: 'image/heic',
  buffer: Buffer.from('35.7219N 51.3347E'),
}

test('the settings say how things stand, and change their language at once and for good', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings?sheet=language')
  await expect(row(page, 'کاربران مسدودشده')).toContainText('۱')
  await expect(page).toHaveURL(/\/settings$/)
  await expect(row(page, 'اعلان‌ها')).toContainText('روشن')
  await expect(row(page, 'شمارهٔ موبایل')).toContainText(MARYAM)
  await expectUsableByEverybody(page)

  await row(page, 'زبان').click()
  await expect(sheet(page).getByRole('button', { pressed: true })).toContainText('فارسی')
  await expectUsableByEverybody(page, '[role=dialog]')
  const told = page.waitForRequest((request) => request.postData() === '{"locale":"en"}')
  await sheet(page).getByRole('button', { name: 'English' }).click()
  await expect(page.getByText('Language set to English')).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('dir', 'ltr')
  await told
  await closeSheet(page)
  await expect(row(page, 'Blocked users')).toContainText('1')

  await page.reload()
  await expect(row(page, 'Language')).toContainText('English')
  await row(page, 'About Quorel').click()
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  await expect(sheet(page)).toContainText(`Version ${version}`)
  await expect(sheet(page).getByText('Web bundle')).toHaveText(/ [\da-f]{10}-\w+$/)
  await expectUsableByEverybody(page, '[role=dialog]')
  await button(page, 'Terms of Use').click()
  await expectAt(page, '/legal/terms')

  await expect(page.getByRole('heading', { name: 'Terms of Use' }).first()).toBeVisible()
})

test('a new name and photo show in the row, the menu and the chat', async ({
  page,
  lab,
  openDevice,
}) => {
  lab.configure({ switches: { skills: true, assistantShell: true } })
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/more')
  await row(page, 'مریم کاویانی').click()
  const name = sheet(page).getByLabel('Display name')
  const photo = page.getByRole('main').locator('img')
  await name.fill('  ')
  await expect(button(page, 'Save changes')).toBeDisabled()
  await name.fill(' Maryam Kaviani ')
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', answer: { status: 500 }, times: 2 })
  await name.press('Enter')
  await expect(page.getByText(/We can't tell yet/)).toBeVisible()
  await sheet(page).locator('[type=file]').setInputFiles(PHOTO)
  await expect(page.getByText(/record-500/)).toBeVisible()
  await sheet(page).locator('[type=file]').setInputFiles(UNREADABLE)
  await expect(page.getByText("This kind of file isn't accepted."), 'not as it is').toBeVisible()
  await closeSheet(page)

  await row(page, 'مریم کاویانی').click()
  await expect(name, 'what was typed is still there').toHaveValue(' Maryam Kaviani ')
  await page.route('**/identity/me', async (route) => {
    if (route.request().method() !== 'PATCH') return route.fallback()
    await route.fetch()
    await route.abort()
  })
  await button(page, 'Save changes').click()
  await expect(name, 'though no answer came').toHaveValue('Maryam Kaviani')
  await page.unroute('**/identity/me')
  await sheet(page).locator('[type=file]').setInputFiles(PHOTO)
  await expect(button(page, 'Change')).toBeVisible()
  await expectUsableByEverybody(page, '[role=dialog]')
  await closeSheet(page)
  await expect(row(page, 'Maryam Kaviani')).toBeVisible()
  await expect(photo).toBeVisible()
  await page.goBack()
  await expectAt(page, '/more')
  await expect(photo).toBeVisible()
  await expectUsableByEverybody(page)

  // Chats between people have no page in the layout around the assistant.
  lab.configure({ switches: { assistantShell: false } })
  const sister = await openDevice()
  await openChat(sister, lab, SARA, lab.driver.direct(MARYAM, SARA))
  const header = sister.getByTitle('جزئیات گفت‌وگو')
  await expect(header).toContainText('Maryam Kaviani')
  await expect(header.locator('img')).toBeVisible()

  await row(page, 'Maryam Kaviani').click()
  lab.driver.fault({ method: 'GET', path: '/identity/me', answer: { status: 500 }, times: 9 })
  await button(page, 'Remove').click()
  await expect(button(page, 'Add photo (optional)'), 'though no read follows').toBeVisible()
  await expect(sheet(page).getByText('MK')).toBeVisible()
})

test('a name and a photo that are saved after a sign-out say nothing', async ({ page, lab }) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings?sheet=profile')
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', delay, times: 2 })
  await page.getByLabel('Display name').fill('Maryam')
  await page.keyboard.press('Enter')
  const photo = page.waitForRequest((request) => /avatarUrl/.test(request.postData() ?? ''))
  await sheet(page).locator('[type=file]').setInputFiles(PHOTO)
  const lastWrite = await photo
  await closeSheet(page)
  await row(page, 'Sign out').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await expectAt(page, '/login')

  arrive()
  await (await lastWrite.response())?.finished()
  await page.getByRole('button', { name: 'start' }).click()
  await expect(page.getByRole('button', { name: 'accept' })).toBeVisible()
  expect(await page.getByText('Profile updated').count()).toBe(0)
})

test('who hides their last visit sees nobody else’s; unblocking lowers the count', async ({
  page,
  lab,
}) => {
  lab.driver.leave(SARA)
  const father = { blockedUserId: lab.driver.person(AMIR).uid, origin: 'chat' }
  lab.driver.as(MARYAM).act('chat:block-user', father)
  await inLanguage(page, 'en')
  await page.setViewportSize({ width: 1280, height: 800 })
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  await expect(page.getByText(/^Last seen/)).toBeVisible()

  await page.getByRole('link', { name: 'Settings' }).click()
  await row(page, 'Last seen & Seen').click()
  await toggle(page, 'Last seen').press('Space')
  await expect(toggle(page, 'Last seen')).not.toBeChecked()
  await expect(toggle(page, 'Last seen')).toBeFocused()
  await expectUsableByEverybody(page, '[role=dialog]')
  await closeSheet(page)
  await expect(row(page, 'Last seen & Seen')).toContainText('Some off')

  await expect(row(page, 'Blocked users')).toContainText('2')
  await row(page, 'Blocked users').click()
  await expect(sheet(page).getByRole('listitem')).toContainText(['from a chat', 'from a room'])
  await expectUsableByEverybody(page, '[role=dialog]')
  lab.driver.fault({ event: 'chat:unblock-user', answer: { ok: false } })
  await button(page, 'Unblock امیر صبوری').click()
  await expect(page.getByText("They're still blocked.")).toBeVisible()
  await button(page, 'Unblock امیر صبوری').click()
  await expect(sheet(page).getByRole('listitem')).toHaveCount(1)
  lab.driver.fault({ event: 'chat:unblock-user', lose: 'answer', cut: true })
  await button(page, 'Unblock بهمن چاوشی').click()
  await expect(page.getByText('Unblocked بهمن چاوشی'), 'though no answer came').toBeVisible()
  await expect(sheet(page)).toContainText('No blocked users')
  await closeSheet(page)
  await expect(row(page, 'Blocked users')).toContainText('0')

  const presence = page.waitForResponse(/\/presence\//)
  await page.goBack()
  await presence
  await expect(page.getByRole('log')).toBeVisible()
  await expect(page.getByText(/^Last seen/)).toBeHidden()
})

test('a practitioner finds the settings and the way out in the menu', async ({ page, lab }) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/more')
  await expect(rows(page)).toContainText([/family/i, 'Settings', 'Language', 'support', 'Log out'])
  await expectUsableByEverybody(page)
  await row(page, 'Settings').click()
  await expectAt(page, '/practitioner/settings')
  await expect(rows(page)).toHaveText([
    /الهام/,
    /^Notifications/,
    /^App lock/,
    /^Phone number/,
    'Delete practitioner account',
    'About Quorel',
  ])

  await row(page, 'Notifications').click()
  await toggle(page, 'Practices you assigned').click()
  await expect(toggle(page, 'Practices you assigned')).not.toBeChecked()
  await expect(sheet(page)).not.toContainText('daily messages')
  await closeSheet(page)

  await page.goBack()
  await button(page, 'Log out').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await expectAt(page, '/login')
  expect(lab.driver.liveRefreshTokens(ELHAM)).toHaveLength(0)
})

test('a name that is refused after the person has left is there when they come back', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey')
  await page.getByRole('link', { name: 'Settings' }).press('Enter')
  await row(page, 'مریم').click()
  const { promise: delay, resolve: refuse } = Promise.withResolvers<void>()
  const answer = { status: 422, body: { statusCode: 422, message: 'Nobody is called that' } }
  lab.driver.fault({ method: 'PATCH', path: '/identity/me', delay, answer })
  const name = sheet(page).getByLabel('Display name')
  await name.fill('Maryam')
  await name.press('Enter')
  await expect(name).not.toBeEditable()
  await closeSheet(page)
  await page.goBack()
  await expect(page).toHaveURL('/journey')
  refuse()
  await button(page, 'Open').click()
  await row(page, 'مریم').click()
  await expect(name).toHaveValue('Maryam')
})
