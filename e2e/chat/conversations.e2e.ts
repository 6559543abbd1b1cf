/*
 * Checks the list of conversations through the browser: what its rows say, how it goes together
 * with an open chat, and what becomes of it after refusals, lost connections and a hundred further
 * groups. The page mostly belongs to Maryam, while `lab.driver` acts for the other people, cuts
 * sockets and sets faults on chosen requests or events. A fault has to be set before the step that
 * causes the request it is meant for. `openConversations` is the usual way in; tests that need a
 * fault or another address first sign in and navigate themselves.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { watchDrawing } from '../shared/drawing.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { stopClock } from '../shared/stopped-clock.ts'

const FAMILY = 'همراهان نیکا'
const WIDE = { width: 1280, height: 800 }

/**
 * Only items of the list with this name count. Locators are looked up anew with each use, so the
 * result of this function follows the page as it changes.
 */
const rows = (page: Page) => page.getByRole('list', { name: 'گفت‌وگوها' }).getByRole('listitem')
/**
 * Matches part of any text in the row, so a piece of the last message finds a row as well as its
 * title does. A title must not be contained in another one: «گروه 9» would also find «گروه 90» to
 * «گروه 99».
 */
const row = (page: Page, title: string) => rows(page).filter({ hasText: title })
const search = (page: Page) => page.getByRole('textbox', { name: 'جست‌وجو در گفت‌وگوها' })

async function openConversations(page: Page, lab: Lab): Promise<void> {
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  // The first row is there even when no conversation could be read, so only the second one shows
  // that the list has been loaded.
  await rows(page).nth(1).waitFor()
}

test('the list tells who wrote, who is writing and what is new, and can be searched', async ({
  page,
  lab,
  openDevice,
}) => {
  const group = lab.driver.group(FAMILY)
  const sara = await openDevice()
  await signedIn(sara, lab, SARA)
  await page.setViewportSize(WIDE)
  await Promise.all([sara.goto(`/chat/${group}`), openConversations(page, lab)])
  await expect(rows(page).first()).toContainText('کورل')
  await expect(row(page, 'مراقبت از نیکا · ')).toBeVisible()
  await expect(row(page, 'سارا کاویانی')).toContainText('برای مامان هم بفرست')
  await expect(row(page, 'سارا کاویانی')).toContainText('دیروز')

  // Written key by key, and sent only after the other page has shown the notice, since the row
  // then goes on to show the message itself.
  await sara.getByRole('textbox', { name: 'پیام' }).pressSequentially('رسیدیم خانه.')
  await expect(row(page, FAMILY)).toContainText('سارا کاویانی در حال نوشتن…')
  await sara.getByRole('button', { name: 'ارسال پیام' }).click()
  await expect(row(page, FAMILY)).toContainText('رسیدیم خانه.')
  await expect(page.getByRole('button', { name: `${FAMILY}، ۱ پیام نخوانده` })).toBeVisible()

  // Blanks alone are no search: there is nothing to clear, so the button for it stays away.
  await search(page).fill('  ')
  await expect(page.getByRole('button', { name: 'پاک کردن جست‌وجو' })).toBeHidden()
  await search(page).fill('نان هم خریدم')
  await expect(rows(page)).toHaveCount(1)
  await search(page).fill('کورل')
  // A single expected text requires that exactly one element is found, so this also says that no
  // other row is left.
  await expect(rows(page)).toHaveText(/^کورل/)
  await expect(page.getByText('گفت‌وگو با خانواده‌تان اینجا دیده می‌شود')).toBeHidden()
  // The blanks around the word are dropped before it is looked for: the notice below quotes it
  // without them.
  await search(page).fill(' زرافه ')
  await expect(page.getByText('گفت‌وگویی با «زرافه» پیدا نشد')).toBeVisible()
  await page.getByRole('button', { name: 'پاک کردن جست‌وجو' }).last().click()
  await expect(rows(page).first()).toContainText('کورل')

  // The count is part of the accessible name. Once the chat is read this locator finds nothing,
  // although the row is still there under the plain name, which the check of `aria-current` shows.
  const unread = page.getByRole('button', { name: 'سارا کاویانی، ۲ پیام نخوانده' })
  await unread.click()
  await expect(unread).toBeHidden()
  await expect(rows(page).locator('[aria-current]')).toHaveAccessibleName('سارا کاویانی')
  await expect(page).toHaveURL(`/chat/${lab.driver.direct(MARYAM, SARA)}`)
})

