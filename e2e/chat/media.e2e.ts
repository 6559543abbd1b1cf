/*
 * Tests how pictures, files and voice notes are shown and sent. The first tests use the /kit page
 * and its viewer, whose state lives in the address, and need no account. The last one signs Maryam
 * in and sends real uploads through a chat, with faults planted on the way. English is chosen
 * before a test starts, because the elements are found by their English names.
 */
import type { Page } from '@playwright/test'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

const viewer = (page: Page) => page.getByRole('dialog', { name: 'Preview' })

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test('a picture is opened, turned, enlarged and closed, and the address keeps the rest', async ({
  page,
}) => {
  // The from parameter belongs to the page and not to the viewer; it has to be there unchanged
  // after the viewer has closed.
  await page.goto('/kit?from=list')
  await page.getByRole('button', { name: 'Open rings.png' }).click()
  await expect(viewer(page).getByRole('button', { name: 'Close' })).toBeFocused()
  await expect(viewer(page).getByRole('img', { name: 'Preview' })).toBeVisible()

  // Two steps down reach 50%, and the third must find the floor there: the two steps up below lead
  // back to the starting size.
  for (const key of ['-', '-', '-']) await page.keyboard.press(key)
  await expect(viewer(page).getByText('50%')).toBeVisible()
  await expect(viewer(page).getByRole('button', { name: 'Zoom out' })).toBeDisabled()
  // Four turns make a full circle, which must count as not turned; otherwise Reset would still be
  // offered.
  for (let press = 0; press < 4; press++) await page.keyboard.press('r')
  await viewer(page).getByRole('button', { name: 'Zoom in' }).click({ clickCount: 2 })
  await expect(viewer(page).getByRole('button', { name: 'Reset' })).toBeHidden()

  await page.keyboard.press('Escape')
  await expect(viewer(page)).toBeHidden()
  await expect(page).toHaveURL(/\/kit\?from=list$/)
  // Closing adds a step to the history instead of taking one back. The first Back therefore shows
  // the viewer again, and the second leads to the page before it was opened.
  await page.goBack()
  await expect(viewer(page)).toBeVisible()
  await page.goBack()
  await expect(viewer(page)).toBeHidden()
})

test('a link cannot make the viewer open what is no web address', async ({ page }) => {
  await page.goto('/kit?modal=media-preview&mediaType=image&mediaUrl=javascript:alert(1)')
  // Waits for the page itself, so that the viewer is not missing merely because nothing has been
  // drawn yet.
  await expect(page.getByRole('main')).toBeVisible()
  await expect(viewer(page)).toBeHidden()
})

test('a picture whose signed address has ended is shown from a fresh one', async ({ page }) => {
  await page.route('**/old.png', (route) => route.fulfill({ status: 403 }))
  // The page's address is read when the request comes in. Read earlier it would be about:blank,
  // against which a path cannot be resolved. The header lets the page read the answer even if it
  // asks another origin.
  await page.route('**/attachments/att1/download-url', (route) =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { url: new URL('/favicon-48.png', page.url()).href },
    }),
  )
  // Encoded, so that the whole address stays one value of the query.
  const old = encodeURIComponent('https://files.example/old.png')
  await page.goto(`/kit?modal=media-preview&mediaType=image&mediaId=att1&mediaUrl=${old}`)
  const picture = viewer(page).getByRole('img', { name: 'Preview' })
  await expect(picture).toHaveAttribute('src', /favicon-48/)

  const touch = { pointerType: 'touch', isPrimary: true, bubbles: true, clientX: 200 }
  // A second finger needs a pointerId of its own, as the first keeps the default of 0. Both stay
  // at the same clientX, so the distance between them is purely vertical.
  const second = { ...touch, isPrimary: false, pointerId: 2 }
  await picture.dispatchEvent('pointerdown', { ...touch, clientY: 300 })
  await picture.dispatchEvent('pointerdown', { ...second, clientY: 400 })
  // The fingers lay 100 apart, at 300 and 400. Moving one to 500 makes that 200, twice as far,
  // hence 200%.
  await picture.dispatchEvent('pointermove', { ...second, clientY: 500 })
  await picture.dispatchEvent('pointerup', { ...second, clientY: 500 })
  await expect(viewer(page).getByText('200%')).toBeVisible()
  await picture.dispatchEvent('pointerup', { ...touch, clientY: 300 })

  // Dragged aside and pinched back, it lies in the middle again.
  await picture.dispatchEvent('pointerdown', { ...touch, clientY: 100 })
  await picture.dispatchEvent('pointermove', { ...touch, clientY: 300 })
  // The first finger has dragged the picture down by 200 and rests at 300. The second lands 200
  // away and moves to 400, which halves the distance and the size, from 200% to 100%. Reset
  // disappears only if the shift is undone as well.
  await picture.dispatchEvent('pointerdown', { ...second, clientY: 500 })
  await picture.dispatchEvent('pointermove', { ...second, clientY: 400 })
  await picture.dispatchEvent('pointerup', { ...second, clientY: 400 })
  await picture.dispatchEvent('pointerup', { ...touch, clientY: 300 })
  await expect(viewer(page).getByRole('button', { name: 'Reset' })).toBeHidden()

  await picture.dispatchEvent('pointerdown', { ...touch, clientY: 300 })
  // At its normal size a swipe down closes the viewer, here one of 200 pixels. The distance is
  // taken from where the finger landed and where it left, as no move comes between.
  await picture.dispatchEvent('pointerup', { ...touch, clientY: 500 })
  await expect(viewer(page)).toBeHidden()
})

