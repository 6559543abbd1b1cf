/*
 * Drives real browser pages through the life of a group chat: making one, changing it, leaving it
 * and ending it. Maryam is signed in on the main page before a test starts, while other people
 * either get a device of their own or act through the lab's driver without a browser. The driver
 * also plants faults, such as a refused, lost or delayed answer, and these have to be in place
 * before the click that runs into them. Helpers near the top leave the page in a known state, for
 * instance a filled but unsent group form, and the tests go on from there. Pages are found by
 * their Persian labels, so a change of wording breaks these tests.
 */
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM, REZA, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { message, messages, openChat } from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'

/**
 * The title of a group that exists before a test begins. The driver finds the id by title, so a
 * test that renames the group has to keep the id or look it up by the new title.
 */
const FAMILY = 'همراهان نیکا'
/**
 * Playwright resolves this against the working directory, not against the folder of this test.
 */
const PICTURE = 'services/chat/seed/rings.jpg'
/**
 * Built in memory: the content is the four letters "heic" and no picture at all, under a name and
 * type that claim one.
 */
const UNREADABLE = { name: 'street.heic', mimeType: 'image/heic', buffer: Buffer.from('heic') }

const dialog = (page: Page) => page.getByRole('dialog')
/**
 * Without exact, a name matches as a part of longer ones: the short "حذف" that confirms a deletion
 * would also find the button that begins with "حذف گروه".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * hasText looks at the whole list item, so a row is also found by words in its message preview and
 * not by its title alone.
 */
const row = (page: Page, title: string) =>
  page.getByRole('list', { name: 'گفت‌وگوها' }).getByRole('listitem').filter({ hasText: title })
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })

/**
 * Leaves the dialog open with a name and two members filled in. Nothing is sent until makeGroup is
 * called, so pictures can be added or faults planted in between.
 */
async function startGroup(page: Page, title: string): Promise<void> {
  await page.goto('/')
  await button(page, 'گفت‌وگوی تازه').click()
  await page.getByRole('tab', { name: 'گروهی' }).click()
  await page.getByLabel('نام گروه').fill(title)
  for (const name of ['امیر صبوری', 'سارا کاویانی']) {
    await page.getByLabel('افزودن عضو').fill(name)
    await dialog(page).getByRole('button', { name }).click()
  }
}

async function addPicture(page: Page, file: string | typeof UNREADABLE): Promise<void> {
  // Listening starts before the click and is awaited after it. Awaited first it would block the
  // click, and started later it could miss the event.
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'افزودن عکس').first().click()
  await (await chooser).setFiles(file)
}

async function addPictures(page: Page): Promise<void> {
  // Both rounds press the first button of that name. This works because a slot that has its
  // picture no longer offers the button, so the second round lands on the other slot.
  for (const _slot of ['avatar', 'cover']) await addPicture(page, PICTURE)
}

/**
 * Resolves once the click is done, not once the group exists. Tests that hold back the answer
 * depend on that; others wait for the group's heading.
 */
const makeGroup = (page: Page) => button(page, 'ساختن گروه').click()

async function openDetails(page: Page, conversationId: string): Promise<void> {
  // goto loads the page afresh, so what the details show afterwards does not come from the memory
  // of the page before.
  await page.goto(`/chat/${conversationId}?modal=group-settings`)
  await heading(page, 'جزئیات گروه').waitFor()
}

/** One message that was refused, and one that is not finished. */
async function leaveUnsent(page: Page, lab: Lab): Promise<void> {
  const write = page.getByRole('textbox', { name: 'پیام', exact: true })
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected' } })
  await write.fill('رسیدیم')
  await button(page, 'ارسال پیام').click()
  // Seeing the refusal first makes sure that the fault has met this message. The word typed next
  // is left in the field as a draft.
  await expect(messages(page).getByText('فرستاده نشد')).toBeVisible()
  await write.fill('خدا')
}

// Runs for the tests below that do not ask for a page themselves, too, because the hook asks for
// one.
test.beforeEach(({ page, lab }) => signedIn(page, lab, MARYAM))

