/*
 * Plays a parent at the home plan in a real browser, and checks that practices, therapist's tasks
 * and their photos stay right when answers fail, come late or get lost. The tests set data and
 * faults through `lab.driver`, open the page with `openToday`, and act through the small locator
 * helpers. Many then compare the screen with what the driver has stored. A fault has to be set
 * before the press whose request it should hit, and an answer held by `heldAnswer` waits until
 * `arrive` is called.
 */
import type { Locator, Page } from '@playwright/test'
import { hummedTune } from '../../services/chat/seed/voice.ts'
import { DRAWINGS } from '../../services/journey/seed/drawings.ts'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'

/**
 * Fits a path such as `/children/x/plan`, with one segment in the middle. The read at
 * `/profiles/x/plan` does not fit, so each can be made to fail without the other.
 */
const TASKS = /\/children\/[^/]+\/plan$/
const PHOTO = { name: 'photo.png', mimeType: 'image/png', buffer: Buffer.from(DRAWINGS[0]) }

/**
 * The switch, the language and the sign-in all come before `goto`, so that the first load already
 * has them.
 */
async function openToday(page: Page, lab: Lab, tab = 'today', language = 'en') {
  lab.configure({ switches: { skills: true } })
  await inLanguage(page, language)
  await signedIn(page, lab, MARYAM)
  await page.goto(`/journey?view=growth&tab=${tab}`)
}

/**
 * `exact` counts for string names alone; with a pattern, the anchors in it decide what fits.
 */
const button = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true })
/**
 * Focuses the button and sends Enter. Unlike a click, this does not wait until the button is
 * enabled and uncovered, so a test that depends on that has to wait for it first.
 */
const press = (place: Page | Locator, name: string | RegExp) => button(place, name).press('Enter')
const card = (page: Page, name: string) => page.getByRole('article', { name, exact: true })
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })

/** A task that is due before those of the seed. */
function giveTask(lab: Lab, nodeKey: string, title: string, own = {}) {
  const tasks = lab.driver.tasks(MARYAM)
  // `own` is spread last and wins over the defaults: with a `dueAt` of 2 January 2020, "Jump"
  // falls due a day after a "Chart" that keeps 1 January.
  const id = tasks.give(ELHAM, nodeKey, {
    title,
    dueAt: '2020-01-01T12:00:00Z',
    tool: 'chart',
    ...own,
  })
  // Looks the task up anew at each call, so it shows what the page has written since; it gives
  // undefined once no task has this id.
  return { id, stored: () => tasks.all().find((task) => task.id === id) }
}

async function pick(page: Page, file: typeof PHOTO, source = 'Gallery') {
  // The wait starts before the press, since a chooser that opens at once would otherwise be
  // missed.
  const opened = page.waitForEvent('filechooser')
  await press(page, source)
  const chooser = await opened
  await chooser.setFiles(file)
  // The file input itself, for tests that look at its attributes or fill it without the chooser.
  return chooser.element()
}

