/*
 * Plays both sides of connecting a family and a therapist by a code. A code is made on the screen
 * or by `lab.driver.care`, travels as typed text, in a link's fragment or as a QR picture, and
 * ends as a connection, a refusal or a cancelled code. Lost requests and lost answers leave the
 * screen unsure of the outcome, and the tests compare what it then claims with what the driver
 * knows. Roles matter for the order of calls: licences, earlier connections and faults have to be
 * arranged before the page reads or sends anything that depends on them.
 */
import type { Page } from '@playwright/test'
import jsQR from 'jsqr'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM, REZA, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

/**
 * Already contains a query, so further parameters are added with `&`.
 */
const THERAPISTS = '/journey?view=therapists'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const region = (page: Page, name: string) => page.getByRole('region', { name })
const alert = (page: Page) => page.getByRole('main').getByRole('alert')
/**
 * Found by its placeholder because that is the same in the Persian and the English interface, and
 * the tests fill the field in both.
 */
const codeField = (page: Page) => page.getByPlaceholder('K7PQ-3XMA')
/**
 * Reading the clipboard needs a permission, which a test has to grant to the browser context
 * beforehand.
 */
const clipboard = (page: Page) => page.evaluate(() => navigator.clipboard.readText())
/**
 * Codes are kept as eight plain characters; only the display splits them, so `K7PQ3XMA` becomes
 * `K7PQ-3XMA`.
 */
const hyphenated = (code: string) => `${code.slice(0, 4)}-${code.slice(4)}`

async function enter(page: Page, code: string): Promise<void> {
  await codeField(page).fill(code)
  await codeField(page).press('Enter')
}

/**
 * Leaves Reza verified. Without this a family that enters his code is refused, which one of the
 * tests below relies on.
 */
function verifyReza({ driver }: Lab): void {
  driver.submitLicence(REZA)
  driver.reviewLicence(REZA, 'verified')
}