test('a person who was found by name can be written to at once', async ({ page, lab }) => {
  await page.goto('/')
  await button(page, 'گفت‌وگوی تازه').click()
  const field = page.getByLabel('پیدا کردن با نام یا نام کاربری')
  const searches: (string | null)[] = []
  // Listens before the first letter is typed, so the list holds the searches of the whole dialog.
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname.endsWith('/people/search')) searches.push(searchParams.get('q'))
  })
  await field.fill('رض')
  // Gives a delayed search for the two letters a full second of page time to go out. That "رض" is
  // missing from the list below is then a rule and not haste; the five letters of "زرافه" make
  // exactly one request.
  await page.clock.fastForward(1000)
  await field.fill('زرافه')
  await expect(dialog(page).getByText(/^کسی پیدا نشد/)).toBeVisible()
  expect(searches).toEqual(['زرافه'])
  await expectUsableByEverybody(page, '[role$=dialog]')

  // The search for the username runs into a 429, and the person still has to turn up without
  // another key being pressed.
  lab.driver.fault({ path: '/chat-v2/people/search', answer: { status: 429 } })
  await field.fill(`@${lab.driver.person(REZA).username}`)
  await dialog(page).getByRole('button', { name: 'رضا فروتن' }).click()
  await expect(page).toHaveURL(`/chat/${lab.driver.direct(MARYAM, REZA)}`)
  await page.getByRole('textbox', { name: 'پیام' }).fill('سلام، مادر نیکا هستم.')
  await button(page, 'ارسال پیام').click()
  await page.goBack()
  await expect(row(page, 'رضا فروتن')).toContainText('مادر نیکا')
  // Going back from the new chat leads to the list, and must not bring the search dialog up again.
  await expect(dialog(page)).toBeHidden()
})

test('a new group opens at once, with its pictures, and its members see it', async ({
  page,
  lab,
  openDevice,
}) => {
  // Both members are already looking at their lists when the group is made. They are not reloaded
  // later, so the new row has to reach them while the page is open.
  const members = await Promise.all(
    [AMIR, SARA].map(async (phone) => {
      const member = await openDevice()
      await signedIn(member, lab, phone)
      await member.goto('/')
      return member
    }),
  )
  await startGroup(page, 'اردوی مدرسه')
  await addPictures(page)
  await expectUsableByEverybody(page, '[role$=dialog]')
  await makeGroup(page)
  await expect(heading(page, 'اردوی مدرسه')).toBeVisible()
  // Looked up after the heading is there, because the driver can only find a group that has been
  // made.
  const group = lab.driver.group('اردوی مدرسه')
  await expect(page).toHaveURL(`/chat/${group}`)
  // The details are loaded anew, so the two pictures have to come from the service and not from
  // the form's previews.
  await openDetails(page, group)
  await expect(page.getByRole('img', { name: 'عکس جلد گروه' })).toBeVisible()
  await expect(dialog(page).getByRole('img', { name: 'اردوی مدرسه' })).toBeVisible()
  for (const member of members) await expect(row(member, 'اردوی مدرسه')).toBeVisible()
})

test('a group is there without the pictures that did not arrive', async ({ page, lab }) => {
  await startGroup(page, 'اردوی مدرسه')
  await addPicture(page, UNREADABLE)
  await expect(page.getByText(/^این نوع فایل پذیرفته نمی‌شود/)).toBeVisible()
  // Two buttons mean that both slots are still empty after the refusal.
  await expect(button(page, 'افزودن عکس'), 'it was not kept').toHaveCount(2)
  await addPictures(page)
  // Ten refusals cover both pictures and still leave some for the change of cover further down,
  // which has to meet the same limit.
  lab.driver.fault({ path: '/attachments/init', answer: { status: 413 }, times: 10 })
  await makeGroup(page)
  await expect(page.getByText(/^گروه ساخته شد، ولی.*بزرگ‌تر از ۵ مگابایت/)).toBeVisible()
  await expect(heading(page, 'اردوی مدرسه')).toBeVisible()

  await openDetails(page, lab.driver.group('اردوی مدرسه'))
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'تغییر عکس جلد' }).click()
  await (await chooser).setFiles(PICTURE)
  await expect(page.getByText(/^این عکس بزرگ‌تر از ۵ مگابایت/)).toBeVisible()
})

