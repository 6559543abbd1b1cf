/*
 * Tests the preview of pictures, its downloads and the voice notes on the /kit page, with the
 * language set to English before the app starts. The viewer is opened by a button or directly by
 * the address, whose query names the medium. Closing and going back are therefore checked against
 * the address and the history as well as the screen.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures.ts'

const viewer = (page: Page) => page.getByRole('dialog', { name: 'Preview' })

// An init script runs before the page's own scripts on each load, so the English labels are there
// from the start.
test.beforeEach(({ page }) => page.addInitScript(() => localStorage.setItem('quorel_lang', 'en')))

test('a picture is opened, turned, enlarged and closed, and the address keeps the rest', async ({
  page,
}) => {
  await page.goto('/kit?from=list')
  await page.getByRole('button', { name: 'Open rings.png' }).click()
  await expect(viewer(page).getByRole('button', { name: 'Close' })).toBeFocused()
  await expect(viewer(page).getByRole('img', { name: 'Preview' })).toBeVisible()

  // Two steps already reach 50%, the lower limit, and the third press changes nothing. That is why
  // the two clicks on "Zoom in" below are enough to undo all three.
  for (const key of ['-', '-', '-']) await page.keyboard.press(key)
  await expect(viewer(page).getByText('50%')).toBeVisible()
  await expect(viewer(page).getByRole('button', { name: 'Zoom out' })).toBeDisabled()
  // Four turns bring the picture round to where it began. "Reset" goes away only if turning and
  // zoom are both back at their start.
  for (let press = 0; press < 4; press++) await page.keyboard.press('r')
  await viewer(page).getByRole('button', { name: 'Zoom in' }).click({ clickCount: 2 })
  await expect(viewer(page).getByRole('button', { name: 'Reset' })).toBeHidden()

  await page.keyboard.press('Escape')
  await expect(viewer(page)).toBeHidden()
  await expect(page).toHaveURL(/\/kit\?from=list$/)
  // Closing left the open viewer in the history: one step back shows it again, the next leads to
  // the page before it was opened.
  await page.goBack()
  await expect(viewer(page)).toBeVisible()
  await page.goBack()
  await expect(viewer(page)).toBeHidden()
})

test('a link cannot make the viewer open what is no web address', async ({ page }) => {
  await page.goto('/kit?modal=media-preview&mediaType=image&mediaUrl=javascript:alert(1)')
  // Waits for the loaded page first; on a blank one the viewer would be hidden in any case.
  await expect(page.getByRole('main')).toBeVisible()
  await expect(viewer(page)).toBeHidden()
})

test('a picture whose signed address has ended is shown from a fresh one', async ({ page }) => {
  await page.route('**/old.png', (route) => route.fulfill({ status: 403 }))
  await page.route('**/attachments/att1/download-url', (route) =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { url: new URL('/favicon-48.png', page.url()).href },
    }),
  )
  // Encoded, so that the whole address stays one value within the query.
  const old = encodeURIComponent('https://files.example/old.png')
  await page.goto(`/kit?modal=media-preview&mediaType=image&mediaId=att1&mediaUrl=${old}`)
  const picture = viewer(page).getByRole('img', { name: 'Preview' })
  await expect(picture).toHaveAttribute('src', /favicon-48/)

  const touch = { pointerType: 'touch', isPrimary: true, bubbles: true, clientX: 200 }
  // A finger that goes down at 300 and up at 500 has swiped 200 pixels downwards, which closes the
  // viewer.
  await picture.dispatchEvent('pointerdown', { ...touch, clientY: 300 })
  await picture.dispatchEvent('pointerup', { ...touch, clientY: 500 })
  await expect(viewer(page)).toBeHidden()
})

test('a download is saved under its own name, and the page stays', async ({ page }) => {
  await page.goto('/kit')
  await page.getByRole('button', { name: 'Open rings.png' }).click()
  // Listens before the click, because the download may begin before the next line runs.
  const download = page.waitForEvent('download')
  await viewer(page).getByRole('button', { name: 'Download' }).click()
  expect((await download).suggestedFilename()).toMatch(/^media-\d{13}/)
  await expect(viewer(page)).toBeVisible()
})

test('of two voice notes only the one started last is heard', async ({ page }) => {
  await page.goto('/kit')
  const notes = page.getByRole('region', { name: 'VoiceNotePlayer' })
  const play = notes.getByRole('button', { name: 'Play voice message' })
  await play.first().click()
  await expect(notes.getByRole('button', { name: 'Pause voice message' })).toHaveCount(1)
  // The first note's button now says Pause, so the first "Play" is that of the other note. One
  // Pause button afterwards means that the first note stopped.
  await play.first().click()
  await expect(notes.getByRole('button', { name: 'Pause voice message' })).toHaveCount(1)
  await expect(notes.getByText('0:03')).toBeVisible()
  await expect(notes.getByText('0:11')).toBeVisible()
})
