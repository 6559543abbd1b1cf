/*
 * Follows a host from the first listing to the money: filling in the form, photos, documents for
 * staff, replies to reviews, and withdrawals. Most steps break something on purpose, such as a
 * lost answer, a double tap or a page left halfway, and then check that what was typed is still
 * there and that the service has stored the thing once. `holdAnswer` returns the function that
 * releases the answer, so a test can act while a request is pending. Photos are built byte by
 * byte, because the tests need files that carry a place.
 */
import { crc32 } from 'node:zlib'
import type { Locator, Page } from '@playwright/test'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { button, holdAnswer, openJourney, pullToRefresh } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'
import { AREA } from './peer-steps.ts'

const LISTING = '/v1/me/host'
/**
 * A marker that can be searched for. It is put into a file name, into the metadata of photos and
 * behind the end of one, and must turn up in none of the uploads.
 */
const PLACE = '35.7219N 51.3347E'

const group = (page: Page, name: string) => page.getByRole('group', { name, exact: true })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const radio = (within: Page | Locator, name: string) =>
  within.getByRole('radio', { name, exact: true })

async function pick(control: Locator, name: string, mimeType: string, buffer: Buffer) {
  // The wait for the chooser starts together with the click; awaited one after the other, the
  // event could be missed.
  const [chooser] = await Promise.all([control.page().waitForEvent('filechooser'), control.click()])
  await chooser.setFiles({ name, mimeType, buffer })
}

/** 40 by 20 as stored, from a phone that was held upright and knew where it was. */
async function photoFromPhone(page: Page, type: 'image/jpeg' | 'image/png'): Promise<Buffer> {
  const address = await page.evaluate(
    (type) =>
      Object.assign(document.createElement('canvas'), { width: 40, height: 20 }).toDataURL(type),
    type,
  )
  // A data URL has its base64 part after the comma, and that part is the picture itself without
  // metadata.
  const plain = Buffer.from(address.split(',')[1] ?? '', 'base64')
  const turned = '011200030000000100060000'
  const gps = '882500040000000100000026' + '00000000' + '0001001c0002000000110000003800000000'
  const tiff = Buffer.concat([
    Buffer.from(`4d4d002a000000080002${turned}${gps}`, 'hex'),
    Buffer.from(PLACE),
  ])
  const isJpeg = type === 'image/jpeg'
  // In a PNG the checksum covers the type of a chunk and its data, while the length counts the
  // data alone. So the type is joined on here, `crc32` takes `named`, and the length takes `tiff`.
  const named = Buffer.concat([Buffer.from(isJpeg ? 'Exif\0\0' : 'eXIf'), tiff])
  // Eight hex digits are four bytes with the highest first: 73, the length of `tiff`, becomes
  // 00000049.
  const word = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex')
  // A JPEG takes the block right after its two opening bytes, a PNG after its signature and header
  // chunk, 8 + 25 = 33 bytes. The length in a JPEG segment counts its own two bytes too: with 79
  // bytes in `named`, the word is ffe10051.
  const [at, ...exif] = isJpeg
    ? ([2, word(0xffe10002 + named.length), named] as const)
    : ([33, word(tiff.length), named, word(crc32(named))] as const)
  return Buffer.concat([plain.subarray(0, at), ...exif, plain.subarray(at)])
}