test('a practice is chosen, done and undone, and no lost answer counts it twice', async ({
  page,
  lab,
}) => {
  const nika = lab.driver.growth(MARYAM)
  const logged = () => nika.entries().filter(({ type }) => type === 'practice_logged').length
  const before = logged()
  const chosen = lab.driver.growthStep('expressive_language_5').practices[1]?.title ?? ''
  await openToday(page, lab)
  await press(page, 'How to practise')
  await press(page, /^In the home plan/)
  // The press before this one changes the button's name and starts work; the next choice waits
  // until that work is over.
  await expect(button(page, /^Add to the home plan/)).not.toHaveAttribute('aria-busy')
  await page.getByRole('radio', { name: chosen }).click()
  await press(page, /^Add to the home plan/)
  await expect(button(page, /^In the home plan/)).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card(page, chosen)).toBeVisible()
  await expectUsableByEverybody(page, 'main')

  // A locator is resolved again at each use, so `first` still works after the page has gone to
  // another screen and back.
  const first = page.getByRole('article').filter({ hasText: 'this week' }).first()
  await button(first, 'We did it').click()
  await expect(first).toContainText('Done today ✓')
  expect(logged()).toBe(before + 1)
  await button(page, 'Undo').click()
  await expect(button(first, 'We did it')).toBeVisible()
  expect(logged()).toBe(before)
  // The old "Undo" must be gone before the next practice is logged, as a locator that finds two
  // buttons cannot be pressed.
  await expect(button(page, 'Undo')).toHaveCount(0)

  // The read after it fails, which gives no second button; and "Undo" is pressed on the next screen.
  lab.driver.fault({ path: /\/today$/, answer: { status: 500 } })
  await press(first, 'We did it')
  // Sonner stops a toast's countdown while the pointer rests on it, which keeps "Undo" there for
  // the next screen.
  await button(page, 'Undo').hover()
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(first).toContainText('Done today ✓')
  expect(logged()).toBe(before + 1)
  await press(page, 'The whole home plan (5)')
  await expect(button(page, /Done today ✓$/)).toBeVisible()
  await press(page, 'Undo')
  await expect(button(page, /Done today ✓$/)).toBeHidden()
  await page.goBack()

  // The log is written but both answers are lost, so the page has to learn from its next read that
  // it is done. The count is `before + 1`, because the earlier two were undone.
  lab.driver.fault({ path: '/practices/log', times: 2, lose: 'answer' })
  await press(first, 'We did it')
  await expect(first).toContainText('Done today ✓')
  expect(logged()).toBe(before + 1)

  // Neither the write nor the read after it is answered.
  await press(page, 'The whole home plan (5)')
  await press(page, new RegExp(`^${chosen}`))
  lab.driver.fault({ path: '/practices/log', times: 2, lose: 'answer' })
  lab.driver.fault({ path: /\/profiles\/[^/]+\/plan$/, answer: { status: 500 } })
  await press(page, 'We did it')
  await expect(page.getByRole('dialog').getByRole('alert')).toHaveText(/^We can't tell yet/)
  await page.keyboard.press('Escape')
  // This opens the practice that was logged earlier, whose dialog must not show the doubt about
  // the other one.
  await press(page, /Done today ✓$/)
  await expect(page.getByRole('dialog')).toContainText('Done today ✓')
  await expect(page.getByRole('dialog').getByRole('alert')).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(button(page, new RegExp(`^${chosen}.*Done today`))).toBeVisible()
  // One for `first` and one for `chosen`: the two lost answers to the second write have added
  // nothing more.
  expect(logged()).toBe(before + 2)
})

