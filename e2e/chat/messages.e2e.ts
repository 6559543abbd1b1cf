/*
 * Checks that the actions of a message can be reached by keyboard, mouse and finger, and that
 * nothing is chosen by accident. The tests use the sample messages on the /kit page, without
 * signing in, and start from the region that familyOf finds.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../shared/fixtures.ts'
import { stopClock } from '../shared/stopped-clock.ts'

const familyOf = (page: Page) =>
  page.getByRole('region', { name: 'MessageBubble · OutboxEntryRow' })

test('the keyboard reaches everything that can be done with a message', async ({ page }) => {
  await page.goto('/kit')
  const family = familyOf(page)
  const actions = family.getByRole('button', { name: 'گزینه‌های پیام' }).first()
  const sheet = page.getByRole('dialog', { name: 'گزینه‌های پیام' })
  await actions.press('Enter')
  await sheet.getByRole('button', { name: 'واکنش‌های بیشتر' }).press('Enter')
  // The count covers the full choice after "more reactions"; adding or dropping one means changing
  // it here.
  await expect(sheet.getByRole('button', { name: /^واکنش با/ })).toHaveCount(31)
  await expect(sheet.getByRole('button', { name: 'واکنش با ❤️' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )

  await sheet.getByRole('button', { name: 'حذف' }).press('Enter')
  const question = page.getByRole('alertdialog', { name: 'این پیام حذف شود؟' })
  // The list is compared as a whole, so this message may offer nothing beyond deleting it for
  // oneself and cancelling.
  await expect(question.getByRole('button')).toHaveText(['حذف برای من', 'انصراف'])
  await question.getByRole('button', { name: 'انصراف' }).press('Enter')
  await expect(actions).toBeFocused()

  await actions.press('Enter')
  await sheet.getByRole('button', { name: 'بازارسال' }).press('Enter')
  const marks = family.getByRole('button', { name: 'انتخاب پیام' })
  // Forwarding starts the selection with this message already marked. Marking the second one
  // therefore makes two.
  await expect(marks.first()).toBeFocused()
  await marks.nth(1).press('Space')
  await expect(family.getByRole('button', { name: 'انتخاب پیام', pressed: true })).toHaveCount(2)
})

test('a long press opens the actions, and marking text does not', async ({ page }) => {
  await page.goto('/kit')
  const text = familyOf(page).getByText('یلدایتان مبارک')
  const sheet = page.getByRole('dialog', { name: 'گزینه‌های پیام' })
  await text.hover()
  // From here time moves only through runFor, so the length of a press does not depend on the
  // speed of the machine.
  await stopClock(page)
  await page.mouse.down()
  const box = await text.boundingBox()
  // Goes from the middle of the text, where hover left the mouse, to near its corner. That is
  // marking text, so 600 ms of holding must not open the sheet.
  await page.mouse.move((box?.x ?? 0) + 5, (box?.y ?? 0) + 5)
  await page.clock.runFor(600)
  await page.mouse.up()
  await expect(sheet).toBeHidden()

  await page.mouse.down()
  // The same 600 ms without a movement do open it.
  await page.clock.runFor(600)
  await page.mouse.up()
  await page.clock.resume()
  await expect(sheet).toBeVisible()
})

test('a finger that rests on a message opens its actions, and chooses none as it leaves', async ({
  page,
}) => {
  await page.goto('/kit')
  const text = familyOf(page).getByText('یلدایتان مبارک')
  const sheet = page.getByRole('dialog', { name: 'گزینه‌های پیام' })
  // Where the actions will lie.
  await text.evaluate((element) => element.scrollIntoView({ block: 'end' }))
  const { x = 0, y = 0 } = (await text.boundingBox()) ?? {}
  // Playwright's own touch support taps and lets go, while this needs a finger that stays down.
  // The protocol used instead exists in Chromium only.
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', [{ x: x + 10, y: y + 10 }])
  // Lifts the finger only when the button is fully in view, so that an action can really lie
  // beneath it.
  await expect(sheet.getByRole('button', { name: 'پاسخ' })).toBeInViewport({ ratio: 1 })
  await touch('touchEnd', [])
  // Longer than a sheet takes to leave.
  await page.waitForTimeout(500)
  // Choosing an action would have closed the sheet by now.
  await expect(sheet).toBeVisible()
})

test('while messages are selected, a tap on a picture selects its message', async ({ page }) => {
  await page.goto('/kit')
  const family = familyOf(page)
  await family.getByRole('button', { name: 'گزینه‌های پیام' }).first().press('Enter')
  await page.getByRole('button', { name: 'بازارسال' }).tap()
  await family.getByRole('button', { name: /four-rings/ }).tap()
  await expect(family.getByRole('button', { name: 'انتخاب پیام', pressed: true })).toHaveCount(2)
  // The viewer writes itself into the query, so an empty one shows that the tap did not open the
  // picture as well.
  expect(new URL(page.url()).search).toBe('')
})
