/*
 * Checks the sheet of details of a chat and what opens from it: muting, blocking, reporting, the
 * search in messages and the gallery of shared media. Most tests enter through `openDetails`, as
 * Maryam looking at Sara; those about the gallery and group settings name the sheet in the address
 * instead. `sheet` means the last dialog in the document, and `button` searches there, so both
 * follow along as one sheet opens over another. Faults refuse, delay or lose a request or its
 * answer, and the tests then compare what the page claims with what the service did. `call` and
 * `lab.driver` act from outside the page.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

const NAME = 'سارا کاویانی'

/**
 * The last dialog is looked up with each use. A locator kept in a constant can therefore point
 * into another sheet later, once one has opened or closed. Questions with the role `alertdialog`
 * are not found by it.
 */
const sheet = (page: Page) => page.getByRole('dialog').last()
const button = (page: Page, name: string) => sheet(page).getByRole('button', { name })

/** Maryam looks at what there is about Sara. */
async function openDetails(page: Page, lab: Lab): Promise<void> {
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, SARA))}`)
  await page.getByTitle('جزئیات گفت‌وگو').click()
  await expect(sheet(page).getByRole('heading', { name: NAME })).toBeVisible()
}

/** Calls a service as somebody's other device does. */
async function call(lab: Lab, phone: string, address: string, body?: object) {
  const { access_token } = lab.driver.signIn(phone)
  const headers = { Authorization: `Bearer ${access_token}`, 'Content-Type': 'application/json' }
  const method = body ? 'POST' : 'GET'
  // For a GET `body` is undefined, and `JSON.stringify` leaves it so; `fetch` would throw if a GET
  // carried a body.
  const response = await lab.fetch(address, { method, headers, body: JSON.stringify(body) })
  expect(response.ok).toBe(true)
  // Read as text first, since an empty answer is allowed here and would make `response.json()`
  // throw.
  const text = await response.text()
  return text ? JSON.parse(text) : null
}

test('a conversation is muted for a while', async ({ page, lab }) => {
  await openDetails(page, lab)
  // The selector takes in every role that ends in "dialog", so `alertdialog` as well.
  await expectUsableByEverybody(page, '[role$=dialog]')
  await button(page, 'بی‌صدا کردن اعلان‌ها').click()
  await expectUsableByEverybody(page, '[role$=dialog]')
  const { delay, arrive } = heldAnswer()
  // The answer is held until `arrive()`, so that the button can be looked at while the request is
  // under way.
  lab.driver.fault({ method: 'PUT', path: '/mute', delay, answer: { status: 500 } })
  await button(page, '۸ ساعت').press('Enter')
  await expect(button(page, '۸ ساعت')).toBeDisabled()
  // Another window is looked at meanwhile.
  await button(page, '۸ ساعت').dispatchEvent('focusout')
  await expect(button(page, '۸ ساعت'), 'the keyboard keeps its place').toBeFocused()
  arrive()
  // A status of 500 leaves open whether the change was made, and the page says just that instead
  // of calling it a failure.
  await expect(page.getByText('هنوز معلوم نیست')).toBeVisible()
  // Here the service does mute, but its answer gets lost. The sheet has to show the new state all
  // the same.
  lab.driver.fault({ method: 'PUT', path: '/mute', lose: 'answer' })
  await button(page, '۸ ساعت').click()
  const isMuted = sheet(page).getByText('اعلان‌ها بی‌صداست')
  await expect(isMuted).toBeVisible()
  const row = button(page, 'بی‌صدا کردن اعلان‌ها')
  // Eight hours on can be the next day, hence the optional «فردا»: from 10:00 it is 18:00 today,
  // from 20:00 it is 04:00 tomorrow. The digits are Persian.
  await expect(row).toContainText(/تا (فردا )?ساعت [۰-۹]{2}:[۰-۹]{2}/)
  await row.click()
  await button(page, 'روشن کردن دوبارهٔ اعلان‌ها').click()
  await expect(isMuted).toBeHidden()
  await expect(row).toContainText('خاموش')
})

test('a step back closes one thing after the other before it leaves the chat', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  // Starts from the list and not through `openDetails`, because the last step back needs the list
  // as the entry before the chat.
  await page.goto('/')
  await page.getByRole('button', { name: NAME }).click()
  await page.getByTitle('جزئیات گفت‌وگو').click()
  await button(page, 'جست‌وجو در گفت‌وگو').click()
  const search = sheet(page).getByRole('textbox')
  await expect(search).toBeVisible()
  await page.goBack()
  await expect(search).toBeHidden()
  await button(page, 'مسدود کردن').click()
  const question = page.getByRole('alertdialog')
  await expect(question).toBeVisible()
  await page.goBack()
  await expect(question).toBeHidden()
  // The question has a role of its own, so this finds the details, which must have stayed open
  // beneath it.
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  // Closing the details used up a step, but the chat is still open; only the next step leaves it.
  await expect(page).toHaveURL(/\/chat\//)
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('blocked and unblocked is who the service says is', async ({ page, lab, openDevice }) => {
  await openDetails(page, lab)
  // Sara counts as online as long as this second device is open, which the end of the test uses by
  // closing it.
  const other = await openDevice()
  await signedIn(other, lab, SARA)
  await other.goto('/')
  const isOnline = sheet(page).getByText('آنلاین')
  await expect(isOnline).toBeVisible()

  const isBlocked = sheet(page).getByText(`شما ${NAME} را مسدود کرده‌اید`)
  const row = button(page, `مسدود کردن ${NAME}`)
  const block = async () => {
    await row.click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'مسدود کردن' }).click()
  }
  // The request never reaches the service, so nobody is blocked. The page must not claim it while
  // it waits, nor after it has given up.
  lab.driver.fault({ event: 'chat:block-user', lose: 'request' })
  await block()
  await expect(row).toBeDisabled()
  await expect(isBlocked).toBeHidden()
  // Brings the page to the end of its waiting without waiting really; the row can then be used
  // again.
  await page.clock.fastForward(15_000)
  await expect(row).toBeEnabled()
  await expect(isBlocked).toBeHidden()

  await block()
  await expect(isBlocked).toBeVisible()
  await expect(isOnline).toBeHidden()

  // A plain refusal: the fault is used up by it, Sara stays blocked, and the second click goes
  // through.
  lab.driver.fault({ event: 'chat:unblock-user', answer: { ok: false, message: 'Not now' } })
  await button(page, 'رفع مسدودی').click()
  await expect(page.getByText('انجام نشد. لطفاً دوباره تلاش کنید.')).toBeVisible()
  await expect(isBlocked).toBeVisible()
  await button(page, 'رفع مسدودی').click()
  await expect(page.getByText('رفع مسدودی شد')).toBeVisible()
  // She was connected all the time; only the block kept it from being shown.
  await expect(isOnline).toBeVisible()
  await other.close()
  await expect(sheet(page).getByText(/^آخرین بازدید امروز ساعت/)).toBeVisible()
  await button(page, 'بستن').click()
  await expect(page.getByRole('textbox')).toBeVisible()
})

test('a report ends as it does, though its sheet was closed', async ({ page, lab }) => {
  await openDetails(page, lab)
  const open = () => button(page, `گزارش تخلف ${NAME}`).click()
  // Made once but looked up each time. When the report is closed the last dialog is the details,
  // which has no such field, so `words` is then hidden.
  const words = sheet(page).getByRole('textbox')
  // Closes the sheet while the answer is still held. Without `answer` the fault merely delays, and
  // the service replies as usual.
  async function sendAndLeave(answer?: { status: number }) {
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ path: '/reports', delay, answer })
    await button(page, 'ارسال گزارش').click()
    await page.keyboard.press('Escape')
    // The answer may arrive only after the sheet is really gone, otherwise the test would show
    // nothing about a closed one.
    await expect(words).toBeHidden()
    arrive()
  }
  await open()
  await sheet(page).getByRole('radio', { name: 'چیز دیگری' }).check()
  await words.fill('هر شب می‌نویسد')
  await sendAndLeave({ status: 500 })
  // The notice names the person, since by now no sheet tells what it is about.
  await expect(page.getByText(`گزارش تخلف ${NAME}: هنوز معلوم نیست`)).toBeVisible()
  await open()
  // As nobody knows whether the report arrived, its words are kept for another attempt. After a
  // report that did arrive the form starts afresh, as the last check shows.
  await expect(words).toHaveValue('هر شب می‌نویسد')
  await sendAndLeave()
  await expect(page.getByText('گزارش فرستاده شد')).toBeVisible()
  await open()
  await expect(sheet(page).getByRole('radio', { name: 'چیز دیگری' })).not.toBeChecked()
})

test('who is reported can be blocked at once', async ({ page, lab }) => {
  await openDetails(page, lab)
  await button(page, `گزارش تخلف ${NAME}`).click()
  const submit = button(page, 'ارسال گزارش')
  // Nothing can be sent before a reason has been chosen.
  await expect(submit).toBeDisabled()
  await sheet(page).getByRole('radio', { name: 'چیز دیگری' }).check()
  await sheet(page).getByRole('textbox').fill('هر شب می‌نویسد')
  await sheet(page).getByRole('checkbox').check()
  await expectUsableByEverybody(page, '[role$=dialog]')

  // A refused report leaves the words in place, and the sheet open for another attempt.
  lab.driver.fault({ path: '/reports', answer: { status: 400 } })
  await submit.click()
  await expect(page.getByText('مشکلی پیش آمد')).toBeVisible()
  await expect(sheet(page).getByRole('textbox')).toHaveValue('هر شب می‌نویسد')
  lab.driver.fault({ path: '/reports', lose: 'answer' })
  await submit.click()
  // With the answer lost, the blocking that was asked for along with the report did not take
  // place, and the page says so. Sending again completes it.
  await expect(page.getByText(`${NAME} همراه آن مسدود نشد`)).toBeVisible()
  await submit.click()
  await expect(sheet(page).getByText(`${NAME} هم مسدود شد`)).toBeVisible()
  // Asks the service itself, so that the block is proved by more than the words on the page.
  const { blocked } = await call(lab, MARYAM, `${lab.config.apiBaseUrl}/chat-v2/blocks`)
  expect(blocked[0], 'the newest').toMatchObject({ userId: lab.driver.person(SARA).uid })

  await button(page, 'تمام').click()
  await expect(sheet(page).getByText(`شما ${NAME} را مسدود کرده‌اید`)).toBeVisible()
  await button(page, `گزارش تخلف ${NAME}`).click()
  await expect(sheet(page).getByRole('radio', { name: 'چیز دیگری' })).not.toBeChecked()
})

test('a search leads to messages far back', async ({ page, lab }) => {
  const chat = lab.driver.direct(MARYAM, SARA)
  const sara = lab.driver.as(SARA)
  for (let count = 0; count < 160; count++) {
    // `count % 75` is 0 for 0, 75 and 150, so three of the 160 messages contain the word. The one
    // with a link, sent last, makes four.
    sara.send(chat, count % 75 ? `خط ${count}` : `انار شمارهٔ ${count}`)
  }
  sara.send(chat, 'انار: https://example.com/anar')
  await openDetails(page, lab)
  await button(page, 'جست‌وجو در گفت‌وگو').click()
  const field = sheet(page).getByRole('textbox')
  await expect(field).toBeFocused()
  await field.fill('انار')
  await expect(sheet(page).getByText('۴ نتیجه')).toBeVisible()
  await expectUsableByEverybody(page, '[role$=dialog]')
  await sheet(page).getByRole('tab', { name: 'لینک‌ها' }).click()
  await expect(sheet(page).getByText('۱ نتیجه')).toBeVisible()
  await sheet(page).getByRole('tab', { name: 'همه' }).click()
  await button(page, 'انار شمارهٔ 150').click()

  const message = (text: string) => page.getByRole('log').getByText(text, { exact: true })
  await expect(message('انار شمارهٔ 150')).toBeInViewport()
  // Results are counted from the newest: the link is the first, number 150 the second, then 75 and
  // 0. After two steps there is nothing older, and the button is disabled.
  await expect(page.getByText('۲ از ۴')).toBeVisible()
  const older = page.getByRole('button', { name: 'نتیجهٔ قدیمی‌تر' })
  await older.click()
  await expect(message('انار شمارهٔ 75')).toBeInViewport()
  await older.click()
  await expect(message('انار شمارهٔ 0')).toBeInViewport()
  await expect(older).toBeDisabled()
  await page.getByRole('button', { name: 'بستن جست‌وجو' }).click()
  await expect(older).toBeHidden()
})

test('no match is too far back, and the bar says that it is on its way', async ({ page, lab }) => {
  const chat = lab.driver.direct(MARYAM, SARA)
  for (let count = 0; count < 900; count++) {
    // Only 0 is falsy, so the match is the very first message, with 899 after it.
    lab.driver.as(SARA).send(chat, count ? `خط ${count}` : 'انار دور')
  }
  await openDetails(page, lab)
  await button(page, 'جست‌وجو در گفت‌وگو').click()
  await sheet(page).getByRole('textbox').fill('انار')
  const { delay, arrive } = heldAnswer()
  await expect(button(page, 'انار دور')).toBeVisible()
  // `beforeSeq` limits the fault to reading older messages. It is set after the result is listed,
  // and hits the way to the match.
  lab.driver.fault({ path: '/messages', query: 'beforeSeq', answer: { status: 500 } })
  await button(page, 'انار دور').click()
  const retry = page.getByRole('button', { name: 'تلاش دوباره' })
  await expect(retry).toBeVisible()
  lab.driver.fault({ path: '/messages', query: 'beforeSeq', delay })
  await retry.click()
  const bar = page.getByText('۱ از ۱')
  // The locator matches part of a text, so it still finds the bar when words about the progress
  // are added. The last check compares the whole text, and so proves that they are gone.
  await expect(bar).toContainText('در حال')
  arrive()
  await expect(page.getByRole('log').getByText('انار دور')).toBeInViewport()
  await expect(bar).toHaveText('۱ از ۱')
})

test('a match that has gone since is owned up to', async ({ page, lab }) => {
  const conversationId = lab.driver.direct(MARYAM, SARA)
  const messageId = lab.driver.as(SARA).send(conversationId, 'انار دور')
  for (let count = 0; count < 150; count++) lab.driver.as(SARA).send(conversationId, `خط ${count}`)
  await openDetails(page, lab)
  await button(page, 'جست‌وجو در گفت‌وگو').click()
  await sheet(page).getByRole('textbox').fill('انار')
  await expect(button(page, 'انار دور')).toBeVisible()
  // Deleted only once the result is on the screen: the sheet goes on offering a message that
  // Maryam no longer has.
  lab.driver.as(MARYAM).act('chat:delete', { conversationId, messageId, scope: 'me' })
  await button(page, 'انار دور').click()
  await expect(page.getByText('این پیام را نمی‌توان نشان داد')).toBeVisible()
})

test('who writes while a match is on its way stays with what they wrote', async ({ page, lab }) => {
  const chat = lab.driver.direct(MARYAM, SARA)
  for (let count = 0; count < 150; count++) {
    lab.driver.as(SARA).send(chat, count ? `خط ${count}` : 'انار دور')
  }
  await openDetails(page, lab)
  await button(page, 'جست‌وجو در گفت‌وگو').click()
  await sheet(page).getByRole('textbox').fill('انار')
  const { delay, arrive } = heldAnswer()
  await expect(button(page, 'انار دور')).toBeVisible()
  lab.driver.fault({ path: '/messages', query: 'beforeSeq', delay })
  await button(page, 'انار دور').click()
  // `exact` keeps out fields whose names merely contain this word.
  await page.getByRole('textbox', { name: 'پیام', exact: true }).fill('شب بخیر')
  await page.getByRole('button', { name: 'ارسال پیام' }).click()
  const written = page.locator('[data-index]', { hasText: 'شب بخیر' })
  await expect(written).toBeInViewport()
  // Released only after the own message is in view, so the older messages come in while the reader
  // is at the end.
  arrive()
  // Waits until the bar shows the bare count, which means that the loading is over. Only then does
  // a new message tell whether the page has stayed at the end.
  await expect(page.getByText('۱ از ۱')).toHaveText('۱ از ۱')
  lab.driver.as(SARA).send(chat, 'خوب بخوابی')
  await expect(page.getByRole('log').getByText('خوب بخوابی')).toBeInViewport()
})

/**
 * The same few bytes serve for each picture, and the announced `size` is their length, so that
 * announcement and upload agree.
 */
const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkqPj/HwAEYgJAhCkpWQAAAABJRU5ErkJggg==',
  'base64',
)

/** Sara sends as many small pictures as one message holds. */
async function sharePictures(lab: Lab, conversationId: string): Promise<void> {
  const service = `${lab.config.uploaderBaseUrl}/attachments`
  const [kind, contentType, size] = ['image', 'image/png', PIXEL.length]
  const attachments: object[] = []
  for (let count = 1; count <= 20; count++) {
    const filename = `picture-${count}.png`
    const file = { conversationId, contentType, size, filename, kind }
    // Three steps in this order: `init` gives the id and the address, the bytes are put there, and
    // `complete` closes the upload. Only then is the id used in a message.
    const { attachmentId, uploadUrl } = await call(lab, SARA, `${service}/init`, file)
    const headers = { 'Content-Type': contentType }
    await lab.fetch(uploadUrl, { method: 'PUT', headers, body: new Uint8Array(PIXEL) })
    await call(lab, SARA, `${service}/complete`, { attachmentId })
    const names = { ref: attachmentId, fileId: attachmentId, files: [filename] }
    attachments.push({ kind, meta: { ...names, mime: contentType, size, fileType: kind } })
  }
  lab.driver.as(SARA).send(conversationId, '', { attachments })
}

test('all that was shared can be looked through, seen and saved', async ({ page, lab }) => {
  const group = lab.driver.group('همراهان نیکا')
  // Six messages with 20 pictures each are 120. The group already holds one item of its own, which
  // makes the 121 expected below.
  for (let count = 0; count < 6; count++) await sharePictures(lab, group)
  // The chat behind shows none of them.
  for (let count = 0; count < 60; count++) lab.driver.as(SARA).send(group, `خط ${count}`)
  // Collects each request for the address of a file, to see that they are asked for sparingly.
  const asked: string[] = []
  page.on('request', (request) => {
    if (request.method() === 'GET' && request.url().endsWith('/download-url')) {
      asked.push(request.url())
    }
  })
  await signedIn(page, lab, MARYAM)
  lab.driver.fault({ path: '/media', answer: { status: 403 } })
  await page.goto(`/chat/${encodeURIComponent(group)}?modal=media-gallery`)
  await button(page, 'تلاش دوباره').click()

  const tiles = sheet(page).getByRole('button', { name: /^باز کردن/ })
  await expect(tiles).toHaveCount(60)
  await expect(tiles.first().getByRole('img')).toBeVisible()
  await expectUsableByEverybody(page, '[role$=dialog]')
  // Of the 60 tiles only a part may have asked for an address by now; those out of sight have to
  // wait.
  expect(asked.length).toBeLessThan(40)
  lab.driver.fault({ path: '/media', answer: { status: 403 } })
  // Reaching the last tile is what loads the next part. When that is refused, the 60 tiles stay
  // and only a button is added.
  await tiles.last().scrollIntoViewIfNeeded()
  const more = button(page, 'تلاش دوباره')
  await expect(more).toBeVisible()
  await expect(tiles).toHaveCount(60)
  await more.click()
  await expect(tiles).toHaveCount(120)
  await tiles.last().scrollIntoViewIfNeeded()
  await expect(tiles).toHaveCount(121)
  // A set drops duplicates, so equal sizes mean that no address was asked for twice, in spite of
  // the scrolling and the failed attempts.
  expect(new Set(asked).size).toBe(asked.length)

  await sheet(page).getByRole('tab', { name: 'صدا' }).click()
  for (const _time of ['first', 'second']) {
    // Clicking without `.first()` requires that there is exactly one tile here. It is opened twice
    // to show that closing it leaves it usable.
    await tiles.click()
    await expect(button(page, 'توقف پیام صوتی')).toBeVisible()
    await expectUsableByEverybody(page, '[role$=dialog]')
    await page.keyboard.press('Escape')
  }
  await sheet(page).getByRole('tab', { name: 'عکس و ویدیو' }).click()
  await tiles.first().click()
  const viewer = page.getByRole('dialog', { name: 'picture-1.png' })
  await expect(viewer.getByRole('img', { name: 'picture-1.png' })).toBeVisible()
  await expectUsableByEverybody(page, '[role$=dialog]')
  // The waiting starts before the click and is awaited after it, or the event could pass
  // unnoticed.
  const download = page.waitForEvent('download')
  await viewer.getByRole('button', { name: 'دریافت' }).click()
  expect((await download).suggestedFilename()).toBe('picture-1.png')
  await page.keyboard.press('Escape')
  await expect(viewer).toBeHidden()
  await expect(tiles.first()).toBeVisible()
})

test('a file is saved once its address is known, under its own name', async ({ page, lab }) => {
  const group = lab.driver.group('همراهان نیکا')
  await sharePictures(lab, group)
  const { delay, arrive } = heldAnswer()
  // Holds back the address of every file, however many are asked for, until `arrive()`.
  lab.driver.fault({ path: '/download-url', delay, times: Infinity })
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${encodeURIComponent(group)}?modal=media-gallery`)
  const save = sheet(page).getByRole('button', { name: 'دریافت' }).first()
  await save.click()
  await expect(save).toBeDisabled()
  const download = page.waitForEvent('download')
  arrive()
  expect((await download).suggestedFilename()).toBe('picture-1.png')
  await expect(save).toBeEnabled()

  // Another window would show nothing but the browser's error.
  await page.context().setOffline(true)
  await save.click()
  await expect(page.getByText('فایل بارگذاری نشد')).toBeVisible()
  // Only the page of the test itself is left, so no window was opened for the file that could not
  // be fetched.
  expect(page.context().pages()).toHaveLength(1)
})

test('without a network nothing is said to be empty', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${lab.driver.group('همراهان نیکا')}?modal=group-settings`)
  await button(page, 'عکس، فایل و صدا').waitFor()
  // Lets everything under way finish first, so that the gallery is the only thing that has to do
  // without a network.
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await button(page, 'عکس، فایل و صدا').click()
  await expect(button(page, 'تلاش دوباره')).toBeVisible()
  await page.context().setOffline(false)
  // Nobody presses the button: the gallery is read by itself once the network is back.
  await expect(sheet(page).getByRole('button', { name: /^باز کردن/ })).toBeVisible()
})