test('a family lists its home, and no photo tells where that is', async ({ page, lab }) => {
  const { peerCare } = lab.driver
  peerCare.family(ELHAM)
  // Until this answer is in, a missing `Income` row would prove nothing, because the row depends
  // on whether the family has a listing.
  const none = page.waitForResponse((answer) => answer.url().endsWith(LISTING))
  await openJourney(page, lab, ELHAM, '/settings')
  await none
  await expect(page.getByRole('button', { name: /^Income/ })).toHaveCount(0)
  await page.goto(AREA)
  await button(page, 'I can host too').click()
  const save = button(page, 'Save host profile')
  await field(page, 'Adults at home').fill('Me and my sister')
  // The double tap must add one child. Enter then adds a second, and a double tap on `Remove` must
  // take away just one, which leaves the single `Age` field that the next line needs.
  await doubleTap(button(page, 'Add a child'))
  await expect(field(page, 'Age')).toHaveCount(1)
  await button(page, 'Add a child').press('Enter')
  await doubleTap(button(page, 'Remove').first())
  await field(page, 'Age').fill('۴')
  // Leaves the form without saving; coming back has to bring up the draft.
  await button(page, 'Back').click()
  await button(page, 'I can host too').press('Enter')
  await expect(field(page, 'Adults at home')).toHaveValue('Me and my sister')
  await page.getByRole('switch', { name: 'Yard' }).click()
  await button(page, 'Mon').click()
  await radio(page.getByRole('radiogroup', { name: 'toileting' }), 'I can handle').click()

  // The start is at 16:00, as the finished page shows, so an end at 08 is out of order. Together
  // with the price in words this gives two messages, and focus goes to the group of the first.
  await page.getByLabel('To · hour').selectOption('08')
  await radio(page, 'Per hour').click()
  const price = field(page, 'Toman per hour')
  await price.fill('90 thousand')
  await save.click()
  await expect(page.getByRole('alert')).toHaveText([
    '«From» must be before «To».',
    'Enter an hourly amount.',
  ])
  await expect(group(page, 'When')).toBeFocused()
  await expect(price, 'what was not understood is still there').toHaveValue('90 thousand')
  await page.getByLabel('To · hour').selectOption('19')
  // Persian digits with a dot between the thousands: this has to be read as 90,000, not as 90.
  await price.fill('۹۰.۰۰۰')
  // The form lets this size through and the save is refused. Focus then goes to the group at
  // issue, and `Identity` stays away as long as no listing has been saved.
  await field(page, 'Size (m²)').fill('90000')
  await save.click()
  await expect(page.getByRole('alert')).toHaveText('Not saved. What you wrote is still here.')
  await expect(group(page, 'The home')).toBeFocused()
  await expect(group(page, 'The home')).toHaveAttribute('aria-invalid', 'true')
  await expect(group(page, 'Identity')).toHaveCount(0)
  await field(page, 'Size (m²)').clear()
  // Typed key by key, so the field passes through `90.` on the way. A field that turned its text
  // into a number at once would lose the dot there.
  await field(page, 'Size (m²)').pressSequentially('90.5')

  const add = button(page, 'Add photo')
  const photos = page.getByRole('group', { name: /^Photos of the home/ }).locator('img')
  const jpeg = await photoFromPhone(page, 'image/jpeg')
  await pick(add, 'yard.heic', 'image/heic', Buffer.from(PLACE))
  await expect(page.getByText("This kind of file isn't accepted.")).toBeVisible()
  await pick(add, `${PLACE}.jpg`, 'image/jpeg', jpeg)
  await expect(photos).toHaveCount(1)
  await pick(add, 'hall.png', 'image/png', await photoFromPhone(page, 'image/png'))
  await expect(photos).toHaveCount(2)

  // What is added while a save is on its way outlasts the answer.
  const answer = holdAnswer(lab, 'PUT', LISTING)
  await save.click()
  await field(page, 'About me').fill('We have a swing.')
  // This time the place stands behind the end of the picture, where removing the metadata block
  // alone would leave it.
  await pick(add, 'film.jpg', 'image/jpeg', Buffer.concat([jpeg, Buffer.from(PLACE)]))
  await expect(photos).toHaveCount(3)
  answer()
  await expect(group(page, 'Identity')).toContainText('Unverified')
  // With three photos in place, no further one can be added.
  await expect(add).toHaveCount(0)
  await expectUsableByEverybody(page)
  lab.driver.fault({ method: 'PUT', path: LISTING, lose: 'answer' })
  // The PUT gets no answer, so the next response from this address is the page reading the listing
  // back. Finding its own save there, it must show no alert.
  const truth = page.waitForResponse((read) => read.url().endsWith(LISTING))
  await save.click()
  await truth
  await expect(save).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)

  const stored = peerCare.uploadsOf(ELHAM)
  expect(peerCare.listingOf(ELHAM)).toMatchObject({
    about: 'We have a swing.',
    home: { photoRefs: stored.map(({ id }) => id) },
  })
  // Joins name and content so that one search covers both. Three results also show that the
  // refused `yard.heic` was not uploaded.
  const told = stored.map(({ filename, bytes }) => filename + Buffer.from(bytes).toString())
  expect(told.map((all) => all.includes(PLACE))).toEqual([false, false, false])

  await button(page, 'See my page').click()
  await expect(page.getByText('90,000 Toman per hour')).toBeVisible()
  await expect(page.getByRole('definition')).toContainText([
    /Me and my sister.* · one child, 4/,
    '90.5 m² · Yard',
    'Mon · 16:00–19:00',
    'toileting',
    'We have a swing.',
  ])
  await expect(button(page, 'Request care')).toHaveCount(0)
  const shown = page.locator('main img[loading=lazy]')
  // Lazy images load when they come near the view, and until then their natural size is 0.
  await shown.first().scrollIntoViewIfNeeded()
  const sizes = (all: HTMLImageElement[]) => all.map((i) => `${i.naturalWidth}×${i.naturalHeight}`)
  // Stored as 40×20 and shown as 20×40: the photos still stand upright although the place is gone
  // from them.
  await expect.poll(() => shown.evaluateAll(sizes)).toEqual(['20×40', '20×40', '20×40'])
})

