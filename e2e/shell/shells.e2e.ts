import type { Locator, Page } from '@playwright/test'
import { AMIR, ELHAM, MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

const FAMILY_HOME = { skills: true, assistantShell: true }
const CHATS_HOME = { skills: true, assistantShell: false }

const expectAt = (page: Page, address: string) =>
  expect(page).toHaveURL((url) => url.pathname + url.search === address)
const bar = (page: Page) => page.getByTestId('app-bar')
const tabs = (page: Page) => page.getByTestId('tab-bar')
const link = (page: Page, name: string) => page.getByRole('link', { name, exact: true })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test.describe('each deployment has its layout, for every screen and hand', () => {
  const cases = [
    { name: 'chats', switches: CHATS_HOME, phone: MARYAM, path: '/' },
    {
      name: 'assistant',
      switches: { skills: false, assistantShell: true },
      phone: MARYAM,
      path: '/',
    },
    { name: 'family', switches: FAMILY_HOME, phone: MARYAM, path: '/' },
    { name: 'therapist', switches: CHATS_HOME, phone: ELHAM, path: '/practitioner' },
  ] as const
  const looks = cases.flatMap((one) => [
    { ...one, language: 'fa' },
    { ...one, language: 'en' },
  ])
  for (const { name, switches, phone, path, language } of looks) {
    test(`${name}, ${language}`, async ({ page, lab }) => {
      lab.configure({ switches })
      await signedIn(page, lab, phone, name === 'therapist' ? 'practitioner' : 'family')
      await page.evaluate((code) => localStorage.setItem('quorel_lang', code), language)
      await page.goto(path)
      const onPhone = {
        chats: page.getByRole('navigation').getByRole('link'),
        assistant: page.getByRole('banner').getByRole('button'),
        family: page.getByTestId('family-shortcuts').getByRole('button'),
        therapist: tabs(page).getByRole('link'),
      }[name]
      await expect(onPhone).toHaveCount({ chats: 5, assistant: 1, family: 2, therapist: 4 }[name])
      // The bars are drawn before the file of the page between them has come.
      await expect(page.getByRole('main')).toBeVisible()
      await expectUsableByEverybody(page)

      await page.setViewportSize({ width: 1280, height: 800 })
      const side = page.getByRole('navigation', { name: language === 'fa' ? 'اصلی' : 'Primary' })
      await expect(side).toHaveCount(1)
      const { x = 0 } = (await side.boundingBox()) ?? {}
      expect(x > 640, 'where reading begins').toBe(language === 'fa')
      await expectUsableByEverybody(page)
    })
  }
})

for (const language of ['fa', 'en']) {
  test(`the titles of all tabs stand at one height, in both homes, ${language}`, async ({
    page,
    lab,
  }) => {
    lab.configure({ switches: CHATS_HOME })
    await inLanguage(page, language)
    const middles: number[] = []
    for (const [phone, persona, home, first] of [
      // The list of chats begins with the person's own name.
      [MARYAM, 'family', '/', 1],
      [ELHAM, 'practitioner', '/practitioner', 0],
    ] as const) {
      await signedIn(page, lab, phone, persona)
      await page.goto(home)
      const links = page.getByRole('navigation').getByRole('link')
      await links.first().waitFor()
      for (const tab of (await links.all()).slice(first)) {
        await tab.click()
        await expect(tab).toHaveAttribute('aria-current', 'page')
        // Some titles have a second line, which comes with what is read.
        await page.getByRole('main').getByRole('button').first().waitFor()
        const box = await page.getByRole('heading', { level: 1 }).boundingBox()
        middles.push(box ? box.y + box.height / 2 : Number.NaN)
      }
    }
    lab.configure({ switches: FAMILY_HOME })
    await signedIn(page, lab, MARYAM)
    await page.goto('/')
    const assistant = page.getByRole('heading', { name: language === 'fa' ? 'کورل' : 'Quorel' })
    const box = await assistant.boundingBox()
    middles.push(box ? box.y + box.height / 2 : Number.NaN)
    expect(middles).toHaveLength(9)
    expect(Math.max(...middles) - Math.min(...middles)).toBeLessThan(1)
  })
}

test('whoever has two homes goes from one to the other, where nothing of the first is left', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: CHATS_HOME })
  await signedIn(page, lab, ELHAM)
  await page.goto('/')
  await expect(page.getByText('مادران گفتاردرمانی')).toBeVisible()
  await button(page, 'منوی حساب').click()
  await expect(page.getByText('در بخش خانواده هستید')).toBeVisible()

  lab.driver.fault({ path: '/context/switch', answer: { status: 502 } })
  await button(page, 'رفتن به بخش درمانگر').click()
  await expect(page.getByText('رفتن به بخش دیگر انجام نشد')).toBeVisible()
  await expectAt(page, '/')
  await button(page, 'رفتن به بخش درمانگر').click()
  await expect(bar(page).getByRole('heading', { name: 'مراجعان' })).toBeVisible()
  await expect(page.getByText('مادران گفتاردرمانی')).toBeHidden()

  await page.getByTestId('persona-switch-button').click()
  await button(page, 'رفتن به بخش خانواده').click()
  await expectAt(page, '/')
  await expect(page.getByText('مادران گفتاردرمانی')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

for (const lose of ['answer', 'connection'] as const) {
  test(`a family takes on the role of a therapist, though the ${lose} is lost`, async ({
    page,
    lab,
  }) => {
    lab.configure({ switches: FAMILY_HOME })
    await page.setViewportSize({ width: 1280, height: 800 })
    await signedIn(page, lab, MARYAM)
    await page.goto('/today')
    await expect(page.getByTestId('persona-switch-button')).toHaveCount(0)
    await button(page, 'منوی حساب').click()
    await button(page, 'افزودن نقش درمانگر').click()
    await expectAt(page, '/account-setup/persona')
    await expect(page.getByRole('heading', { name: 'رشتهٔ شما چیست؟' })).toBeVisible()

    await page.getByRole('radio', { name: 'روان‌شناس' }).check()
    await page.getByLabel('شمارهٔ عضویت نظام روان‌شناسی').fill('555')
    // What the browser then sends again by itself, the service refuses.
    lab.driver.fault({ path: '/identity/me/personas', lose })
    await button(page, 'ادامه').click()
    await expectAt(page, '/practitioner')
  })
}

test('each tab of a therapist leads back to where they were in it', async ({ page, lab }) => {
  // So low that even a short page scrolls.
  await page.setViewportSize({ width: 390, height: 260 })
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/settings')
  await tabs(page).getByText('تمرین‌ها').click()
  await expectAt(page, '/practitioner/tasks')
  await tabs(page).getByText('منو').click()
  await expectAt(page, '/practitioner/settings')

  await bar(page).getByRole('button', { name: 'بازگشت' }).click()
  await expectAt(page, '/practitioner/tasks')
  await page.goForward()
  await expectAt(page, '/practitioner/settings')
  await tabs(page).getByText('منو').click()
  await expectAt(page, '/practitioner/more')
  await expect(page.getByTestId('app-bar-back')).toHaveCount(0)

  await tabs(page).getByText('مراجعان').click()
  await expect(page.getByRole('main').getByText('کیان', { exact: true })).toBeVisible()
  const outlet = page.locator('[data-shell-outlet]')
  const scrolled = () => outlet.evaluate((element) => element.scrollTop)
  await outlet.evaluate((element) => element.scrollTo(0, 10))
  await expect.poll(scrolled).toBe(10)
  await tabs(page).getByText('تمرین‌ها').click()
  await expect.poll(scrolled, 'a new page begins at its top').toBe(0)
  await page.goBack()
  await expect.poll(scrolled, 'a step back leads to where they were').toBe(10)
  await tabs(page).getByText('مراجعان').click()
  await expect.poll(scrolled, 'the tab that is open leads to its top').toBe(0)
})

test('the tabs make room for a footer, and the bar shows what the screen says', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/kit/screen')
  await expect(bar(page)).toContainText('نیکا · ۳ دارو')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('داروها')
  await expect(tabs(page)).toHaveCount(0)
  await button(page, 'دکمهٔ پایین صفحه').click()
  await expect(tabs(page)).toBeVisible()
})

