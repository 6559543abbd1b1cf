/*
 * Checks the building blocks on the /kit page: accessibility and width in two languages, then
 * dates, chips, tabs and a menu one by one. Every test opens the page afresh and shares no state
 * with the others. The date tests compare what the field shows in the Persian calendar with the
 * Gregorian day that the page prints beside it.
 */
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, test } from '../shared/fixtures.ts'

for (const language of ['fa', 'en']) {
  test(`every part of the kit can be used by everybody, in ${language}`, async ({ page }) => {
    await inLanguage(page, language)
    await page.goto('/kit')
    await expect(page.getByRole('main')).toBeVisible()
    await expect(page.locator('html')).toHaveAttribute('lang', language)
    await expectUsableByEverybody(page)

    for (const width of [320, 390, 1280]) {
      await page.setViewportSize({ width, height: 800 })
      // What reaches past the right or left edge makes the document wider than its window. Content
      // 335 pixels wide in a window of 320 would give 15, and the test would fail.
      const beyondTheEdge = await page.evaluate(
        () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
      )
      expect(beyondTheEdge, `${width} pixels wide`).toBe(0)
    }
  })
}

test('a deadline is chosen in the Persian calendar and kept as a Gregorian day', async ({
  page,
}) => {
  // Noon in Tehran on 15 March 2026 is 24 Esfand 1404. That makes the 23rd yesterday, which is
  // disabled, and the 24th today, which can still be chosen.
  await page.clock.setFixedTime('2026-03-15T12:00:00+03:30')
  await page.goto('/kit')
  const field = page.getByLabel('موعد')
  await field.click()
  const calendar = page.getByTestId('calendar-grid')
  await expect(calendar.getByTestId('calendar-month')).toHaveText('اسفند ۱۴۰۴')
  await expect(calendar.getByRole('button', { name: '۲۳', exact: true })).toBeDisabled()
  await expect(calendar.getByRole('button', { name: '۲۴', exact: true })).toBeEnabled()
  await expectUsableByEverybody(page, '[data-testid=calendar-grid]')

  await calendar.getByRole('button', { name: 'ماه بعد' }).click()
  await expect(calendar.getByTestId('calendar-month')).toHaveText('فروردین ۱۴۰۵')
  // Without exact, "۱" would also match ۱۰, ۲۱ and every other day with that digit. The first of
  // Farvardin 1405 is 21 March 2026, the day kept below.
  await calendar.getByRole('button', { name: '۱', exact: true }).click()
  await expect(calendar).toBeHidden()
  await expect(page.getByTestId('deadline')).toHaveText('2026-03-21')
  await expect(field).toHaveText('۱ فروردین ۱۴۰۵')
  await expect(field).toBeFocused()
})

test('a birth date loses the day that its month does not have', async ({ page }) => {
  await page.goto('/kit')
  const date = page.getByRole('group', { name: 'تاریخ تولد' })
  await date.getByLabel('روز').selectOption('۳۰')
  await date.getByLabel('ماه').selectOption('اسفند')
  await date.getByLabel('سال').selectOption('۱۴۰۳')
  await expect(page.getByTestId('birth-date')).toHaveText('2025-03-20')
  // 1403 is a leap year, in which Esfand has 30 days; in 1402 it has 29. The day is emptied rather
  // than moved to the 29th, so no date is kept until somebody chooses again.
  await date.getByLabel('سال').selectOption('۱۴۰۲')
  await expect(date.getByLabel('روز')).toHaveValue('')
  await expect(page.getByTestId('birth-date')).toHaveText('–')
})

test('a chip is pressed, but among radios it is checked', async ({ page }) => {
  await page.goto('/kit')
  const chips = page.getByRole('region', { name: 'Chip' })
  await expect(chips.getByRole('button', { pressed: true })).toHaveText('این هفته')
  const radio = chips.getByRole('radio').last()
  // An unchosen radio has to say "false" outright; a missing attribute would not pass.
  await expect(radio).toHaveAttribute('aria-checked', 'false')
  await radio.click()
  await expect(radio).toBeChecked()
  await expect(radio).not.toHaveAttribute('aria-pressed')
})

test('a tab has a ring for the keyboard alone, and high contrast marks the chosen one', async ({
  page,
}) => {
  await page.goto('/kit')
  const files = page.getByRole('tab', { name: 'فایل‌ها' })
  const media = page.getByRole('tab', { name: 'عکس‌ها' })
  await files.click()
  await expect(files).toBeFocused()
  // A click gives the tab the focus but no ring. With forced colours the outline appears all the
  // same, since there it marks the chosen tab.
  await expect(files).toHaveCSS('outline-style', 'none')
  await page.emulateMedia({ forcedColors: 'active' })
  await expect(files).toHaveCSS('outline-style', 'solid')
  // Has to be off again, or the outline checked below could come from the forced colours instead
  // of the keyboard.
  await page.emulateMedia({ forcedColors: 'none' })

  // The focus starts on files, so the arrow leads to media and then round to files again.
  for (const tab of [media, files]) {
    await page.keyboard.press('ArrowRight')
    await expect(tab).toBeFocused()
    await expect(tab).toHaveCSS('outline-style', 'solid')
  }
})

test('a menu opens, closes and gives the focus back by keyboard', async ({ page }) => {
  await page.goto('/kit')
  // Exact, because the page has another button whose name begins with the same letters.
  const trigger = page.getByRole('button', { name: 'منو', exact: true })
  await trigger.press('Enter')
  await expect(page.getByRole('menuitem', { name: 'پاسخ' })).toBeFocused()
  await expectUsableByEverybody(page, '[role=menu]')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('menu')).toBeHidden()
  await expect(trigger).toBeFocused()
})