/** The line breaks for the answer and for the read after it; the next press finds the code spent. */
async function connectUnheard(page: Page, { driver }: Lab): Promise<void> {
  // `route.fetch()` lets the server accept the code, and `route.abort()` then keeps the answer
  // from the page, so the connection exists while the screen sees a failure. The fault is set
  // before the fetch, so it is ready for the page's follow-up read. With `times: 1` a later press
  // goes through untouched.
  await page.route(
    '**/care-invites/accept',
    async (route) => {
      driver.fault({ path: '/family/care-connections', lose: 'request' })
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await button(page, 'Connect').press('Enter')
  await expect(alert(page)).toContainText("We can't tell yet")
}

/** What a camera would read off the screen. */
async function scan(page: Page): Promise<URL> {
  const picture = await page.getByRole('img', { name: /QR/ }).screenshot()
  // The browser decodes the picture, since it has the image and canvas functions for that. Only
  // plain values cross over: the bytes go in as an array of numbers and the pixels come back as
  // one comma-separated string.
  const { pixels, width, height } = await page.evaluate(
    async (bytes) => {
      const image = await createImageBitmap(new Blob([new Uint8Array(bytes)]))
      const { width, height } = image
      const canvas = new OffscreenCanvas(width, height).getContext('2d')
      canvas?.drawImage(image, 0, 0)
      return { pixels: canvas?.getImageData(0, 0, width, height).data.join(), width, height }
    },
    [...picture],
  )
  // Turns the string back into bytes, four for each pixel (red, green, blue, opacity), which is
  // the layout jsQR reads.
  const rgba = Uint8ClampedArray.from(pixels?.split(',') ?? [], Number)
  return new URL(jsQR(rgba, width, height)?.data ?? '')
}

test.beforeEach(({ lab }) => lab.configure({ switches: { assistantShell: true, skills: true } }))

test('a family makes a code for two parts, and the therapist types it in', async ({
  page,
  lab,
  openDevice,
}) => {
  // Triples the time limit, as this test runs through two devices one after the other.
  test.slow()
  verifyReza(lab)
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const fetched: string[] = []
  // Listens from before the first navigation and on the family's page alone, so the later checks
  // cover its whole visit and nothing that Reza's device loads.
  page.on('request', (request) => fetched.push(request.url()))
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey')
  await page.getByRole('button', { name: /^درمانگرها/ }).click()
  await button(page, 'افزودن').click()
  await page.getByRole('button', { name: 'ساختن کد برای درمانگر' }).click()
  await page.getByRole('radio', { name: 'دیدن و ثبت' }).check()
  await button(page, 'فقط بعضی شاخه‌ها').click()
  // Limiting the access to some branches without picking one would leave nothing to share, so the
  // code cannot be made yet.
  await expect(button(page, 'ساختن کد')).toBeDisabled()
  await page.getByRole('checkbox', { name: 'حرف زدن' }).check()
  await page.getByRole('checkbox', { name: 'فهمیدن حرف‌ها' }).check()
  await button(page, 'گفتاردرمانگر').click()
  await expectUsableByEverybody(page)
  // The code for drawing the QR picture is fetched only when there is something to draw: not at
  // all up to here, and once after the code is made.
  expect(fetched.filter((url) => url.includes('qr-drawing'))).toEqual([])
  await button(page, 'ساختن کد').click()

  const parts = 'فقط در این شاخه‌ها: حرف زدن، فهمیدن حرف‌ها.'
  await expect(page.getByText(parts)).toBeVisible()
  const [code = ''] = lab.driver.care.openCodes(MARYAM, 'family')
  await expect(page.getByTestId('care-code')).toHaveText(hyphenated(code))
  // The surrounding page runs from right to left; without its own direction the two halves of the
  // code could appear swapped.
  await expect(page.getByTestId('care-code')).toHaveCSS('direction', 'ltr')
  const link = await scan(page)
  // The code stands after the `#`, a part of the address that browsers do not send to the server.
  expect(link.pathname + link.hash).toBe(`/care-invite/practitioner#${code}`)
  expect(fetched.filter((url) => url.includes('qr-drawing'))).toHaveLength(1)
  await expectUsableByEverybody(page)
  await button(page, 'ارسال لینک').click()
  await expect(page.getByText('لینک کپی شد.')).toBeVisible()
  // The copied message has two lines: a text with the hyphenated code, and the link alone.
  expect((await clipboard(page)).split('\n')).toEqual([
    expect.stringContaining(hyphenated(code)),
    link.href,
  ])
  await button(page, 'کپی کد').press('Enter')
  // The clipboard still holds the message until the new copy is done, hence the polling. This
  // button copies the code without its hyphen.
  await expect.poll(() => clipboard(page)).toBe(code)

  const reza = await openDevice()
  await signedIn(reza, lab, REZA, 'practitioner')
  await reza.goto('/practitioner')
  await button(reza, 'وارد کردن کد خانواده').click()
  // Swaps each digit for the Persian one at the same position, so a 7 becomes ۷. Together with the
  // lower case and the hyphen, this is the least tidy form in which the field must still recognise
  // the code.
  const typed = hyphenated(code).replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'.charAt(Number(digit)))
  await enter(reza, typed.toLowerCase())
  await expect(reza.getByRole('heading', { name: /دعوت به کار با .نیکا/ })).toBeVisible()
  await expect(reza.getByText(parts)).toBeVisible()
  // The server redeems the code but its answer is lost. The page still has to arrive at the button
  // that leads on, without a second press on accept.
  lab.driver.fault({ path: '/care-invites/redeem', lose: 'answer' })
  await button(reza, 'پذیرفتن').click()
  await button(reza, 'رفتن به بخش درمانگر').press('Enter')
  await expect(reza.getByRole('main').getByText('نیکا', { exact: true })).toBeVisible()
  // The family's choices, as the server holds them: the level for seeing and recording, and the
  // two ticked branches.
  expect(lab.driver.care.clientsOf(REZA)).toMatchObject([
    { level: 'log', branches: ['expressive_language', 'receptive_language'] },
  ])

  await button(page, 'تمام').press('Enter')
  await expect(region(page, 'درمانگرهای وصل‌شده')).toContainText(
    /رضا فروتن.گفتاردرمانگر. · دیدن و ثبت/,
  )
  await expect(region(page, 'کدهای استفاده‌نشده')).toBeHidden()
  expect(fetched.filter((url) => /RedeemPage|InvitePage|PractitionerHome/.test(url))).toEqual([])
})

test('a therapist invites, the family opens the link, connects and disconnects', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  verifyReza(lab)
  const reza = await openDevice()
  await inLanguage(reza, 'en')
  await signedIn(reza, lab, REZA, 'practitioner')
  await reza.goto('/practitioner')
  await button(reza, 'Invite a family').click()
  const link = await scan(reza)
  const codes = lab.driver.care.openCodes(REZA, 'practitioner')
  // Comparing whole lists shows two things at once: exactly one code is open, and it is the one in
  // the picture.
  expect(codes.map((code) => `/care-invite/family#${code}`)).toEqual([link.pathname + link.hash])
  await expect(region(reza, 'Codes not used yet')).toContainText('The code above.')

  await inLanguage(page, 'en')
  await page.setViewportSize({ width: 1280, height: 800 })
  await signedIn(page, lab, MARYAM)
  await page.goto(link.pathname + link.hash)
  // Three pages' files come one after the other, which takes long on a busy machine.
  await codeField(page).waitFor()
  // There is a single code at this point, so joining the list yields just that code.
  await expect(codeField(page)).toHaveValue(codes.join())
  // A locator is looked up anew at each use, so the same one finds a different entry once the
  // connection is made. The one-item list also demands that a single entry is marked.
  const marked = page.getByRole('navigation').locator('[aria-current="page"]')
  await expect(marked).toHaveText(['Connect a therapist'])
  await button(page, 'See the invitation').click()
  await expect(page.getByText('Verified')).toBeVisible()
  await expect(button(page, 'Speech therapist')).toHaveAttribute('aria-pressed', 'true')
  await expectUsableByEverybody(page)

  await connectUnheard(page, lab)
  await expect(alert(page)).toBeInViewport()
  // The family itself has used the code up by now, so this press has to end in the finished
  // connection and not in a complaint about a spent code.
  await button(page, 'Connect').press('Enter')
  await expect(page.getByText(/رضا فروتن. is connected to .نیکا/)).toBeVisible()
  await expect(page).toHaveURL(THERAPISTS)
  await expect(marked).toHaveAttribute('href', '/journey')
  await button(reza, 'Back').click()
  await expect(reza.getByRole('main').getByText('نیکا', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: 'رضا فروتن' }).click()
  await page.getByRole('button', { name: 'What they can do' }).press('Enter')
  await expect(page.getByRole('dialog').locator('[aria-current]')).toContainText('and confirm')
  await expectUsableByEverybody(page, '[role="dialog"]')
  await page.keyboard.press('Escape')
  const detail = page.url()
  // A failed reading of the connections must lead to an error with a way to retry, not to the
  // claim that this connection has ended.
  lab.driver.fault({ path: '/family/care-connections', answer: { status: 500 } })
  await page.reload()
  await expect(alert(page)).toContainText('That did not work.')
  await expect(page.getByText('This connection has ended.')).toBeHidden()
  await button(page, 'Try again').click()

  await button(page, 'Disconnect').press('Enter')
  // Looked up inside the dialog, because the page behind it has a button of the same name.
  const confirm = page.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' })
  lab.driver.fault({ path: '/revoke', lose: 'request' })
  await confirm.click()
  await expect(page.getByRole('alertdialog')).toContainText("We can't tell yet")
  // The family's first request never arrived, and now the therapist leaves first. The second
  // attempt finds the connection gone: the family gets what it wanted, while the past connections
  // still say who ended it.
  lab.driver.care.revoke(REZA, MARYAM, 'left_by_practitioner')
  await confirm.click()
  await expect(page.getByText('Disconnected.', { exact: true })).toBeVisible()
  await expect(region(page, 'Past connections')).toContainText(
    'The therapist ended the connection.',
  )
  await expectUsableByEverybody(page, 'main')
  await page.getByRole('button', { name: 'الهام نیک‌روش' }).press('Enter')
  await button(page, 'Disconnect').press('Enter')
  // Here the server does disconnect and only the answer is lost, so the list has to become empty
  // without another press.
  lab.driver.fault({ path: '/revoke', lose: 'answer' })
  await confirm.press('Enter')
  await expect(page.getByText('No therapist is connected')).toBeVisible()
  // An old address of a connection has to explain that it has ended, even after a fresh load.
  await page.goto(detail)
  await expect(page.getByText('This connection has ended.')).toBeVisible()
})

test('a family without a child is told why its therapist waits, and finds the code after the setup', async ({
  page,
  lab,
}) => {
  const code = lab.driver.care.practitionerCode(REZA)
  await inLanguage(page, 'en')
  await signedIn(page, lab, SARA)
  // Both ways in have to give the same explanation. The link comes last, because its code is the
  // one expected in the field after the whole setup.
  for (const way of ['/journey?view=therapists&step=enter', `/care-invite/family#${code}`]) {
    await page.goto(way)
    await expect(page.getByText('You can connect to the therapist once')).toBeVisible()
  }
  await expectUsableByEverybody(page)
  await button(page, 'Create their Living Profile').click()
  await page.getByLabel('First name').fill('Tara')
  await page.getByLabel('Last name').fill('Azadi')
  await button(page, 'Girl').click()
  await page.getByLabel('Day').selectOption('15')
  await page.getByLabel('Month').selectOption('6')
  await page.getByLabel('Year').selectOption('2020')
  await button(page, 'Continue').press('Enter')
  await button(page, 'Skip').press('Enter')
  for (const step of ['Everyday life', 'Starting point']) {
    // Both steps have a Later button, so the heading is awaited first; otherwise the second press
    // could hit the step that is just closing.
    await expect(page.getByRole('heading', { name: step })).toBeVisible()
    await button(page, 'Later').press('Enter')
  }
  await expect(codeField(page)).toHaveValue(code)
})

test('a link for the other home is carried there, also when the account cannot be read', async ({
  page,
  lab,
  openDevice,
}) => {
  // Elham starts out connected to this family, so the connection has to go before a new code can
  // make sense for her.
  lab.driver.care.revoke(ELHAM, MARYAM)
  const code = lab.driver.care.familyCode(MARYAM)
  // The link carries the code in lower case, while the address and the field further down must
  // show it in its original form.
  const link = `/care-invite/practitioner#${code.toLowerCase()}`
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM)
  const { delay, arrive } = heldAnswer()
  // Holds the account's data back, so that the waiting state stays on the screen long enough to be
  // checked.
  lab.driver.fault({ path: '/identity/me', delay })
  await page.goto(link)
  await expect(page.getByRole('status', { name: 'Opening…' })).toBeVisible()
  arrive()
  const body = { statusCode: 404, message: 'PERSONA_NOT_AVAILABLE' }
  lab.driver.fault({ path: '/auth/context/switch', answer: { status: 404, body } })
  await button(page, 'Go to the therapist home').click()
  await expect(alert(page)).toHaveText('Going to that home is not ready here yet.')
  await expectUsableByEverybody(page)
  // From here on this page can no longer read the account at all, yet the switch must still
  // succeed and take the code along.
  await page.route('**/identity/me', (route) => route.abort())
  await button(page, 'Go to the therapist home').click()
  await expect(page).toHaveURL(`/practitioner/redeem#${code}`)
  await expect(codeField(page)).toHaveValue(code)
  // A code that Elham made as a family herself: one account may not stand on both sides of a
  // connection.
  await enter(page, lab.driver.care.familyCode(ELHAM))
  await expect(alert(page)).toContainText('You made this code with this same account')
  await enter(page, code)
  await expect(
    page.getByText('You can see the growth path, record and confirm steps.'),
  ).toBeVisible()
  await expectUsableByEverybody(page)

  const maryam = await openDevice()
  await signedIn(maryam, lab, MARYAM)
  await maryam.goto(link)
  await expect(maryam.getByText('این حساب نقش درمانگر ندارد.')).toBeVisible()
  // The one-item list means that staying is the sole button: without a therapist's role there is
  // no other home to offer.
  await expect(maryam.getByRole('button')).toHaveText(['ماندن در همین بخش'])
  // Every ordinary JavaScript object inherits something called `constructor`, so a careless lookup
  // by this name would find a value. It must be treated like any unknown side and lead to the
  // start page.
  await maryam.goto('/care-invite/constructor')
  await expect(maryam).toHaveURL('/')
})