test('a step back through the history leaves one view, and not the whole page', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: CHATS_HOME })
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  const cases = [
    { tab: 'Journey', rows: [/^Medication/, /Risperidone/, 'Change the dose or the times'] },
    { tab: 'Journey', rows: [/^What bothers/, 'History'] },
    { tab: 'Settings', rows: [/^Contact support/, 'New ticket'] },
  ]
  for (const { tab, rows } of cases) {
    await link(page, tab).click()
    for (const name of rows) {
      const row = page.getByRole('button', { name }).first()
      await row.click()
      await expect(row).toBeHidden()
    }
    for (const name of rows.toReversed()) {
      await page.goBack()
      await expect(page.getByRole('button', { name }).first()).toBeVisible()
    }
  }
})

test('a family finds its way back to the assistant from every page', async ({ page, lab }) => {
  lab.configure({ switches: FAMILY_HOME })
  await signedIn(page, lab, MARYAM)
  const back = bar(page).getByRole('button', { name: 'بازگشت', exact: true })

  await page.goto('/support')
  await back.click()
  await expectAt(page, '/more')
  await back.click()
  await expectAt(page, '/')
  await page.getByTestId('shortcut-child').click()
  await expectAt(page, '/journey')
  await button(page, 'بازگشت به گفت‌وگو').click()
  await expectAt(page, '/')
  await page.getByTestId('app-bar-menu').click()
  await expectAt(page, '/more')
})