test.describe('a slow service pulls nobody out of another chat', () => {
  // Wide enough for the list and an open chat side by side: the tests here read rows while Sara's
  // chat is open.
  test.use({ viewport: { width: 1280, height: 800 }, hasTouch: false })
  const field = (page: Page) => page.getByRole('textbox', { name: 'پیام', exact: true })

  // The text stays an unsent draft. Finding it again at the end of a test shows that the late
  // answer neither changed the chat nor emptied the field.
  async function writeToSara(page: Page): Promise<void> {
    await row(page, 'سارا کاویانی').click()
    await heading(page, 'سارا کاویانی').waitFor()
    await field(page).fill('یک فکر بلند')
  }

  test('with a new group', async ({ page, lab }) => {
    await startGroup(page, 'اردوی مدرسه')
    // The answer waits until arrive is called, so the test decides what the person does in the
    // meantime.
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ event: 'chat:create-group', delay })
    await makeGroup(page)
    // The dialog is closed while the group is still being made; this must not call the creation
    // off.
    await page.keyboard.press('Escape')
    await writeToSara(page)
    arrive()
    // The new row is the sign that the answer has been dealt with, so the checks after it look at
    // the page as it is afterwards.
    await expect(row(page, 'اردوی مدرسه')).toBeVisible()
    await button(page, 'گفت‌وگوی تازه').click()
    await page.getByRole('tab', { name: 'گروهی' }).click()
    // A group that was made empties the form, unlike a refused one, whose entries are kept for
    // another try.
    await expect(page.getByLabel('نام گروه')).toHaveValue('')
    await page.keyboard.press('Escape')
    await expect(field(page)).toHaveValue('یک فکر بلند')
  })

  test('with a group that has ended', async ({ page, lab }) => {
    await openDetails(page, lab.driver.group(FAMILY))
    await page.getByRole('button', { name: /^حذف گروه/ }).click()
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ event: 'chat:deactivate-conversation', delay })
    await button(page, 'حذف').click()
    // Checked while the answer is still held: the page says so and leaves the chat without waiting
    // for the service.
    await expect(page.getByText('گروه حذف شد'), 'the list has lost it').toBeVisible()
    await expect(page).toHaveURL('/')
    await writeToSara(page)
    arrive()
    await expect(row(page, FAMILY)).toBeHidden()
    // The late answer would break this if it sent the page back to the list a second time.
    await expect(page).toHaveURL(`/chat/${lab.driver.direct(MARYAM, SARA)}`)
    await expect(field(page)).toHaveValue('یک فکر بلند')
  })
})

test('a refused group says why, and nothing that was typed is lost', async ({ page, lab }) => {
  await startGroup(page, 'اردوی مدرسه')
  // The page words the refusal by its code: MEMBER_LIMIT becomes the sentence about the highest
  // number of members.
  const answer = { ok: false, code: 'MEMBER_LIMIT', message: 'full' }
  lab.driver.fault({ event: 'chat:create-group', answer })
  await makeGroup(page)
  await expect(page.getByText('تعداد اعضای این گروه به حداکثر رسیده است.')).toBeVisible()
  await expect(dialog(page).getByRole('alert')).toContainText('گروه ساخته نشد')
  await page.keyboard.press('Escape')
  await button(page, 'گفت‌وگوی تازه').click()
  await page.getByRole('tab', { name: 'گروهی' }).click()
  // Pressed without filling anything in again, so it can only succeed if the closed form kept its
  // entries.
  await makeGroup(page)
  await expect(heading(page, 'اردوی مدرسه')).toBeVisible()
})