test('a family is told why a code does not work, and cancels one of too many', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto(`${THERAPISTS}&step=enter`)
  // Seven characters, one short of a full code, so the field has to object before anything can be
  // looked up.
  await enter(page, 'K7PQ3XM')
  await expect(alert(page)).toContainText('A code is eight letters and digits')
  await expect(button(page, 'See the invitation')).toBeDisabled()

  // Reza's licence was not verified in this test and Elham is connected from the start, which
  // gives one refusal each. Going back has to clear both the field and the message before the next
  // code.
  for (const [therapist, refusal] of [
    [REZA, 'This therapist has not been verified yet.'],
    [ELHAM, 'This therapist is already connected'],
  ] as const) {
    await enter(page, care.practitionerCode(therapist))
    await button(page, 'Connect').press('Enter')
    await expect(alert(page)).toContainText(refusal)
    await button(page, 'Back').press('Enter')
    await expect(codeField(page)).toBeEmpty()
    await expect(alert(page)).toBeHidden()
  }

  // Were each Enter sent, these alone would use up the five tries.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/care-invites/preview', delay })
  // Lower case and a space still make eight valid characters. With the first lookup held open, the
  // five further presses must not send anything.
  await enter(page, 'k7pq 3xma')
  for (let press = 0; press < 5; press++) await codeField(page).press('Enter')
  arrive()
  // The held lookup was the first try, and each round waits for its message before sending one
  // more. That makes six in all: five are answered as not found, and the sixth meets the limit.
  for (let wrong = 1; wrong <= 5; wrong++) {
    await expect(alert(page)).toContainText('This code was not found.')
    // The wait is set up before the press so that a quick answer is not missed, and finishing it
    // keeps the next round from pressing while a lookup is open.
    const answer = page.waitForResponse('**/care-invites/preview')
    await codeField(page).press('Enter')
    await answer
  }
  await expect(alert(page)).toContainText('Several wrong codes')

  const codes = Array.from({ length: 20 }, () => care.familyCode(MARYAM))
  await page.goto(`${THERAPISTS}&step=issue`)
  await button(page, 'Make the code').click()
  await expect(alert(page)).toContainText('You have 20 unused codes.')
  await button(page, 'Back').click()
  const cancel = button(page, 'Cancel code')
  await expect(cancel).toHaveCount(20)
  await cancel.last().press('Enter')
  await expect(cancel).toHaveCount(19)
  // The list runs from newest to oldest, so its last button cancels the code made first. What
  // remains is the second to the twentieth, in reverse order.
  expect(care.openCodes(MARYAM, 'family')).toEqual(codes.slice(1).reverse())
})