test('a phone shows the list or the conversation, and going back closes what lies above', async ({
  page,
  lab,
}) => {
  await openConversations(page, lab)
  await expectUsableByEverybody(page)

  await page.getByRole('button', { name: 'منوی حساب' }).click()
  const menu = page.getByRole('dialog', { name: 'منوی حساب' })
  await expect(menu).toContainText('مریم کاویانی')
  await expectUsableByEverybody(page)
  await page.keyboard.press('Escape')
  await expect(menu).toBeHidden()

  await page.getByRole('button', { name: 'گفت‌وگوی تازه' }).click()
  const newChat = page.getByRole('dialog')
  await expect(newChat).toBeVisible()
  const lowerEdge = async () => {
    // `boundingBox()` gives null while nothing is visible. The defaults turn that into an edge at
    // 0, so the poll tries again instead of failing. A sheet at y 300 that is 544 high gives 844.
    const { y = 0, height = 0 } = (await newChat.boundingBox()) ?? {}
    return Math.round(y + height)
  }
  // It slides in first.
  await expect.poll(lowerEdge, 'a sheet at the lower edge').toBe(844)
  // The step back is used up by the sheet: the list must still be there afterwards, not the page
  // before it.
  await page.goBack()
  await expect(newChat).toBeHidden()
  await expect(search(page)).toBeVisible()

  await row(page, 'پروین کاویانی').click()
  await expect(page).toHaveURL(`/chat/${lab.driver.direct(MARYAM, PARVIN)}`)
  await expect(search(page)).toBeHidden()
  await page.goBack()
  await expect(search(page)).toBeVisible()
  await expect(rows(page).locator('[aria-current]')).toHaveCount(0)

  await page.getByRole('button', { name: 'منوی حساب' }).click()
  // Looked for inside the menu, because the question that follows has a button with the same name.
  await menu.getByRole('button', { name: 'خروج از حساب' }).click()
  const question = page.getByRole('alertdialog', { name: 'از کورل خارج می‌شوید؟' })
  await question.getByRole('button', { name: 'خروج از حساب' }).click()
  await expect(page).toHaveURL('/login')
})