test('an admin renames a group, shares the work and removes a member, who is told', async ({
  page,
  lab,
  openDevice,
}) => {
  const group = lab.driver.group(FAMILY)
  const amir = await openDevice()
  await openChat(amir, lab, AMIR, group)
  await heading(amir, FAMILY).waitFor()

  await openDetails(page, group)
  await expectUsableByEverybody(page, '[role$=dialog]')
  await button(page, 'ویرایش نام گروه').click()
  // Escape ends the editing and leaves the details open; otherwise the next click would find no
  // button.
  await page.keyboard.press('Escape')
  await button(page, 'ویرایش نام گروه').click()
  await page.getByRole('textbox', { name: 'ویرایش نام گروه' }).fill('خانوادهٔ نیکا')
  // The service carries the change out and only its answer is lost. Amir therefore sees the new
  // name while Maryam's page still knows nothing.
  lab.driver.fault({ event: 'chat:update-conversation', lose: 'answer' })
  await page.keyboard.press('Enter')
  await expect(heading(amir, 'خانوادهٔ نیکا')).toBeVisible()
  // Ten seconds of page time let the wait for the answer run out. The page must then find out that
  // the name did change, and report that instead of a failure.
  await page.clock.fastForward(10_000)
  await expect(page.getByText('نام گروه تغییر کرد')).toBeVisible()
  await expect(heading(page, 'خانوادهٔ نیکا').last()).toBeVisible()

  await button(page, 'گزینه‌های سارا کاویانی').click()
  await page.getByRole('menuitem', { name: 'مدیر کردن' }).click()
  await expect(page.getByText('سارا کاویانی حالا مدیر است')).toBeVisible()
  // When the menu closes, focus returns to the button it came from, so somebody on a keyboard
  // keeps their place.
  await expect(button(page, 'گزینه‌های سارا کاویانی')).toBeFocused()

  await button(page, 'گزینه‌های امیر صبوری').click()
  await page.getByRole('menuitem', { name: 'حذف از گروه' }).click()
  await button(page, 'حذف').click()
  await expect(dialog(page).getByText('امیر صبوری')).toBeHidden()
  await expect(amir.getByText('شما از این گروه حذف شدید.')).toBeVisible()
  await expect(amir.getByText('دیگر عضو این گروه نیستید')).toBeVisible()
  // The notice must outlast a reload, not just follow the moment of removal.
  await amir.reload()
  await amir.getByText('دیگر عضو این گروه نیستید').waitFor()
})

test('two admins do not undo or refuse what the other has just done', async ({ page, lab }) => {
  const conversationId = lab.driver.group(FAMILY)
  const other = lab.driver.as(SARA)
  const promoted = { conversationId, userId: lab.driver.person(SARA).uid }
  // Sara starts as a plain member, so she is made an admin before she acts as one.
  lab.driver.as(MARYAM).act('chat:add-admin', promoted)
  await openDetails(page, conversationId)
  await button(page, 'ویرایش نام گروه').click()
  // Happens while Maryam's name field is open and untouched. The field has to take over the new
  // title, or her Enter would write the old one back.
  other.act('chat:update-conversation', { conversationId, title: 'خانوادهٔ نیکا' })
  const name = page.getByRole('textbox', { name: 'ویرایش نام گروه' })
  await expect(name).toHaveValue('خانوادهٔ نیکا')
  await name.press('Enter')
  await expect(name).toBeHidden()
  // The new title still leads to the same group, so Enter has not undone Sara's change.
  expect(lab.driver.group('خانوادهٔ نیکا')).toBe(conversationId)

  await button(page, 'گزینه‌های امیر صبوری').click()
  await page.getByRole('menuitem', { name: 'حذف از گروه' }).click()
  other.act('chat:remove-user', { conversationId, userId: lab.driver.person(AMIR).uid })
  // Planted after Sara's own removal, so it meets the request that Maryam's page sends. NOT_FOUND
  // here means that the member is already gone, which the page reports as a success.
  lab.driver.fault({ event: 'chat:remove-user', answer: { ok: false, code: 'NOT_FOUND' } })
  await button(page, 'حذف').click()
  await expect(page.getByText('امیر صبوری از گروه حذف شد')).toBeVisible()
})