test('the shortcuts fold away from whoever reads older messages or writes', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: FAMILY_HOME })
  const talk = lab.driver.direct(MARYAM, 'assistant')
  for (let line = 1; line <= 8; line++) {
    lab.driver.as('assistant').send(talk, 'حلقه‌چینی، پنج دقیقه. '.repeat(5))
  }
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  const shortcuts = page.getByTestId('family-shortcuts')
  await expect(shortcuts).toHaveAttribute('data-collapsed', 'false')

  const chat = page.locator('[data-chat-scroller]')
  await expect.poll(() => chat.evaluate((list) => list.scrollTop)).toBeGreaterThan(400)
  await chat.hover()
  await page.mouse.wheel(0, -300)
  await expect(shortcuts).toHaveAttribute('data-collapsed', 'true')
  await expect(shortcuts.getByRole('button'), 'out of reach, too').toHaveCount(0)
  // While they fold, the list grows, and that is no scrolling.
  await expect(async () => {
    await page.mouse.wheel(0, 8)
    await expect(shortcuts).toHaveAttribute('data-collapsed', 'false', { timeout: 200 })
  }).toPass()

  await page.getByRole('textbox').click()
  await expect(shortcuts).toHaveAttribute('data-collapsed', 'true')
})

test('the drawer leads to every section, and says who waits for an answer', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { skills: false, assistantShell: true } })
  const { access_token } = lab.driver.signIn(AMIR)
  await lab.fetch(`${lab.config.apiBaseUrl}/chat-v2/family-members`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${access_token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ uid: lab.driver.person(MARYAM).uid, label: 'مریم' }),
  })
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  const drawer = page.getByRole('dialog', { name: 'منو' })
  await button(page, 'منو').click()
  await expect(drawer.getByRole('link', { name: 'اعضای خانواده' })).toContainText('۱')
  await expect(drawer.getByRole('link'), 'only what this deployment has').toHaveCount(8)
  await expectUsableByEverybody(page)
  await drawer.getByRole('link', { name: 'گفت‌وگو با کورل' }).click()
  await expect(drawer, 'also on the way to the same page').toBeHidden()

  await button(page, 'منو').click()
  await drawer.getByRole('link', { name: 'تنظیمات' }).click()
  await expectAt(page, '/settings')
  await expect(drawer).toBeHidden()

  await button(page, 'منو').click()
  await expect(drawer).toBeVisible()
  await page.setViewportSize({ width: 1280, height: 800 })
  await expect(drawer, 'where the sections stand beside the page').toBeHidden()
})