test('a message for a closed chat is announced on other pages, and leads there', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(MARYAM, PARVIN)
  const parvin = (name: string | RegExp) => page.getByRole('button', { name })
  await page.setViewportSize(WIDE)
  await openConversations(page, lab)
  await page.getByRole('link', { name: 'تنظیمات' }).click()
  // The whole block is repeated, sending included, until a message is announced; one that came too
  // early for the page is followed by another. Several may therefore have arrived in the end,
  // which is why the patterns below leave the number of unread messages open and the buttons are
  // narrowed with `.last()`.
  await expect(async () => {
    lab.driver.as(PARVIN).send(chat, 'کیک پختم.')
    await expect(page.getByText('کیک پختم.').first()).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByRole('link', { name: 'گفت‌وگوها' }).click()
  await expect(parvin(/^پروین کاویانی، .+ پیام نخوانده$/)).toContainText('کیک پختم.')

  await page.getByRole('button', { name: 'باز کردن' }).last().click()
  await expect(page).toHaveURL(`/chat/${chat}`)
  await expect(parvin(/^پروین کاویانی، .+ پیام نخوانده$/)).toBeHidden()
})

test('a message to the family is opened there from the practitioner’s home', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(ELHAM, MARYAM)
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/tasks')
  await expect(async () => {
    lab.driver.as(MARYAM).send(chat, 'کیک پختم.')
    await expect(page.getByText('کیک پختم.').first()).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByRole('button', { name: 'باز کردن' }).last().click()
  await expect(page).toHaveURL(`/chat/${chat}`)
  // Only the log counts here, as the notice that led to the chat had the same words.
  await expect(page.getByRole('log').getByText('کیک پختم.').last()).toBeVisible()
})

test('what happened while the phone was away is in the list afterwards', async ({ page, lab }) => {
  await openConversations(page, lab)
  // First offline, then the sockets: the other way round the page could connect again before
  // Parvin writes, and would get the message in the ordinary way.
  await page.context().setOffline(true)
  lab.driver.cutSockets(MARYAM)
  lab.driver.as(PARVIN).send(lab.driver.direct(MARYAM, PARVIN), 'کیک پختم.')
  // Moves the clock of the page on by five seconds, so that its timers come due without the test
  // waiting for them.
  await page.clock.fastForward(5000)
  await page.context().setOffline(false)
  await expect(row(page, 'کیک پختم.')).toBeVisible({ timeout: 10_000 })
  await expect(page.getByRole('button', { name: 'پروین کاویانی، ۱ پیام نخوانده' })).toBeVisible()
})

test('says that the conversations could not be read, and reads them again', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  // Without `times` the fault is used up by one request, so the attempt made with the button
  // succeeds.
  lab.driver.fault({ path: '/chat-v2/conversations', answer: { status: 403 } })
  // A connection would read them again by itself.
  lab.driver.fault({ event: 'connect', delay: new Promise(() => {}), times: 99 })
  await page.goto('/')
  const notice = page.getByRole('alert')
  await notice.waitFor()
  await expect(notice).toContainText('گفت‌وگوها بارگذاری نشد.')
  // The one row that does not depend on what the service answers.
  await expect(rows(page)).toHaveCount(1)
  await notice.getByRole('button', { name: 'تلاش دوباره' }).click()
  await expect(row(page, FAMILY)).toBeVisible()
  await expect(notice).toBeHidden()
})

/** Sara's groups with Maryam and Parvin. */
function makeGroups(lab: Lab, titles: string[]): string[] {
  const participants = [MARYAM, PARVIN].map((phone) => lab.driver.person(phone).uid)
  const more = { participants, adminOnlyMessages: false, isPublic: false }
  // The groups are created in the order of the titles, so the last title is the newest group, and
  // the ids come back in the same order.
  return titles.map((title) => {
    lab.driver.as(SARA).act('chat:create-group', { title, ...more })
    return lab.driver.group(title)
  })
}

/**
 * «گروه 0» to «گروه 99», with Latin digits, as a number in a template is written.
 */
const HUNDRED = Array.from({ length: 100 }, (_, index) => `گروه ${index}`)

test('a chat stays open, and is found, when 100 later ones leave it no place in the list', async ({
  page,
  lab,
}) => {
  const [conversationId = ''] = makeGroups(lab, ['پیک‌نیک'])
  const write = page.getByRole('textbox', { name: 'پیام' })
  const title = (name: string) => page.getByRole('heading', { name, level: 1 })
  await page.setViewportSize(WIDE)
  await openConversations(page, lab)
  await row(page, 'پیک‌نیک').click()
  // Left unfinished on purpose: the rest is typed after the list has changed.
  await write.pressSequentially('نان با')
  makeGroups(lab, HUNDRED)
  await expect(row(page, 'گروه 99')).toBeVisible()
  await expect(row(page, 'پیک‌نیک')).toBeHidden()
  // Goes to whatever has the focus, not to a certain field. The whole sentence is only there if
  // the field was neither replaced nor left while the row of its chat dropped out of the list.
  await page.keyboard.type(' من')
  await expect(write).toHaveValue('نان با من')

  const laterPages = '**/chat-v2/conversations?*cursor=*'
  // Only requests with a cursor are refused, so the first page of the list arrives and the group,
  // which lies beyond it, stays unknown.
  await page.route(laterPages, (route) => route.fulfill({ status: 403, json: {} }))
  // With each connection they are read again, which can take the button away before it is pressed.
  const { promise: connection, resolve: connect } = Promise.withResolvers<void>()
  lab.driver.fault({ event: 'connect', delay: connection, times: 9 })
  await page.reload()
  const tryAgain = page.getByRole('button', { name: 'تلاش دوباره' })
  await expect(tryAgain).toBeVisible()
  // Has to come before the click, or the new attempt would be refused too.
  await page.unroute(laterPages)
  await tryAgain.click()
  await expect(title('پیک‌نیک')).toBeAttached()
  // Up to here connections were held back, so the title was found through the button alone.
  connect()
  await expect(write).toBeVisible()

  await row(page, 'گروه 99').click()
  await expect(title('گروه 99')).toBeAttached()
  const { promise: answer, resolve: letAnswer } = Promise.withResolvers<void>()
  // With the answers held, the title after the step back can only come from what the page already
  // knew.
  lab.driver.fault({ path: '/chat-v2/conversations', delay: answer, times: 9 })
  await page.goBack()
  await expect(title('پیک‌نیک'), 'known from before').toBeAttached()
  letAnswer()

  lab.driver.as(SARA).act('chat:deactivate-conversation', { conversationId })
  await expect(page.getByText('گفت‌وگو پیدا نشد')).toBeVisible()
  await page.goto(`/chat/${lab.driver.direct(MARYAM, PARVIN)}`)
  await expect(title('پروین کاویانی')).toBeAttached()

  // All that the list holds are groups, and a message goes to people.
  await page.getByRole('button', { name: 'گزینه‌های پیام' }).last().press('Enter')
  await page.getByRole('button', { name: 'بازارسال' }).press('Enter')
  await page.getByRole('button', { name: 'بازارسال پیام‌های انتخاب‌شده' }).click()
  const people = page.getByRole('dialog', { name: 'بازارسال به…' }).getByRole('button')
  await expect(people.filter({ hasText: 'سارا کاویانی' })).toBeVisible()
})

test('what was refused after a long time offline is told in the list, though it lacks the group', async ({
  page,
  lab,
}) => {
  // The group is created first and a hundred follow, so it is the one that the list has no place
  // for. Only its id is needed.
  const [conversationId = ''] = makeGroups(lab, ['پیک‌نیک', ...HUNDRED])
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${conversationId}`)
  await page.getByRole('textbox', { name: 'پیام' }).fill('نان با من')
  // Must precede the sending, so that the message cannot leave the device.
  await page.context().setOffline(true)
  lab.driver.cutSockets(MARYAM)
  await page.getByRole('button', { name: 'ارسال پیام' }).click()
  await page.getByRole('button', { name: 'بازگشت به گفت‌وگوها' }).click()
  await page.clock.fastForward(15_000)
  // The row is there only because of the failed message; it goes again as soon as the message is
  // on its way.
  await expect(row(page, 'پیک‌نیک')).toContainText('فرستاده نشد')

  await page.clock.fastForward(600_000)
  const { delay, arrive } = heldAnswer()
  // Set while still offline, because the page sends the message again by itself once the network
  // is back. The refusal is held until `arrive()`, which leaves time to look at the list in
  // between.
  lab.driver.fault({ event: 'chat:append', delay, answer: { level: 'rejected' } })
  await page.context().setOffline(false)
  await expect(row(page, 'پیک‌نیک'), 'while it is sent').toBeHidden()
  arrive()
  await expect(row(page, 'پیک‌نیک')).toContainText('فرستاده نشد')
})

test('among 100 conversations with 20 people writing, one more signal draws one row', async ({
  page,
  lab,
}) => {
  const sara = lab.driver.as(SARA)
  const groups = makeGroups(lab, HUNDRED)
  const takeDrawn = await watchDrawing(page, 'conversation', 'conversationId')
  await openConversations(page, lab)
  // The hundred groups and the row that is there without them.
  await expect(rows(page)).toHaveCount(101)

  const writing = page.getByText('در حال نوشتن…')
  // Signals are sent again with each attempt until all twenty, «گروه 80» to «گروه 99», are shown
  // as writing at the same moment.
  await expect(async () => {
    for (const group of groups.slice(-20)) sara.type(group)
    await expect(writing).toHaveCount(20, { timeout: 500 })
  }).toPass()

  // Now only what arrives makes anything happen, and no clock.
  await stopClock(page)
  // Called to empty the record: what was drawn up to now must not be counted with what the next
  // signal causes.
  await takeDrawn()
  // The first of the last 21 is «گروه 79», just before the twenty that are already writing.
  const [quiet = ''] = groups.slice(-21)
  sara.type(quiet)
  await expect(writing).toHaveCount(21)
  expect(await takeDrawn()).toEqual([quiet])
})