test('what is no number is said at its field, and nothing is saved in its place', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  const whoIsHome = { adults: '', otherChildren: [{ age: 7 }], pets: '' }
  peerCare.host(ELHAM, { whoIsHome })
  const before = peerCare.listingOf(ELHAM)
  await openJourney(page, lab, ELHAM, `${AREA}&view=hostForm`)
  const save = button(page, 'Save host profile')
  await field(page, 'Age').fill('6 years')
  // Persian digits with a slash as the decimal mark, to be read as 6.5. The saved listing below
  // has that as `maxHours`.
  await field(page, 'Most hours per session').fill('۶/۵')
  await button(page, 'Back').click()
  await button(page, 'My host profile').click()
  await save.click()
  // The form was left and opened again, yet the text that is no number is still there, and saving
  // leads to its field instead of dropping it.
  await expect(field(page, 'Age')).toBeFocused()
  await expect(field(page, 'Age')).toHaveValue('6 years')
  await expect(field(page, 'Age')).toHaveAccessibleDescription('Write a number, such as 6.5.')
  await field(page, 'Floor').fill('همکف')
  await expect(field(page, 'Floor')).toHaveAccessibleDescription(/0 is the ground floor/)
  await expectUsableByEverybody(page)
  expect(peerCare.listingOf(ELHAM)).toEqual(before)

  // Puts back the floor as it was, so that the comparison after saving differs from `before` in
  // the age and the hours alone.
  await field(page, 'Floor').fill(String(before?.home.floor))
  await field(page, 'Age').fill('6')
  await save.click()
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible()
  expect(peerCare.listingOf(ELHAM)).toEqual({
    ...before,
    whoIsHome: { ...whoIsHome, otherChildren: [{ age: 6 }] },
    availability: { ...before?.availability, maxHours: 6.5 },
  })

  const hours = field(page, 'Most hours per session')
  await hours.fill('8')
  lab.driver.fault({ method: 'PUT', path: LISTING, answer: { status: 422 } })
  await save.click()
  await expect(page.getByRole('alert')).toBeVisible()
  const photo = holdAnswer(lab, 'POST', '/attachments/init')
  const jpeg = await photoFromPhone(page, 'image/jpeg')
  await pick(button(page, 'Add photo'), 'yard.jpg', 'image/jpeg', jpeg)
  // 6.5 is what the service already holds, so the field returns to its saved value after the
  // refused 8. Neither leaving the field nor the late photo may bring the 8 back.
  await hours.fill('6.5')
  await hours.blur()
  await expect(hours, 'taken back after a refusal').toHaveValue('6.5')
  photo()
  const photos = page.getByRole('group', { name: /^Photos of the home/ }).locator('img')
  await expect(photos).toHaveCount(1)
  await expect(hours, 'which a late photo does not undo').toHaveValue('6.5')
})