test('after a sign-out the next person finds nothing of the one before', async ({ page, lab }) => {
  lab.configure({ switches: CHATS_HOME })
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${lab.driver.direct(MARYAM, SARA)}`)
  await page.getByRole('textbox', { name: 'پیام' }).fill('نان با من')
  await page.getByRole('button', { name: 'بازگشت به گفت‌وگوها' }).click()
  await expect(page.getByText('مریم کاویانی')).toBeVisible()
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))

  const signOut = async (losesWords: boolean) => {
    await button(page, 'منوی حساب').click()
    await button(page, 'خروج از حساب').click()
    const question = page.getByRole('alertdialog', { name: 'از کورل خارج می‌شوید؟' })
    await expect(question).toContainText('گفت‌وگوها، اتاق‌ها و برنامه‌تان')
    await expect(question.getByText('هنوز فرستاده یا ذخیره نشده')).toHaveCount(Number(losesWords))
    await question.getByRole('button', { name: 'خروج از حساب' }).click()
  }
  await signOut(true)
  await expect(page.getByText('از حسابتان خارج شدید')).toBeVisible()
  await expectAt(page, '/login')
  expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([])

  await page.getByRole('button', { name: 'شروع' }).click()
  await page.getByRole('button', { name: 'می‌پذیرم' }).click()
  await page.getByLabel('شمارهٔ موبایل').fill('912 111 0002')
  await button(page, 'ارسال کد').click()
  await page.getByLabel('کد ۶ رقمی').fill(await page.getByTestId('login-dev-code').innerText())
  await expect(page.getByText('امیر صبوری')).toBeVisible()
  await expect(page.locator('header').getByText('مریم کاویانی')).toHaveCount(0)
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)

  lab.driver.fault({ path: '/logout', lose: 'request' })
  await signOut(false)
  await expect(page.getByText('در این دستگاه از حسابتان خارج شدید.')).toBeVisible()
  await expectAt(page, '/login')
})

test('what fails takes only itself away', async ({ page, lab }) => {
  lab.configure({ switches: CHATS_HOME })
  await signedIn(page, lab, ELHAM, 'practitioner')
  // An address that is no text: whatever wants to show the picture fails.
  await page.route('**/identity/me', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), avatarUrl: 7 } })
  })
  await page.goto('/practitioner')
  await expect(tabs(page)).toBeVisible()
  await expect(bar(page)).toHaveCount(0)
  await tabs(page).getByText('تمرین‌ها').click()
  await expectAt(page, '/practitioner/tasks')

  await page.goto('/?apc=family')
  await expect(page.getByRole('heading', { name: 'مشکلی پیش آمد' })).toBeVisible()
  await link(page, 'فرزندم').click()
  await expectAt(page, '/journey')
  await expect(page.getByRole('heading', { name: 'مشکلی پیش آمد' })).toBeHidden()
  await page.goto('/nowhere')
  await expect(page.getByRole('heading', { name: 'این صفحه پیدا نشد' })).toBeVisible()
})

test('what could not be fetched comes later, and takes nothing with it', async ({ page, lab }) => {
  lab.configure({ switches: { skills: false, assistantShell: true } })
  await signedIn(page, lab, MARYAM)
  const files = /(AppToaster|NavDrawer)-/
  await page.route(files, (route) => route.abort())
  const failures = ['AppToaster', 'NavDrawer'].map((name) =>
    page.waitForEvent('requestfailed', (request) => request.url().includes(name)),
  )
  await page.goto('/')
  await Promise.all(failures)

  await page.unroute(files)
  await page.clock.fastForward(5000)
  await expect(page.getByRole('region', { name: 'اعلان‌ها' })).toBeAttached()
  await button(page, 'منو').click()
  await expect(page.getByRole('dialog', { name: 'منو' })).toBeVisible()
})

test.describe('on an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) Safari/604.1' })

  test('the app explains how to install it, until somebody says "not now"', async ({
    page,
    lab,
  }) => {
    lab.configure({ switches: CHATS_HOME })
    await signedIn(page, lab, MARYAM)
    await page.goto('/journey')
    const suggestion = page.getByRole('region', { name: 'نصب کورل' })
    const gap = await suggestion.evaluate((card) => {
      const aboveIt = card.previousElementSibling?.getBoundingClientRect()
      return card.getBoundingClientRect().top - (aboveIt?.bottom ?? Number.NaN)
    })
    expect(gap, 'it covers nothing of the page').toBeGreaterThanOrEqual(0)
    const { width, height } = page.viewportSize() ?? { width: 0, height: 0 }
    await page.setViewportSize({ width, height: 430 })
    await expect(suggestion, 'a keyboard leaves no room for it').toBeHidden()
    await page.setViewportSize({ width, height })
    await suggestion.getByRole('button', { name: 'راهنمای نصب' }).click()
    const steps = page.getByRole('dialog', { name: 'افزودن کورل به صفحهٔ خانه' })
    await expect(steps.getByRole('listitem')).toHaveCount(3)
    await expectUsableByEverybody(page)
    await steps.getByRole('button', { name: 'بستن' }).last().click()
    await suggestion.getByRole('button', { name: 'الان نه' }).click()
    await expect(suggestion).toBeHidden()
    await page.reload()
    await expect(link(page, 'فرزندم')).toBeVisible()
    await expect(suggestion).toBeHidden()
  })

  /** How much lies between the suggestion and what must not be covered. */
  async function roomAbove(below: Locator): Promise<number> {
    const suggestion = below.page().getByRole('region', { name: 'نصب کورل' })
    const [card, covered] = [await suggestion.boundingBox(), await below.boundingBox()]
    return card && covered ? covered.y - card.y - card.height : Number.NaN
  }

  test('the suggestion covers nothing of what the assistant asks first', async ({ page, lab }) => {
    lab.configure({ switches: FAMILY_HOME })
    await signedIn(page, lab, ELHAM)
    await page.goto('/')
    const question = page.getByRole('region', { name: 'کورل نسخهٔ آزمایشی است' })
    await expect(question).toBeVisible()
    await expect.poll(() => roomAbove(question)).toBeGreaterThan(0)
    await page.setViewportSize({ width: 1280, height: 800 })
    await expect.poll(() => roomAbove(question)).toBeGreaterThan(0)
  })

  test('the suggestion covers no message of a chat', async ({ page, lab }) => {
    lab.configure({ switches: CHATS_HOME })
    const chat = lab.driver.direct(MARYAM, SARA)
    lab.driver.as(SARA).send(chat, 'انار')
    await signedIn(page, lab, MARYAM)
    await page.goto(`/chat/${encodeURIComponent(chat)}`)
    const suggestion = page.getByRole('region', { name: 'نصب کورل' })
    for (const viewport of [
      { width: 390, height: 844 },
      { width: 1280, height: 800 },
    ]) {
      await page.setViewportSize(viewport)
      await expect(page.getByRole('log').getByText('انار')).toBeInViewport()
      const list = await page.getByRole('log').boundingBox()
      const card = await suggestion.boundingBox()
      expect((card?.y ?? 0) - (list?.y ?? 0)).toBeGreaterThanOrEqual(list?.height ?? Number.NaN)
    }
  })

  test('the suggestion covers no chat of the list for good', async ({ page, lab }) => {
    lab.configure({ switches: CHATS_HOME })
    await signedIn(page, lab, MARYAM)
    await page.goto('/')
    const suggestion = page.getByRole('region', { name: 'نصب کورل' })
    const last = page.getByRole('list', { name: 'گفت‌وگوها' }).getByRole('listitem').last()
    await expect(suggestion).toBeInViewport({ ratio: 1 })
    await expect(last).toBeAttached()
    await page.mouse.move(200, 300)
    await page.mouse.wheel(0, 9000)
    const gap = async () => {
      const [card, row] = [await suggestion.boundingBox(), await last.boundingBox()]
      return card && row ? card.y - row.y - row.height : Number.NaN
    }
    await expect.poll(gap).toBeGreaterThanOrEqual(0)
  })

  test('the suggestion leaves free what stands above the composer', async ({ page, lab }) => {
    lab.configure({ switches: CHATS_HOME })
    const chat = lab.driver.direct(MARYAM, SARA)
    for (const text of ['انار', 'انار شیرین']) lab.driver.as(SARA).send(chat, text)
    await signedIn(page, lab, MARYAM)
    await page.setViewportSize({ width: 1280, height: 800 })
    await page.goto(`/chat/${encodeURIComponent(chat)}`)
    await page.getByTitle('جزئیات گفت‌وگو').click()
    await button(page, 'جست‌وجو در گفت‌وگو').click()
    await page.getByRole('dialog').last().getByRole('textbox').fill('انار')
    await page.getByRole('button', { name: 'انار شیرین' }).last().click()
    const older = button(page, 'نتیجهٔ قدیمی‌تر')
    await expect(older).toBeVisible()
    await expect.poll(() => roomAbove(older)).toBeGreaterThan(0)
  })
})