test('whom another admin has taken back in stays, whatever became of an earlier change', async ({
  page,
  lab,
}) => {
  const conversationId = lab.driver.group(FAMILY)
  const { uid } = lab.driver.person(AMIR)
  const promoted = { conversationId, userId: lab.driver.person(SARA).uid }
  lab.driver.as(MARYAM).act('chat:add-admin', promoted)
  await openDetails(page, conversationId)
  // Here the request itself is lost, so the service never hears of the change and the page is left
  // with an outcome it does not know.
  lab.driver.fault({ event: 'chat:update-admin-only-messages', lose: 'request' })
  const onlyAdmins = page.getByRole('switch').first()
  await onlyAdmins.click()
  // After ten seconds the page gives up waiting and the switch can be used again, though the
  // question of what became of the change is still open.
  await page.clock.fastForward(10_000)
  await expect(onlyAdmins).toBeEnabled()
  const amir = button(page, 'گزینه‌های امیر صبوری')
  await amir.click()
  await page.getByRole('menuitem', { name: 'حذف از گروه' }).click()
  await button(page, 'حذف').click()
  await expect(amir).toBeHidden()

  const other = lab.driver.as(SARA)
  // From here the page knows a removal of its own and a later return by somebody else; the later
  // one has to win.
  other.act('chat:add-participants', { conversationId, participants: [uid] })
  await expect(amir).toBeVisible()
  other.act('chat:update-admin-only-messages', { conversationId, adminOnlyMessages: true })
  // The page has looked, and tells what stands.
  const told = page.getByText('حالا فقط مدیرها می‌توانند پیام بفرستند')
  // A round moves the clock by ten seconds only while the notice is missing, so a notice that is
  // already showing is not skipped past. It then gets two real seconds to appear.
  await expect(async () => {
    if (!(await told.isVisible())) await page.clock.fastForward(10_000)
    await expect(told).toBeVisible({ timeout: 2000 })
  }).toPass()
  // Two more minutes give any late check of the earlier change its chance to take Amir out of the
  // list again.
  await page.clock.fastForward(120_000)
  await expect(amir).toBeVisible()
})

test('what a removed member has not sent holds the page no longer, though no chat is open', async ({
  lab,
  openDevice,
}) => {
  const group = lab.driver.group(FAMILY)
  const amir = await openDevice()
  await openChat(amir, lab, AMIR, group)
  await leaveUnsent(amir, lab)
  await jumpTo(amir, '/')
  await expect(row(amir, FAMILY)).toContainText('فرستاده نشد')
  // Shows that the page is held to begin with; without this the false at the end would prove
  // little.
  expect(await isHeld(amir)).toBe(true)

  const { uid } = lab.driver.person(AMIR)
  lab.driver.as(MARYAM).act('chat:remove-user', { conversationId: group, userId: uid })
  // Waited for first, because isHeld is read once and not tried again the way an assertion on a
  // locator is.
  await expect(row(amir, FAMILY)).toBeHidden()
  expect(await isHeld(amir)).toBe(false)
})

test('who writes on after taking a message back is named again', async ({ page, lab }) => {
  const conversationId = lab.driver.group(FAMILY)
  const sara = lab.driver.as(SARA)
  lab.driver.as(AMIR).send(conversationId, 'ساعت هشت ۵ میلی خورد.')
  // What send returns is kept, because remove needs it to take back this very message.
  const slip = sara.send(conversationId, '۵۰ میلی دیگر بدهید')
  sara.send(conversationId, 'لطفاً ۵ میلی دیگر بدهید')
  await openChat(page, lab, MARYAM, conversationId)
  const last = message(page, 'لطفاً ۵ میلی دیگر بدهید')
  const face = last.getByRole('button', { name: 'دیدن پروفایل سارا کاویانی' })
  // Checked before the face, so that the face is missing because Sara's earlier message stands
  // right above and not because nothing has loaded.
  await expect(last).toBeVisible()
  await expect(face).toBeHidden()
  // With the message between them taken back, the last one no longer follows another of Sara's,
  // and so has to show who wrote it.
  sara.remove(slip)
  await expect(face).toBeVisible()
})

test('who is no longer in a group keeps their name in what it tells of them', async ({
  page,
  lab,
}) => {
  const conversationId = lab.driver.group(FAMILY)
  await openChat(page, lab, MARYAM, conversationId)
  await expect(page.getByText('۵ عضو')).toBeVisible()
  // The page is taken away from the app, so the changes below happen while nobody watches and have
  // to be told from what is loaded later.
  await page.goto('about:blank')
  const sara = lab.driver.as(SARA)
  const promoted = { conversationId, userId: lab.driver.person(SARA).uid }
  lab.driver.as(MARYAM).act('chat:add-admin', promoted)
  // The order matters: Sara needs to be an admin to remove Amir, and still a member when she does
  // it. Afterwards neither is in the group, yet both names must appear.
  sara.act('chat:remove-user', { conversationId, userId: lab.driver.person(AMIR).uid })
  sara.act('chat:leave-conversation', { conversationId })

  await page.goto(`/chat/${conversationId}`)
  const told = (event: string) => messages(page).getByText(event)
  await expect(told('سارا کاویانی از گروه حذف کرد: امیر صبوری')).toBeVisible()
  await expect(told('سارا کاویانی از گروه خارج شد')).toBeVisible()
})