test('a host sends three documents again after a rejection', async ({ page, lab }) => {
  const { peerCare } = lab.driver
  peerCare.host(ELHAM)
  peerCare.review(ELHAM, 'identity', 'rejected', { reason: 'تار است' })
  peerCare.review(ELHAM, 'credential', 'verified', { discretionary: true })
  await signedIn(page, lab, ELHAM)
  await page.goto(`${AREA}&view=hostForm`)
  const identity = group(page, 'هویت')
  const row = (name: string) => identity.getByRole('button', { name })
  const send = row('ارسال برای بررسی')
  // Made in the page: handing it ten megabytes would take longer than all the rest.
  const certificate = (bytes: number, type = 'application/pdf') =>
    identity
      .locator('input[type=file]')
      .last()
      .evaluate(
        (input, { bytes, type }) => {
          // A file input takes a `FileList`, which a script gets from a `DataTransfer`. Setting it
          // from a script fires no event, so `change` is sent by hand.
          const picked = new DataTransfer()
          picked.items.add(new File([new Uint8Array(bytes)], 'clearance', { type }))
          Object.assign(input, { files: picked.files })
          input.dispatchEvent(new Event('change', { bubbles: true }))
        },
        { bytes, type },
      )
  await expect(identity).toContainText(/تأیید نشد · .+ · دلیل: .تار است/)
  await expect(group(page, 'مدرک')).toContainText('کورل تأیید کرده است')
  await pick(row('عکس کارت ملی'), 'card.jpg', 'image/jpeg', Buffer.from('card'))
  await pick(row('عکس خودتان'), 'selfie.jpg', 'image/jpeg', Buffer.from('selfie'))
  // Two of the three documents are chosen; sending is possible once the third is there.
  await expect(send).toBeDisabled()

  await certificate(4, 'text/plain')
  await send.click()
  await expect(identity.getByRole('alert')).toHaveText('فقط عکس و PDF پذیرفته می‌شود.')
  // One byte above the limit of 10 MB. The check below finds no uploads, so the third document is
  // judged before the first two go out.
  await certificate(10 * 1024 * 1024 + 1)
  await send.click()
  await expect(identity.getByRole('alert')).toHaveText('این فایل بیشتر از ۱۰ مگابایت است.')
  expect(peerCare.uploadsOf(ELHAM)).toEqual([])
  await certificate(4)
  lab.driver.fault({ method: 'POST', path: /verification$/, answer: { status: 500 } })
  await send.click()
  await expect(identity.getByRole('alert')).toContainText('record-500')
  await expectUsableByEverybody(page)

  lab.driver.fault({ method: 'POST', path: /verification$/, lose: 'answer' })
  await doubleTap(send)
  await expect(identity).toContainText('در حال بررسی')
  await expect(identity.getByRole('status')).toContainText('فرستاده شد.')
  const sent = peerCare.uploadsOf(ELHAM)
  // Still three uploads after a failed attempt, a lost answer and a double tap: a new attempt has
  // to reuse the files already uploaded. They are private, and the record refers to them in this
  // order.
  expect(sent).toMatchObject(
    ['card.jpg', 'selfie.jpg', 'clearance'].map((filename) => ({ filename, isPublic: 0 })),
  )
  expect(peerCare.verificationsOf(ELHAM)[0]?.documentRefs).toBe(
    JSON.stringify(sent.map(({ id }) => id)),
  )

  // A page that has not heard of them offers to send them once more.
  lab.driver.fault({ method: 'GET', path: /verification$/, answer: { status: 200, body: [] } })
  await page.reload()
  await pick(row('عکس کارت ملی'), 'card.jpg', 'image/jpeg', Buffer.from('card'))
  await pick(row('عکس خودتان'), 'selfie.jpg', 'image/jpeg', Buffer.from('selfie'))
  await certificate(4)
  // The service already has a request under review. The page must take over that state and still
  // say that the files chosen now have not been sent.
  await send.click()
  await expect(identity).toContainText('در حال بررسی')
  await expect(identity.getByRole('alert')).toContainText(
    'آنچه الان اینجاست هنوز فرستاده نشده است.',
  )
})