test('a download is saved under its own name, and the page stays', async ({ page }) => {
  await page.goto('/kit')
  await page.getByRole('button', { name: 'Open rings.png' }).click()
  // Listened for before the click, since the download may begin at once.
  const download = page.waitForEvent('download')
  await viewer(page).getByRole('button', { name: 'Download' }).click()
  // The app makes up this name; it is not the name of the picture that was opened.
  expect((await download).suggestedFilename()).toMatch(/^media-\d{13}/)
  await expect(viewer(page)).toBeVisible()
})

test('of two voice notes only the one started last is heard', async ({ page }) => {
  await page.goto('/kit')
  const notes = page.getByRole('region', { name: 'VoiceNotePlayer' })
  const play = notes.getByRole('button', { name: 'Play voice message' })
  await play.first().click()
  await expect(notes.getByRole('button', { name: 'Pause voice message' })).toHaveCount(1)
  // The first note's button now reads Pause, so the same locator finds the other note. One Pause
  // button afterwards means that the first note has stopped.
  await play.first().click()
  await expect(notes.getByRole('button', { name: 'Pause voice message' })).toHaveCount(1)
  await expect(notes.getByText('0:03')).toBeVisible()
  await expect(notes.getByText('0:11')).toBeVisible()
})

/** Drawn on the page, because no file of the tests is a photo. */
async function photo(page: Page, name: string, colour: string) {
  // The function runs inside the browser and cannot see the variables out here, so the colour is
  // handed over as an argument.
  const address = await page.evaluate((colour) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 800 })
    const paint = canvas.getContext('2d') as CanvasRenderingContext2D
    paint.fillStyle = colour
    paint.fillRect(0, 0, 1200, 800)
    return canvas.toDataURL()
  }, colour)
  // toDataURL gives a PNG as "data:image/png;base64," and the content; what follows the first
  // comma is decoded.
  const buffer = Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
  return { name, mimeType: 'image/png', buffer }
}

test('photos, a document and a voice note are sent, seen and heard', async ({ page, lab }) => {
  // Init scripts run before those of the page, so this has to be added before signedIn opens one.
  // With the mark set, recording starts without an explanation first.
  await page.addInitScript(() => localStorage.setItem('quorel_mic_explained', '1'))
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, SARA))}`)
  const messages = page.getByRole('log')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // Waits for the file chooser from before the first click, because the second click is what opens
  // it.
  const pick = async (
    source: string,
    files: { name: string; mimeType: string; buffer: Buffer }[],
  ) => {
    const picker = page.waitForEvent('filechooser')
    await button('Add attachment').click()
    await button(source).click()
    await (await picker).setFiles(files)
  }

  // The eight characters of "%PDF-1.4" are the "8 B" that the sent message shows.
  const plan = { name: 'plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') }
  await pick('Document or file', [plan])
  // The first upload fails, and Retry must send the same file without picking it again.
  lab.driver.fault({ path: '/attachments/init', answer: { status: 503 } })
  await button('Send message').click()
  await expect(messages.getByText('Not sent')).toBeVisible()
  await button('Retry').click()
  await expect(messages.getByRole('link', { name: /plan\.pdf.*PDF · 8 B/ })).toBeVisible()

  lab.driver.fault({ path: '/attachments/init', answer: { status: 413 } })
  // Two files go out and a single upload is refused, so just one of them may carry the mark while
  // the message says why.
  await pick('Document or file', [plan, { ...plan, name: 'list.pdf' }])
  await button('Send message').click()
  const tooLarge = 'This file is too large to be sent.'
  await expect(messages.getByText(tooLarge)).toBeVisible()
  await expect(messages.getByRole('img', { name: tooLarge })).toHaveCount(1)
  await button('Delete').click()

  await pick('Photo library', [
    await photo(page, 'rings.png', 'teal'),
    await photo(page, 'tower.png', 'peru'),
  ])
  await button('Send message').click()
  const picture = messages.getByRole('button', { name: 'Open tower' }).getByRole('img')
  // The photo was drawn 1200 wide, so 480 shows that the chat loads a smaller copy.
  await expect(picture).toHaveJSProperty('naturalWidth', 480)

  // Only the small picture is here; the address of the large one has ended in the meantime.
  lab.driver.fault({ method: 'GET', path: /\/storage\//, answer: { status: 403 } })
  await messages.getByRole('button', { name: 'Open tower' }).click()
  const large = viewer(page).getByRole('img', { name: 'Preview' })
  // 1200 is the width of the original; 480 would mean that the viewer had stopped at the small
  // copy.
  await expect(large).toHaveJSProperty('naturalWidth', 1200)
  await viewer(page).getByRole('button', { name: 'Close' }).click()
  await expect(viewer(page)).toBeHidden()

  await button('Record voice').click()
  // Records for at least a second, so that the note has a length to show, between 0:01 and 0:09
  // below.
  await expect(page.getByRole('timer')).toHaveText(/^00:01/)
  let arrive = () => {}
  // The function given to a Promise runs at once, so arrive already releases the answer when the
  // fault is planted.
  const address = new Promise<void>((resolve) => {
    arrive = resolve
  })
  lab.driver.fault({ method: 'GET', path: /download-url$/, delay: address })
  await button('Stop recording').click()
  await button('Send').click()
  const sound = page.getByRole('slider', { name: 'Seek audio' })
  const note = messages.locator('[data-index]', { has: sound })
  await expect(note.getByText(/^0:0[1-9]$/)).toBeVisible()
  // Measured while the address of the sound is still held back, before the waveform can be drawn.
  const before = await note.boundingBox()
  await button('Play voice message').click()
  arrive()
  await expect(button('Pause voice message')).toBeVisible()
  await expect(sound.locator('canvas').first()).toBeVisible()
  // The waveform takes the place kept for it: a taller row would push the messages around it while
  // somebody reads.
  expect((await note.boundingBox())?.height).toBe(before?.height)
})
