/*
 * Opens the sheets, dialogs, drawers, menus and toasts of the /kit page and checks how they stack,
 * close and hand the focus back. The helper drag puts a finger down and moves it, and hands the
 * caller a function that lifts it, so a test can look at the page while the finger is still down.
 * Closing is followed by a wait until the panel is gone and then by a look at the focus, which
 * should be on the button that opened it.
 */
import type { Locator, Page } from '@playwright/test'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'

/**
 * Takes a page or a single panel, because stacked panels share labels: the details and the
 * question each have a "حذف". Exact keeps that label from matching the longer one of a busy
 * button.
 */
const button = (within: Page | Locator, name: string) =>
  within.getByRole('button', { name, exact: true })

/** A finger, as the browser itself sees it. The result lifts it. */
async function drag(page: Page, from: Locator, { x = 0, y = 0 }) {
  // A panel that is still sliding in would be measured where it no longer is.
  await from.click({ trial: true })
  // The trial click above presses nothing; it waits until the element is steady and can be
  // reached, so this box is its final place.
  const box = await from.boundingBox()
  if (!box) throw new Error('There is nothing to drag')
  const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  // Speaks to the browser by its debugging protocol, which Playwright offers for Chromium alone.
  // The touches then go through the browser's own gesture handling, unlike events dispatched from
  // a script.
  const screen = await page.context().newCDPSession(page)
  // share is the part of the way already covered: with x at -150 and a share of 0.5 the finger is
  // 75 pixels left of the middle.
  const touch = (type: 'touchStart' | 'touchMove', share: number) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: middle.x + x * share, y: middle.y + y * share }],
    })
  await touch('touchStart', 0)
  // Ten small moves in order instead of one jump; a drag of 200 pixels advances by 20 at a time.
  for (let step = 1; step <= 10; step++) await touch('touchMove', step / 10)
  // The finger stays down until the caller runs this. A touchEnd has to carry an empty list of
  // points.
  return () => screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test.describe('in Persian', () => {
  test.beforeEach(async ({ page }) => {
    await page.goto('/kit')
  })

  test('picture, details, question, toast: each step back closes one and returns the focus', async ({
    page,
  }) => {
    const picture = page.getByRole('dialog', { name: 'عکس' })
    const details = page.getByRole('dialog', { name: 'جزئیات' })
    const question = page.getByRole('alertdialog')

    await button(page, 'عکس').click()
    await expect(button(picture, 'جزئیات'), 'the marked button comes first').toBeFocused()
    await page.keyboard.press('Tab')
    await expect(button(picture, 'بستن'), 'Tab goes round').toBeFocused()
    // Back to the details button, which Enter then presses: the second sheet is opened by
    // keyboard, so the focus has a definite place to return to.
    await page.keyboard.press('Shift+Tab')
    await page.keyboard.press('Enter')
    await button(details, 'حذف').click()
    await expect(button(question, 'نگه داشتن')).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(question).toBeHidden()
    await expect(button(details, 'حذف')).toBeFocused()

    // Works only because the focus has come back to "حذف": Enter opens the question a second time.
    await page.keyboard.press('Enter')
    await button(question, 'حذف').click()
    const said = page.getByText('پیام حذف شد', { exact: true })
    await said.hover()
    // Looks for the button inside the toast's own list item, since the picture below has one with
    // the same label.
    await button(page.getByRole('listitem').filter({ has: said }), 'بستن').click()
    await expect(said).toBeHidden()
    await expect(details, 'a toast that is put away takes no sheet with it').toBeVisible()

    await page.keyboard.press('Escape')
    await expect(details).toBeHidden()
    await expect(button(picture, 'جزئیات')).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(picture).toBeHidden()
    await expect(button(page, 'عکس')).toBeFocused()
    // An inert element left behind would make part of the page unusable although no panel is to be
    // seen.
    await expect(page.locator('[inert]'), 'the page is alive again').toHaveCount(0)
  })

  test('what a menu opened gives the focus back to the button of the menu', async ({ page }) => {
    const menu = page.getByRole('menu')
    await button(page, 'منوی پیام').click()
    await page.keyboard.press('Escape')
    await expect(menu).toBeHidden()
    // The menu was dismissed once without a choice; that must not disturb where the focus goes
    // after a choice.
    await button(page, 'منوی پیام').click()
    await menu.getByText('حذف').click()
    await expect(button(page.getByRole('alertdialog'), 'نگه داشتن')).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
    // The menu item that opened the question went away with the menu, so the focus falls back to
    // the button that opened the menu.
    await expect(button(page, 'منوی پیام')).toBeFocused()
  })

  test('the lock lies above an open sheet, takes digits, and leaves the sheet as it was', async ({
    page,
  }) => {
    await button(page, 'عکس').click()
    await button(page, 'جزئیات').click()
    await button(page, 'قفل کردن').click()
    const lock = page.getByRole('dialog', { name: 'کورل قفل است' })
    await expect(lock.getByRole('textbox')).toBeFocused()
    // Escape must close neither the lock nor the sheet beneath it; both are needed by the steps
    // that follow.
    await page.keyboard.press('Escape')
    await lock.getByRole('textbox').click()
    // Typed to whatever has the focus, not filled into the box. If the sheet below pulled the
    // focus back, the digits would not arrive.
    await page.keyboard.type('1234')
    await expect(lock.getByRole('textbox')).toHaveValue('1234')
    await button(lock, 'باز کردن').click()
    await expect(lock).toBeHidden()
    await expect(button(page, 'قفل کردن')).toBeFocused()
  })

  test('a busy question stays, whatever is tried', async ({ page }) => {
    await button(page, 'مشغول، با خطا').click()
    const question = page.getByRole('alertdialog')
    await page.keyboard.press('Escape')
    // A press near the top of the window, away from the question's buttons, as somebody would try
    // to dismiss it.
    await page.mouse.click(195, 40)
    await expect(button(question, 'نگه داشتن')).toBeDisabled()
    await expect(button(question, 'در حال حذف…')).toBeDisabled()
    const lift = await drag(page, question.locator('[data-slot="sheet-grab"]'), { y: 250 })
    // While the finger is down the question does give way. It is the lift that decides, and a busy
    // one returns. The ratio of 0.99 leaves room for rounding.
    await expect(question).not.toBeInViewport({ ratio: 0.99 })
    await lift()
    await expect(question, 'it springs back').toBeInViewport({ ratio: 0.99 })
  })

  test('a sheet about one thing ignores toasts, and everything while it is busy', async ({
    page,
  }) => {
    await button(page, 'حلقه‌های رنگی').click()
    const sheet = page.getByTestId('practice')
    await sheet.getByRole('textbox').fill('خوب بود')
    await button(sheet, 'ذخیره').click()
    // The save is still running, so Escape, the close button and a press outside must all leave
    // the sheet open with its text.
    await page.keyboard.press('Escape')
    await button(sheet, 'بستن').click()
    await page.mouse.click(195, 20)
    await button(page, 'برگرداندن').click()
    await expect(sheet.getByRole('textbox')).toHaveValue('خوب بود')
    await expect(button(sheet, 'ذخیره'), 'the buttons stay in sight').toBeInViewport({
      ratio: 0.99,
    })
    // The same key that was ignored during the save closes the sheet now that it is over.
    await page.keyboard.press('Escape')
    await expect(sheet).toBeHidden()
  })

  // Each row names the button that opens the first sheet, the choice that replaces it, and the
  // role of what follows. The const assertion keeps that role a literal, as getByRole requires.
  for (const [opener, choice, next] of [
    ['پیام', 'حذف', 'alertdialog'],
    ['حلقه‌های رنگی', 'تمرین بعدی', 'dialog'],
  ] as const) {
    test(`the page never lights up while "${choice}" replaces one sheet with another`, async ({
      page,
    }) => {
      await button(page, opener).click()
      const first = page.getByRole('dialog')
      // Sampling may start only when the first sheet has stopped moving, or its own entrance would
      // count as a change of light.
      await expect(first).toHaveCSS('transform', 'none')
      // Not awaited on purpose: it measures for a second while the test goes on to press the
      // choice. Awaited here, it would be over before the change began.
      const darkness = page.evaluate(async () => {
        const seen: number[] = []
        const until = performance.now() + 1000
        while (performance.now() < until) {
          // Multiplies what each visible scrim lets through. One at full opacity leaves 0.52, a
          // darkness of 0.48. Two at half opacity each leave 0.76 × 0.76, a darkness of about
          // 0.42, and that dip of 0.06 is the flash this test catches.
          let light = 1
          for (const scrim of document.querySelectorAll('[data-slot="sheet-overlay"]')) {
            const { opacity, visibility } = getComputedStyle(scrim)
            if (visibility === 'visible') light *= 1 - 0.48 * Number(opacity)
          }
          seen.push(1 - light)
          await new Promise(requestAnimationFrame)
        }
        return { least: Math.min(...seen), most: Math.max(...seen) }
      })
      await button(first, choice).click()
      const { least, most } = await darkness
      expect(most - least).toBeLessThan(0.02)
      await page.keyboard.press('Escape')
      await expect(page.getByRole(next)).toHaveCount(0)
      await expect(button(page, opener), 'two sheets later').toBeFocused()
    })
  }

  test('sheets and drawers follow the finger out, but not with what somebody types', async ({
    page,
  }) => {
    const panel = page.getByRole('dialog')
    await button(page, 'Sheet bottom').click()
    // The second pair of brackets lifts the finger at once, so the drag is complete before the
    // panel is looked for.
    await (await drag(page, panel.getByText('زبان', { exact: true }), { y: 200 }))()
    await expect(panel).toHaveCount(0)

    await button(page, 'Drawer left').click()
    await (await drag(page, panel.getByText('پاسخ'), { x: -150 }))()
    await expect(panel).toHaveCount(0)

    await button(page, 'حلقه‌های رنگی').click()
    // In the sheet with a text box a drag on its content moves nothing away; the next drag, on the
    // grab handle, does.
    await (await drag(page, panel.getByText('چطور بود؟'), { y: 300 }))()
    await expect(panel).toBeInViewport({ ratio: 0.99 })
    await (await drag(page, panel.locator('[data-slot="sheet-grab"]'), { y: 400 }))()
    await expect(panel).toHaveCount(0)
  })

  test('a sheet that is opened again while it leaves can be used', async ({ page }) => {
    // The dimming may be gone a moment before the panel: here it is for long.
    await page.addStyleTag({
      content: `
        .qu-scrim { animation: none !important }
        .qu-panel[data-state='closed'] { animation-duration: 4s !important }`,
    })
    const panel = page.getByRole('dialog')
    // By its text: for a screen reader it comes back only with the page.
    const opener = page.getByText('Sheet bottom', { exact: true })
    await opener.click()
    await page.keyboard.press('Escape')
    await expect(page.locator('.qu-scrim')).toHaveCount(0)
    // An ordinary click would wait until nothing covers the opener, and the leaving panel may do
    // so for up to four seconds. The bare event arrives while it is still leaving.
    await opener.dispatchEvent('click')
    // A real click, so it also proves that the reopened panel takes the pointer again.
    await button(panel, 'بستن').click()
  })

  test('a pull refreshes, and says so', async ({ page }) => {
    // So tall that nothing is scrolled.
    await page.setViewportSize({ width: 390, height: 15_000 })
    const area = page.getByTestId('kit-pull')
    const indicator = area.getByTestId('pull-indicator')
    const lift = await drag(page, area, { y: 200 })
    // Checked with the finger still down: the pull is far enough, but refreshing begins with the
    // lift.
    await expect(indicator).toHaveAttribute('data-phase', 'armed')
    await lift()
    await expect(area.getByRole('status')).toHaveText('در حال تازه کردن…')
    await expect(indicator).toHaveAttribute('data-phase', 'idle')
  })
})