test('a host replies to a review, and the family reads it', async ({ page, lab, openDevice }) => {
  const { peerCare } = lab.driver
  const { id, hostUid } = peerCare.addWindow(MARYAM, ELHAM, { status: 'completed' })
  peerCare.rate(id, 'seeker', 4, 'Nika came home calm.')
  const address = `${AREA}&view=host&uid=${hostUid}`
  const family = await openDevice()
  await openJourney(family, lab, MARYAM, address)
  await expect(family.getByRole('article')).toContainText('Nika came home calm.')
  await expect(button(family, 'Reply')).toHaveCount(0)
  await button(family, 'Request care').click()
  await expect(button(family, 'Send request')).toBeVisible()
  await family.goBack()

  await openJourney(page, lab, ELHAM, address)
  await button(page, 'Reply').click()
  // Blanks alone do not count as a reply.
  await field(page, 'Your reply, once').fill('  ')
  await expect(button(page, 'Send reply')).toBeDisabled()
  await field(page, 'Your reply, once').fill('She is welcome.')
  // Leaves the page with the reply half done. The check that the button is hidden makes sure the
  // page has really changed before going back.
  await jumpTo(page, '/settings')
  await expect(button(page, 'Send reply')).toBeHidden()
  await page.goBack()
  await expect(field(page, 'Your reply, once')).toHaveValue('She is welcome.')
  await expectUsableByEverybody(page)
  // A second tab of the same context shares the sign-in. It holds another draft while the first
  // tab sends, so its refresh meets a review that has a reply already.
  const tab = await page.context().newPage()
  await tab.goto(address)
  await button(tab, 'Reply').click()
  await field(tab, 'Your reply, once').fill('Any time')
  lab.driver.fault({ method: 'POST', path: /:reply$/, lose: 'answer' })
  await doubleTap(button(page, 'Send reply'))
  await expect(page.getByRole('article')).toContainText("Host's replyShe is welcome.")
  await expect(button(page, 'Reply')).toHaveCount(0)
  await pullToRefresh(tab)
  await expect(tab.getByRole('article')).toContainText('She is welcome.')
  await expect(field(tab, 'Your reply, once')).toHaveValue('Any time')
  await expect(tab.getByRole('alert')).toContainText('What stands here now is not sent yet.')

  // A need the page has no words for, 200 letters without a break. It has to wrap within the width
  // of the screen; `as never` gets it past the type of the known needs.
  const unknownNeed = 'x'.repeat(200)
  peerCare.host(ELHAM, { listingPaused: true, cannotHandle: [unknownNeed as never] })
  await pullToRefresh(family)
  await expect(family.getByRole('article')).toContainText('She is welcome.')
  await expect(button(family, 'Request care')).toBeDisabled()
  expect((await family.getByText(unknownNeed).boundingBox())?.width).toBeLessThan(390)
  // The refresh fails, and the page already shown has to remain, with its review still open to a
  // report.
  lab.driver.fault({ path: /\/v1\/hosts\//, answer: { status: 500 } })
  await pullToRefresh(family, '**/v1/hosts/*')
  await button(family, 'Report').click()
  await family.getByRole('textbox').fill('It names my child.')
  lab.driver.fault({ method: 'POST', path: /:report$/, answer: { status: 500 } })
  await button(family, 'Send report').click()
  await expect(family.getByText(/^We can't tell yet/)).toBeVisible()
  // Changes the text after the unclear answer. The report stored at the end has the exclamation
  // mark, so the new text is what was sent.
  await family.getByRole('textbox').press('!')
  // Held so that the page can be left while the report is under way. On return the button is still
  // disabled, which keeps a second report from going out.
  const letThrough = holdAnswer(lab, 'POST', /:report$/)
  await button(family, 'Send report').click()
  await jumpTo(family, '/settings')
  await expect(button(family, 'Send report')).toBeHidden()
  await family.goBack()
  await expect(button(family, 'Send report')).toBeDisabled()
  letThrough()
  await expect(family.getByText('Reported. Thank you.')).toBeVisible()
  expect(peerCare.reportedReviews()).toMatchObject([{ reason: 'It names my child.!' }])
})

test('a host is paid, once for each request', async ({ page, lab }) => {
  const { peerCare, finance } = lab.driver
  peerCare.addWindow(MARYAM, ELHAM, { status: 'completed', priceToman: 600_000 })
  const amounts = () => finance.incomeOf(ELHAM).withdrawals.map((one) => one.amountToman)
  const amount = field(page, 'Amount (Toman)')
  const request = button(page, 'Request')
  const alert = page.getByRole('alert')
  const rows = page.getByRole('region', { name: 'Withdrawals' }).getByRole('listitem')
  // `alert` has to match a single element here, so a second message on the page would fail this
  // check as well.
  async function expectRefusal(typed: string, text: string) {
    await amount.fill(typed)
    await request.click()
    await expect(alert).toHaveText(text)
  }

  await openJourney(page, lab, ELHAM, '/settings')
  lab.driver.fault({ path: /\/me\/income$/, answer: { status: 500 } })
  await page.getByRole('button', { name: /^Income/ }).click()
  await expect(alert).toHaveText('Your income could not be loaded.')
  await button(page, 'Try again').press('Enter')
  await expect(page.getByRole('region', { name: 'Care windows' })).toContainText(
    'Gross 600,000 Toman · Quorel commission 60,000 Toman · Net 540,000 Toman',
  )
  await expectRefusal('200,000', 'Register a SHEBA first.')
  await button(page, 'Save SHEBA').click()
  // Has the right length but the wrong check digits. The later one mixes small letters, Persian
  // digits, a hyphen and spaces, and has to be accepted.
  await field(page, 'SHEBA').fill('IR06 2960 0000 0010 0324 2000 02')
  await field(page, 'SHEBA').press('Enter')
  await expect(alert.first()).toContainText('This does not look like a valid SHEBA.')
  await expectUsableByEverybody(page)
  await field(page, 'SHEBA').fill('ir۰۶ 2960-0000 0010 0324 2000 01')
  lab.driver.fault({ method: 'PUT', path: /payout-account$/, lose: 'answer' })
  await button(page, 'Save SHEBA').click()
  await expect(page.getByText('SHEBA saved.')).toBeVisible()
  await expect(page.getByText('SHEBA ending in 0001')).toBeVisible()
  await expect(amount).toHaveValue('200,000')
  await expectRefusal('1,500', 'Below the minimum withdrawal.')
  // The new window adds 50,000 less a tenth, 45,000, to the 540,000 from before: 585,000. 600,000
  // is still too much, and the refusal brings the new balance onto the page.
  peerCare.addWindow(MARYAM, ELHAM, { status: 'completed', priceToman: 50_000 })
  await expectRefusal('۶۰۰۰۰۰', 'More than your withdrawable balance.')
  await expect(page.getByRole('main')).toContainText('Withdrawable585,000 Toman')

  const withdrawal = { method: 'POST', path: /withdrawals$/ }
  await amount.fill('100000')
  lab.driver.fault({ ...withdrawal, lose: 'answer' })
  // With the POST unanswered, the page reads the income to find out what happened. While that is
  // held too, the button must stay disabled, or the same amount could be asked for twice.
  const tellTruth = holdAnswer(lab, 'GET', /\/me\/income$/)
  const asked = page.waitForRequest(/\/me\/income$/)
  await doubleTap(request)
  await asked
  await expect(button(page, 'Requesting…')).toBeDisabled()
  tellTruth()
  await expect(amount).toHaveValue('')
  await expect(rows).toHaveText([/^100,000 Toman.*Pending$/])

  // The earlier one, of the same amount, is not taken for it, and nothing is sent again meanwhile.
  lab.driver.fault({ ...withdrawal, answer: { status: 502 } })
  // Keeps the request that was answered with 502, so that it can be delivered later.
  const givenUp = page.waitForRequest(/withdrawals$/)
  await amount.fill('100000')
  await request.click()
  await expect(alert).toContainText("We can't tell yet")
  // The amount is locked while its fate is unknown. Enter makes the page look again, and the
  // service still has a single withdrawal afterwards.
  await expect(amount).not.toBeEditable()
  await amount.press('Enter')
  await expect(request).toBeEnabled()
  await expect(alert).toContainText("We can't tell yet")
  expect(amounts()).toEqual([100_000])
  // It reaches the service after all, and is refused by staff before anybody has looked for it.
  await jumpTo(page, '/settings')
  await expect(amount).toBeHidden()
  await page.request.fetch(await givenUp)
  finance.decide(ELHAM, 'rejected', 'The account is closed')
  await page.getByRole('button', { name: /^Income/ }).click()
  await expect(rows.first()).toContainText('The account is closedRejected')
  // A refused withdrawal has still been found, so the question is settled and the field is free
  // for a new amount.
  await expect(amount).toHaveValue('')
  await expect(amount).toBeEditable()
  expect(amounts()).toEqual([100_000, 100_000])
})

test('the way to the income moves no row of the settings when it comes late', async ({
  page,
  lab,
}) => {
  const arrive = holdAnswer(lab, 'GET', /\/me\/host$/)
  await openJourney(page, lab, MARYAM, '/settings')
  const rows = page.getByRole('main').getByRole('button')
  const names = () => rows.evaluateAll((all) => all.map((row) => row.textContent))
  await expect(rows.last()).toContainText('About')
  // A dash marks a row whose value is still to come. Names noted before that would differ later
  // for a reason of their own.
  await expect(rows.filter({ hasText: '—' }), 'what each row says has come').toHaveCount(0)
  const before = await names()
  arrive()
  await expect(rows.last()).toContainText('Income')
  // Leaves out the last row, the late `Income`; the others must have kept text and order.
  expect((await names()).slice(0, -1)).toEqual(before)

  await jumpTo(page, '/support')
  await expect(rows.last()).not.toContainText('Income')
  await page.goBack()
  // On return the answer is known from the start, so `Income` can stand in its place above
  // `About`, where nothing has to move.
  await expect(rows.last()).toContainText('About')
  await expect(page.getByRole('button', { name: /^Income/ })).toBeVisible()
})