test('the last admin hands the group over to somebody', async ({ page, lab, openDevice }) => {
  const sara = await openDevice()
  await signedIn(sara, lab, SARA)
  await openDetails(sara, lab.driver.group(FAMILY))
  // Shows that Sara is no admin yet; the same button appearing at the end is the proof of the
  // handover.
  await expect(button(sara, 'ویرایش نام گروه')).toBeHidden()

  await openDetails(page, lab.driver.group(FAMILY))
  await button(page, 'خروج از گروه').click()
  await button(page, 'انتخاب مدیر بعدی').click()
  await expect(button(page, 'سپردن مدیریت و خروج')).toBeDisabled()
  await page.getByRole('radio', { name: 'امیر صبوری' }).check()
  const conversationId = lab.driver.group(FAMILY)
  // The chosen person leaves while the choice is open. The button has to be disabled again, or the
  // group would be handed to somebody who is gone.
  lab.driver.as(AMIR).act('chat:leave-conversation', { conversationId })
  await expect(page.getByRole('radio', { name: 'امیر صبوری' })).toBeHidden()
  await expect(button(page, 'سپردن مدیریت و خروج')).toBeDisabled()
  await page.getByRole('radio', { name: 'سارا کاویانی' }).check()
  // The way out does not wait for the list, which would no longer know this page.
  const { delay, arrive } = heldAnswer()
  // Ten times, so that repeated requests for the list are held as well and none of them can help
  // the page out early.
  lab.driver.fault({ path: '/chat-v2/conversations', delay, times: 10 })
  await button(page, 'سپردن مدیریت و خروج').click()
  await expect(page).toHaveURL('/')
  arrive()
  await expect(page.getByText('از گروه خارج شدید')).toBeVisible()
  await expect(button(sara, 'ویرایش نام گروه')).toBeVisible()
})

test('the second half of a double tap does not hit what lay behind the sheet', async ({
  page,
  lab,
}) => {
  await openDetails(page, lab.driver.group(FAMILY))
  await page.getByRole('button', { name: 'اعلان‌ها' }).click()
  const cancel = button(page, 'انصراف')
  // The first tap closes the sheet, and the second falls on the same spot, where the members of
  // the group now lie.
  await doubleTap(cancel)
  await expect(cancel).toBeHidden()
  await expect(dialog(page), 'no member is shown').toHaveAccessibleName('جزئیات گروه')
})

test('an owner ends a group for everybody', async ({ page, lab, openDevice }) => {
  const sara = await openDevice()
  await signedIn(sara, lab, SARA)
  await sara.goto('/')
  await startGroup(page, 'اردوی مدرسه')
  await makeGroup(page)
  // The unsent messages below need the new chat's text field, so the chat has to be open first.
  await heading(page, 'اردوی مدرسه').waitFor()
  await expect(row(sara, 'اردوی مدرسه')).toBeVisible()
  await leaveUnsent(page, lab)
  await jumpTo(page, `/chat/${lab.driver.group('اردوی مدرسه')}?modal=group-settings`)
  await page.getByRole('button', { name: /^حذف گروه/ }).click()
  // A refused message can carry a button of the same name; the one of the confirmation comes last.
  await button(page, 'حذف').last().click()
  await expect(page.getByText('گروه حذف شد')).toBeVisible()
  await expect(page).toHaveURL('/')
  for (const member of [page, sara]) await expect(row(member, 'اردوی مدرسه')).toBeHidden()
  // Neither the refused message nor the draft may hold the page once their group has ended.
  expect(await isHeld(page), 'nothing is left to be sent').toBe(false)
})