// The start edge follows the direction of writing: right for Persian, left for English. Each
// locale needs its own describe block, since test.use applies to a whole group.
for (const { locale, start, title } of [
  { locale: 'fa-IR', start: 'right', title: 'زبان' },
  { locale: 'en-US', start: 'left', title: 'Language' },
]) {
  test.describe(locale, () => {
    test.use({ locale })

    test('a sheet at the start opens from there, and nothing hinders a screen reader', async ({
      page,
    }) => {
      await page.goto('/kit')
      if (locale === 'en-US') await button(page, 'English').click()
      for (const opener of ['Sheet start', 'Dialog', 'AlertDialog']) {
        await button(page, opener).click()
        // The ending "dialog" matches both dialog and alertdialog, and the open state leaves out a
        // panel that is still on its way out.
        const panel = page.locator('[data-state="open"][role$="dialog"]')
        if (opener === 'Sheet start') {
          await expect(panel).toHaveAccessibleName(title)
          await expect(panel).toHaveCSS(start, '0px')
        }
        // Colours are blended while a panel fades in, so a contrast check made too early would
        // measure values that do not last.
        await panel.evaluate((it) => Promise.all(it.getAnimations().map((a) => a.finished)))
        await expectUsableByEverybody(page, '[role$="dialog"]')
        await page.keyboard.press('Escape')
        await expect(panel).toHaveCount(0)
      }
    })
  })
}