test('a parent is not left believing that a therapist sees less than they do', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  verifyReza(lab)
  care.revoke(ELHAM, MARYAM)
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto(THERAPISTS)
  const nobody = page.getByText('No therapist is connected')
  async function add(how: string) {
    await button(page, 'Add').press('Enter')
    await page.getByRole('dialog').getByRole('button', { name: how }).press('Enter')
  }

  // What was read before the code was made says nothing of now.
  await nobody.waitFor()
  await add('Make a code for a therapist')
  await button(page, 'Make the code').press('Enter')
  await button(page, 'Done').waitFor()
  const { delay, arrive } = heldAnswer()
  // Delays the reading that follows Done. Until it arrives the screen knows only the older, empty
  // list, which it must not present as current; afterwards the same message is true and may
  // return.
  lab.driver.fault({ path: '/family/care-connections', delay })
  await button(page, 'Done').press('Enter')
  await expect(button(page, 'Cancel code')).toBeVisible()
  await expect(nobody).toBeHidden()
  arrive()
  await expect(nobody).toBeVisible()

  // The code closes, and Elham is in, just before it is cancelled.
  care.expireCode(care.openCodes(MARYAM, 'family').join())
  care.connect(ELHAM, MARYAM)
  // A second connection of the same therapist, of another kind. Ending one leaves the other, and
  // the dialog has to say so before the parent relies on it.
  care.connect(ELHAM, MARYAM, { kind: 'clinic' })
  await button(page, 'Cancel code').press('Enter')
  await expect(page.getByText('This code was no longer open.')).toBeVisible()
  await page.getByRole('button', { name: 'الهام نیک‌روش' }).first().press('Enter')
  await button(page, 'Disconnect').press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText('still sees the growth path')
  await button(page, 'Stay connected').press('Enter')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await button(page, 'Back').press('Enter')

  // The parent thinks better of it, after an attempt that only seemed to fail.
  await add("Enter a therapist's code")
  await enter(page, care.practitionerCode(REZA))
  await connectUnheard(page, lab)
  // The connection already exists with the access chosen first. Picking less now changes nothing,
  // so the screen must name the earlier choice and show the fuller rights that really apply.
  await page.getByRole('radio', { name: 'Only see' }).check()
  await button(page, 'Connect').press('Enter')
  await expect(page.getByText('with the access you chose earlier')).toBeVisible()
  await expect(page.getByRole('button', { name: 'What they can do' })).toContainText('and confirm')
})