test('a task is done with a note that nothing loses, and asks whether the step is learned', async ({
  page,
  lab,
}) => {
  const step = 'dressing_hygiene_3'
  const chart = giveTask(lab, step, 'Chart')
  const jump = giveTask(lab, 'motor_6', 'Jump', { dueAt: '2020-01-02T12:00:00Z' })
  const note = page.getByLabel('A note for the therapist (optional)')
  await openToday(page, lab)
  await press(card(page, 'Chart'), 'Done')
  await note.fill('She did it alone')
  // A typed note holds the page until it is sent; after the completion below, `isHeld` is false
  // again.
  expect(await isHeld(page)).toBe(true)
  await expectUsableByEverybody(page, '[role="dialog"]')
  await page.keyboard.press('Escape')
  await press(page, /^The whole home plan/)
  await expect(button(page, /^Chart/)).toBeVisible()
  await expectUsableByEverybody(page, 'main')
  await page.goBack()
  await press(card(page, 'Chart'), 'Done')
  // The draft has outlived the closed sheet, a visit to the whole plan and the way back.
  await expect(note).toHaveValue('She did it alone')

  // Here the requests themselves are lost, so nothing is stored. The sheet may claim neither
  // success nor failure, and has to keep the note for another try.
  lab.driver.fault({ path: ':complete', times: 2, lose: 'request' })
  await press(sheet(page, 'Chart'), 'Done')
  await expect(sheet(page, 'Chart').getByRole('alert')).toHaveText(/^We can't tell yet/)
  await expect(note).toHaveValue('She did it alone')
  // This time the completion arrives and its answers are lost. The sheet must find that out and
  // move on to its question, with the note stored.
  lab.driver.fault({ path: ':complete', times: 2, lose: 'answer' })
  await press(sheet(page, 'Chart'), 'Done')
  await expect(sheet(page, 'Chart').getByRole('alert')).toHaveText(/^Has .* learned/)
  expect(chart.stored()?.completion).toMatchObject({ note: 'She did it alone' })

  // A failed read of the tasks takes none of them away.
  lab.driver.fault({ path: TASKS, answer: { status: 500 } })
  await press(page, 'Yes, learned')
  await expect(page.getByText("The therapist's tasks didn't open just now.")).toBeVisible()
  expect(lab.driver.growth(MARYAM).status(step)).toBe('achieved')
  await expect(sheet(page, 'Chart')).toContainText('Done ✓')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('article').first()).toHaveText(/^Chart.*Done ✓.*She did it alone/)
  await expect(card(page, 'Chart')).toBeFocused()
  expect(await isHeld(page)).toBe(false)

  // The other parent was quicker.
  await press(card(page, 'Jump'), 'Done')
  await note.fill('Twice today')
  // Completed behind the page's back while the sheet is open, so the press that follows meets a
  // finished task and its note has nowhere to go.
  lab.driver.tasks(MARYAM).complete(jump.id)
  await press(sheet(page, 'Jump'), 'Done')
  await expect(sheet(page, 'Jump').getByRole('alert')).toHaveText(/wasn't sent: .Twice today/)
  await expect(sheet(page, 'Jump')).toContainText('Confirming this step is up to them.')
  await page.keyboard.press('Escape')

  // A failure is told wherever the family has gone meanwhile.
  const held = heldAnswer()
  await page.reload()
  await press(page, /^The whole home plan/)
  // Fits a name that reaches "By " before any ✓, so a task with its tick ahead of that is passed
  // over.
  await press(page, /^[^✓]*By /)
  lab.driver.fault({ path: ':complete', delay: held.delay, answer: { status: 400 } })
  await press(page.getByRole('dialog'), 'Done')
  await jumpTo(page, '/journey?view=growth&tab=today')
  // The answer is let go only after the sheet has disappeared, otherwise the failure could be told
  // there and not in a toast.
  await expect(page.getByRole('dialog')).toBeHidden()
  held.arrive()
  await expect(page.locator('[data-sonner-toast]')).toHaveText(/: That wasn't saved/)

  await press(page, /^The whole home plan/)
  await expect(button(page, /^Chart.*Done ✓/)).toBeVisible()
})

test('what comes late moves nothing that can be tapped, and a press shows it', async ({
  page,
  lab,
}) => {
  giveTask(lab, 'motor_6', 'Jump')
  const main = page.getByRole('main')
  // Text and height of every button in reading order, so that a moved, renamed or inserted one
  // shows up as a difference.
  const places = () =>
    main
      .getByRole('button')
      .evaluateAll((all) => all.map((one) => [one.textContent, one.getBoundingClientRect().y]))

  async function hold(...paths: RegExp[]) {
    const held = heldAnswer()
    for (const path of paths) lab.driver.fault({ path, delay: held.delay })
    // Listening starts here, before the page sends anything, because `waitForResponse` does not
    // see answers that have already come.
    const answers = paths.map((path) =>
      page.waitForResponse((answer) => path.test(new URL(answer.url()).pathname)),
    )
    // Lets all held answers go together, waits for each body to end, then gives the page 200 ms to
    // draw. Measuring sooner could miss a shift.
    return async () => {
      held.arrive()
      for (const answer of await Promise.all(answers)) await answer.finished()
      await page.evaluate(() => new Promise((drawn) => setTimeout(drawn, 200)))
    }
  }

  const arrive = await hold(TASKS, /\/state$/, /\/triage\/next$/)
  await openToday(page, lab)
  await expect(main).toContainText('this week')
  const before = await places()
  await expect(main).toContainText("The therapist's tasks didn't open")
  await arrive()
  await expect(main).toContainText("The therapist's tasks are here now")
  // New buttons may follow at the end, so only the first `before.length` entries are compared:
  // with six buttons before, those six must keep their text and height.
  expect((await places()).slice(0, before.length)).toEqual(before)
  await press(page, 'Open')
  await expect(card(page, 'Jump')).toBeVisible()

  const arriveAgain = await hold(TASKS, /\/state$/)
  await press(page, /^The whole home plan/)
  // The old screen has to be gone first, or `whole` would hold the places of its buttons.
  await expect(button(page, /^The whole home plan/)).toBeHidden()
  await expect(main).toContainText('this week')
  const whole = await places()
  await arriveAgain()
  // Here the lists are compared whole, so not even a button at the end may be added.
  expect(await places()).toEqual(whole)
  await press(page, 'Open')
  await expect(button(page, /^Jump/)).toBeVisible()
})

test('a corrected note is not called sent when the first one has arrived', async ({
  page,
  lab,
}) => {
  const { stored } = giveTask(lab, 'motor_6', 'Jump')
  const task = sheet(page, 'Jump')
  const note = page.getByLabel('A note for the therapist (optional)')
  await openToday(page, lab)
  await press(card(page, 'Jump'), 'Done')
  await note.fill('Twice')
  lab.driver.fault({ path: ':complete', times: 2, lose: 'answer' })
  // With both answers lost and the read after them failing too, the sheet cannot know that "Twice"
  // has arrived.
  lab.driver.fault({ path: TASKS, answer: { status: 500 } })
  await press(task, 'Done')
  await expect(task.getByRole('alert')).toHaveText(/^We can't tell yet/)
  await note.fill('Twice, holding my hand')
  await press(task, 'Done')
  await expect(task.getByRole('alert')).toHaveText(/wasn't sent: .Twice, holding my hand/)
  await expect(task).toContainText('Done ✓')
  // The second press finds the task completed with another note. The first note stays stored, and
  // the corrected one is reported as unsent instead of being taken for it.
  expect(stored()?.completion).toMatchObject({ note: 'Twice' })
})

test('whoever has left hears how it ended', async ({ page, lab }) => {
  const nika = lab.driver.growth(MARYAM)
  const logged = () => nika.entries().filter(({ type }) => type === 'practice_logged').length
  const before = logged()
  const first = page.getByRole('article').filter({ hasText: 'this week' }).first()
  const toast = page.locator('[data-sonner-toast]')
  await openToday(page, lab)

  const refused = heldAnswer()
  lab.driver.fault({ path: '/practices/log', delay: refused.delay, answer: { status: 422 } })
  // Two quick taps, yet `toast` has to match a single element below, so a second report would fail
  // the test.
  await doubleTap(button(first, 'We did it'))
  await jumpTo(page, '/journey?view=growth&tab=map')
  await expect(first).toBeHidden()
  refused.arrive()
  await expect(toast).toContainText(/: That wasn't saved/)
  await button(toast, 'Open').click()
  await expect(button(first, 'We did it')).toBeVisible()

  const cut = heldAnswer()
  lab.driver.fault({ path: '/practices/log', delay: cut.delay, lose: 'connection' })
  await press(first, 'We did it')
  await jumpTo(page, '/journey?view=growth&tab=map')
  await expect(first).toBeHidden()
  cut.arrive()
  await expect(button(page, 'Undo')).toBeVisible()
  // The refused log added nothing and the one whose connection broke counts once, hence `before +
  // 1`.
  expect(logged()).toBe(before + 1)

  // The other parent was quicker.
  const jump = giveTask(lab, 'motor_6', 'Jump')
  await page.goto('/journey?view=growth&tab=today')
  await press(card(page, 'Jump'), 'Done')
  await page.getByLabel('A note for the therapist (optional)').fill('Twice today')
  const late = heldAnswer()
  lab.driver.fault({ path: ':complete', delay: late.delay, lose: 'request' })
  await press(sheet(page, 'Jump'), 'Done')
  await jumpTo(page, '/journey?view=growth&tab=map')
  await expect(sheet(page, 'Jump')).toBeHidden()
  // Must come before `arrive`: the first request is lost, and the page has to find the task
  // already completed by someone else.
  lab.driver.tasks(MARYAM).complete(jump.id)
  late.arrive()
  await expect(toast).toHaveText(/your note wasn't sent: .Twice today/)
})

test('a photo is previewed, sent, viewed and removed, and what does not fit is refused', async ({
  page,
  lab,
}) => {
  const { id, stored } = giveTask(lab, 'motor_6', 'Jump')
  lab.driver.tasks(MARYAM).pause(id)
  const task = sheet(page, 'Jump')
  const add = 'Add a photo or video'
  await openToday(page, lab)
  await press(card(page, 'Jump'), 'Done')
  await expect(task).toContainText('connection is paused for now. You can still do this')
  await press(task, add)
  // `field` stays usable as long as the page keeps this same input; its last use comes before the
  // reload further down.
  const field = await pick(page, PHOTO, 'Camera (photo)')
  expect(await field.getAttribute('capture')).toBe('environment')
  await expect(page.getByRole('img', { name: 'photo' })).toBeVisible()
  await expectUsableByEverybody(page, '[role="dialog"]:not([aria-hidden])')
  expect(await isHeld(page)).toBe(true)
  await press(page, "Remove, don't send")

  // The camera's picture may be kept nowhere else: one that was not sent is offered again.
  await press(task, add)
  await pick(page, PHOTO)
  // The same input serves camera and gallery, so `capture` has to be taken off again, or a phone
  // would go on opening its camera.
  expect(await field.getAttribute('capture')).toBeNull()
  lab.driver.fault({ path: '/attachments/init', answer: { status: 500 } })
  await press(page, 'Send')
  await expect(task.getByRole('alert')).toBeVisible()
  // No file is picked this time: "Send" can be pressed only if the picture from the failed try is
  // still there.
  await press(task, add)
  const held = heldAnswer()
  // Holding the last step of the upload keeps the progress at 99%, long enough to see that adding
  // is disabled and the page is held.
  lab.driver.fault({ path: '/attachments/complete', delay: held.delay })
  lab.driver.fault({ path: '/evidence', lose: 'answer' })
  await press(page, 'Send')
  await expect(task.getByRole('progressbar')).toHaveAccessibleName('Sending… 99%')
  await expect(button(task, add)).toBeDisabled()
  expect(await isHeld(page)).toBe(true)
  held.arrive()
  await expect(button(task, 'photo').locator('img')).toHaveJSProperty('complete', true)
  // The answer to `/evidence` was lost, yet the photo is attached exactly once and the page is
  // free again.
  expect([stored()?.evidence.length, await isHeld(page)]).toEqual([1, false])

  await button(task, 'photo').click()
  await expect(sheet(page, 'photo').getByRole('img', { name: 'photo' })).toBeVisible()
  await expectUsableByEverybody(page, '.qu-live')
  await page.keyboard.press('Escape')
  await expect(button(task, 'photo')).toBeFocused()
  await press(task, 'Remove photo')
  await press(task, 'Yes, remove it')
  await expect(button(task, 'photo')).toBeHidden()
  expect(stored()?.evidence).toEqual([])

  await press(task, add)
  // The bytes are still those of the PNG; with just the name and type changed, the refusal must
  // come from these.
  await pick(page, { ...PHOTO, name: 'letter.pdf', mimeType: 'application/pdf' })
  await expect(task.getByRole('alert')).toHaveText(/^This kind of file cannot be sent/)

  // The fifth is one that this browser cannot read.
  for (let count = 0; count < 4; count++) lab.driver.tasks(MARYAM).addPicture(id)
  await press(task, add)
  await pick(page, { name: 'a.heic', mimeType: 'image/heic', buffer: Buffer.from('unreadable') })
  // Only the second read after it tells that it has arrived.
  lab.driver.fault({ path: '/evidence', lose: 'answer' })
  lab.driver.fault({ path: TASKS, answer: { status: 500 } })
  await press(page, 'Send')
  await expect(button(task, 'photo')).toHaveCount(5)
  await expect(task.getByRole('alert')).toBeHidden()
  // Four pictures from the driver and this one make five, the most that a task takes.
  await expect(button(task, add)).toBeDisabled()
  await button(task, 'photo').last().press('Enter')
  await expect(page.getByRole('alert')).toHaveText("This photo couldn't be opened here.")
  await page.keyboard.press('Escape')
  // Five tiles but four images: the unreadable file keeps its tile without a picture.
  await expect(button(task, 'photo').locator('img')).toHaveCount(4)
  // Fills the input directly, past the disabled button, so the limit has to hold there as well.
  await field.setInputFiles(PHOTO)
  await expect(task.getByRole('alert')).toHaveText('At most 5 per task.')

  // The other parent has removed the files meanwhile.
  lab.driver.fault({ path: '/download-url', times: Infinity, answer: { status: 404 } })
  await page.reload()
  await press(card(page, 'Jump'), 'Done')
  await button(task, 'photo').first().press('Enter')
  // Each round moves the page's clock on by four seconds and looks for half a second, so waits
  // between the page's tries pass without being sat through.
  await expect(async () => {
    await page.clock.fastForward(4000)
    await expect(page.getByRole('alert')).toHaveText(/couldn't be opened/, { timeout: 500 })
  }).toPass()
})

test('a recording that is being heard falls silent under the lock', async ({ page, lab }) => {
  giveTask(lab, 'motor_6', 'Jump')
  await openToday(page, lab)
  await press(card(page, 'Jump'), 'Done')
  await press(sheet(page, 'Jump'), 'Add a photo or video')
  await pick(page, { name: 'a.ogg', mimeType: 'audio/ogg', buffer: Buffer.from(hummedTune()) })
  const sound = page.locator('audio')
  // A recording that reaches its end counts as paused, so it loops; `paused` can then turn true
  // only because something stopped it.
  await sound.evaluate((player: HTMLAudioElement) => {
    player.loop = true
    return player.play()
  })
  await setPin(page, '2580')
  // The two absences mark the limit: after 59 seconds the sound still plays, after 60 it has to be
  // silent.
  await leaveFor(page, 59_000)
  await expect(sound).toHaveJSProperty('paused', false)
  await leaveFor(page, 60_000)
  await expect(sound).toHaveJSProperty('paused', true)
})

test('an upload outlasts its screen, its failure stays in sight, and arrows follow Persian', async ({
  page,
  lab,
}) => {
  // Sixty lines of instructions push the photos far below the view, so their addresses should not
  // be asked for until they are scrolled to.
  const { id } = giveTask(lab, 'motor_6', 'Jump', { instructions: 'بپر\n'.repeat(60) })
  const addresses: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/download-url')) addresses.push(request.url())
  })
  for (let count = 0; count < 3; count++) lab.driver.tasks(MARYAM).addPicture(id)
  await openToday(page, lab, 'today', 'fa')
  await press(card(page, 'Jump'), 'انجام شد')
  await expectUsableByEverybody(page, '[role="dialog"]')
  expect(addresses, 'asked for by tiles far below the view').toEqual([])
  await button(page, 'عکس').first().scrollIntoViewIfNeeded()
  await expect(button(page, 'عکس').locator('img')).toHaveCount(3)
  await page.keyboard.press('Escape')

  await press(card(page, 'Jump'), 'افزودن عکس یا ویدیو · ۳ عکس یا ویدیو')
  await pick(page, { ...PHOTO, name: 'too-long.mp4', mimeType: 'video/mp4' }, 'گالری')
  const held = heldAnswer()
  // With the first step of the upload held, the sheet can be left while sending is still under
  // way; the progress must then show on the next screen.
  lab.driver.fault({ path: '/attachments/init', delay: held.delay })
  await press(page, 'ارسال')
  await press(page, /^همهٔ برنامهٔ خانه/)
  await expect(button(page, /^Jump/)).toBeVisible()
  await expect(page.getByRole('progressbar')).toBeVisible()
  held.arrive()
  const refusal = /ویدیو باید کوتاه‌تر از ۱۲۰ ثانیه باشد.*-422-/
  // The refusal has to stand in the page as well as in the toast, since a toast goes away by
  // itself.
  await expect(page.getByRole('main').getByRole('alert')).toHaveText(refusal)
  await expect(page.locator('[data-sonner-toast]')).toHaveText(refusal)

  await press(page, /^Jump/)
  await button(page, 'عکس').first().press('Enter')
  const viewer = sheet(page, 'عکس')
  // Persian runs from right to left, so ArrowLeft goes forward. From 1 of 3, ArrowRight stays at
  // 1, then ArrowLeft gives 2, 3 and 3 again: neither end wraps round.
  for (const [key, position] of [
    ['ArrowRight', '۱ از ۳'],
    ['ArrowLeft', '۲ از ۳'],
    ['ArrowLeft', '۳ از ۳'],
    ['ArrowLeft', '۳ از ۳'],
  ] as const) {
    await page.keyboard.press(key)
    await expect(viewer).toContainText(position)
  }
})
