import type { Page } from '@playwright/test'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { sentTo } from '../peer-care/peer-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'
import { button, gallery, holdAnswer, openJourney, pullToRefresh } from './home-steps.ts'

const thumbs = (page: Page) => gallery(page).getByRole('button', { name: /^Photo of/ })

/** Picks a picture that is red, with a blue square at its right end. */
async function pickPhoto(page: Page, side = 40): Promise<void> {
  const drawn = await page.evaluate((height) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: height * 2, height })
    const context = canvas.getContext('2d') as CanvasRenderingContext2D
    for (const [place, colour] of ['red', 'blue'].entries()) {
      context.fillStyle = colour
      context.fillRect(place * height, 0, height, height)
    }
    return canvas.toDataURL().replace(/.*,/, '')
  }, side)
  await pickFile(page, 'our street.png', 'image/png', Buffer.from(drawn, 'base64'))
}

async function pickFile(page: Page, name: string, mimeType: string, buffer: Buffer) {
  const picker = page.waitForEvent('filechooser')
  await button(page, 'Add a photo').click()
  await (await picker).setFiles({ name, mimeType, buffer })
}

test('photos are cropped, chosen as the main one, moved and deleted', async ({ page, lab }) => {
  const nika = lab.driver.child(MARYAM)
  const ids = () => nika.photos().map(({ id }) => id)
  const uploads = sentTo(page, /attachments\/init$/)
  await openJourney(page, lab, MARYAM)
  // This browser cannot read it, and so cannot take the place out of it.
  await pickFile(page, 'our street.heic', 'image/heic', Buffer.from('35.7219N 51.3347E'))
  await expect(page.getByRole('alert')).toContainText("This kind of file isn't accepted.")
  await expect(button(page, 'Add a photo')).toBeFocused()
  await pickPhoto(page, 1700)
  await page.getByRole('slider').press('End')
  await expectUsableByEverybody(page)
  // The browser sends it again by itself.
  lab.driver.fault({ method: 'POST', path: /\/photos$/, lose: 'connection' })
  await button(page, 'Send').click()
  await expect(gallery(page)).toContainText('4 of 10')
  expect(ids()).toHaveLength(4)
  const added = thumbs(page).last().getByRole('img')
  const sent = await added.evaluate(async ({ src }: HTMLImageElement) => {
    const file = await (await fetch(src, { cache: 'no-store' })).blob()
    const picture = await createImageBitmap(file)
    const context = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D
    context.drawImage(picture, 0, 0)
    const [, , blue = 0] = context.getImageData(20, 20, 1, 1).data
    return [file.type, picture.width, picture.height, blue > 200]
  })
  expect(sent).toEqual(['image/jpeg', 1600, 1600, true])
  expect(uploads).toMatchObject([{ filename: 'photo.jpg' }])

  const [first, second, third, fourth] = ids()
  await thumbs(page).nth(1).click()
  await button(page, 'Make this the main photo').click()
  await expect(thumbs(page).nth(1)).toHaveAccessibleName(/Main photo/)

  lab.driver.fault({ method: 'GET', path: /\/photos$/, answer: { status: 500 }, times: 2 })
  const letThrough = holdAnswer(lab, 'PUT', /:order$/)
  await button(page, 'Move later').click()
  await expect(page.locator(':focus')).toHaveCount(0)
  letThrough()
  await expect(button(page, 'Move later')).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(thumbs(page).last()).toHaveAttribute('aria-pressed', 'true')
  await expect(button(page, 'Move later')).toBeDisabled()
  expect(ids()).toEqual([first, third, fourth, second])

  await button(page, 'Delete').click()
  const question = page.getByRole('alertdialog', { name: 'Delete this photo?' })
  await expectUsableByEverybody(page)
  await question.getByRole('button', { name: 'Delete' }).click()
  await expect(question).toBeHidden()
  await expect(thumbs(page).first()).toHaveAccessibleName(/Main photo/)
  expect(ids()).toEqual([first, third, fourth])

  nika.addPhotos(7)
  await pickPhoto(page)
  await button(page, 'Send').click()
  await expect(page.getByRole('alert')).toHaveText('No more than 10 photos.')
  await expect(gallery(page)).toContainText('10 of 10')
  await expect(button(page, 'Add a photo')).toBeDisabled()
})

test('leaving while a photo is sent asks first, and no tap is lost', async ({ page, lab }) => {
  await openJourney(page, lab, ELHAM)
  const question = page.getByRole('alertdialog', { name: 'The photo is still sending' })
  const medication = page.getByRole('button', { name: /^Medication/ })
  async function startSending() {
    const letThrough = holdAnswer(lab, 'POST', '/attachments/init')
    await pickPhoto(page)
    await button(page, 'Send').click()
    await expect(page.getByText('Sending… please wait.')).toBeVisible()
    return letThrough
  }

  let letThrough = await startSending()
  expect(await isHeld(page)).toBe(true)
  await medication.click()
  await question.getByRole('button', { name: 'Stay' }).press('Enter')
  await expect(question).toBeHidden()
  await medication.press('Enter')
  await expect(question).toBeVisible()
  await expect(page).toHaveURL('/journey')
  letThrough()
  await expect(page, 'the move that was held').toHaveURL('/journey?section=medication')
  expect(await isHeld(page)).toBe(false)
  await button(page, 'Back').click()

  letThrough = await startSending()
  await medication.click()
  await expect(question).toBeVisible()
  await page.evaluate(() => history.back())
  await expect(question, 'a step back closes what lies on top').toBeHidden()
  await expect(page).toHaveURL('/journey')
  await medication.click()
  await expect(question).toBeVisible()
  lab.driver.fault({ method: 'POST', path: /\/photos$/, answer: { status: 403 } })
  letThrough()
  await expect(page.getByRole('alert'), 'a failure is not left unseen').toContainText('record-403')
  await expect(page).toHaveURL('/journey')

  letThrough = await startSending()
  await page.evaluate(() => history.back())
  await question.getByRole('button', { name: 'Leave' }).press('Enter')
  await expect(page).toHaveURL('/journey?section=medication')
  letThrough()
  await expect.poll(() => lab.driver.child(ELHAM).photos()).toHaveLength(2)
})

test('a photo that did not arrive comes with a refresh, and another never stands in for it', async ({
  page,
  lab,
}) => {
  const arad = lab.driver.child(ELHAM)
  arad.addPhotos(1)
  let isCut = true
  await page.route('**/*', (route) =>
    isCut && route.request().resourceType() === 'image' ? route.abort() : route.fallback(),
  )
  await openJourney(page, lab, ELHAM)
  const face = page.getByRole('main').locator('header').getByRole('img')
  await expect(thumbs(page).locator('svg[role=img]')).toBeVisible()
  isCut = false
  await pullToRefresh(page)
  await expect(thumbs(page).locator('img')).not.toHaveJSProperty('naturalWidth', 0)
  await expect(face).toBeVisible()

  lab.driver.fault({ path: /\/download-url$/, answer: { status: 404 }, times: 99 })
  arad.addPhotos(1)
  await pullToRefresh(page)
  await thumbs(page).nth(1).click()
  await button(page, 'Make this the main photo').click()
  await expect(thumbs(page).nth(1)).toHaveAccessibleName(/Main photo/)
  await expect(face).toHaveCount(0)
})