test('a therapist gets a code once verified, and only by pressing for it', async ({
  page,
  lab,
}) => {
  lab.driver.submitLicence(REZA)
  let issued = 0
  page.on('request', (request) => {
    // Counts only requests that create a code: addresses that go on after `/care-invites`, such as
    // those for looking up or redeeming one, do not end this way.
    if (request.method() === 'POST' && request.url().endsWith('/care-invites')) issued++
  })
  await inLanguage(page, 'en')
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner?view=invite')
  await expect(page.getByText('Your Medical Council number is being checked.')).toBeVisible()
  lab.driver.reviewLicence(REZA, 'verified')
  // Moves the page's clock on by 31 seconds without a reload, so the page has to notice the
  // verification by itself.
  await page.clock.fastForward(31_000)
  await expect(button(page, 'Invite a family')).toBeVisible()
  await expectUsableByEverybody(page)
  // Being verified and seeing the button must not create a code; the counter moves only with a
  // press.
  expect(issued).toBe(0)
  await button(page, 'Invite a family').press('Enter')
  await expect(page.getByTestId('care-code')).toBeVisible()
  await expectUsableByEverybody(page)
  // After a 500 it is unclear whether the code was cancelled, so it has to stay visible and the
  // button usable for another try.
  lab.driver.fault({ path: '/cancel', answer: { status: 500 } })
  await button(page, 'Cancel code').press('Enter')
  await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
  await expect(button(page, 'Cancel code')).toBeEnabled()
  await expect(page.getByTestId('care-code')).toBeVisible()
  // Now the code is closed on the server before the second press. Cancelling something no longer
  // open must still clear it from the screen and disable sending.
  lab.driver.care.expireCode(lab.driver.care.openCodes(REZA, 'practitioner').join())
  await button(page, 'Cancel code').press('Enter')
  await expect(page.getByTestId('care-code')).toBeHidden()
  await expect(button(page, 'Send the link')).toBeDisabled()
  expect(issued).toBe(1)

  // The browser may load the page again by itself, and a step back leads to it once more.
  for (let made = 0; made < 20; made++) lab.driver.care.practitionerCode(REZA)
  await page.goto('/practitioner')
  await button(page, 'Invite a family').press('Enter')
  // The earlier code has expired, so the twenty made by the driver fill the limit alone. The
  // refused press did send a request, which is why the counter reads two.
  await expect(alert(page)).toContainText('You have 20 unused codes.')
  expect(issued).toBe(2)
  await button(page, 'Cancel code').last().press('Enter')
  await expect(alert(page)).toHaveCount(0)
  // Loading the page again must only read: nineteen codes are left after the cancelling, and the
  // counter stays at two.
  await page.reload()
  await expect(button(page, 'Cancel code')).toHaveCount(19)
  expect(issued).toBe(2)
  // With one place free again, a press brings a code once more.
  await button(page, 'Invite a family').press('Enter')
  await expect(page.getByTestId('care-code')).toBeVisible()
})
