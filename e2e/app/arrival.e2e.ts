import type { Locator, Page } from '@playwright/test'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, lockOf, setPin } from '../shared/lock-steps.ts'
import { seededAddress } from './addresses.ts'

const title = (page: Page) => page.getByRole('heading', { level: 1 })
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

/** Somebody who cannot point goes through the page until they are there. */
async function reach(page: Page, control: Locator): Promise<void> {
  await control.waitFor()
  for (let stops = 0; stops < 60; stops++) {
    await page.keyboard.press('Tab')
    if (await control.evaluate((element) => element === document.activeElement)) return
  }
  throw new Error(`${control} cannot be reached.`)
}

async function open(page: Page, control: Locator): Promise<void> {
  await reach(page, control)
  await page.keyboard.press('Enter')
}

const heightOf = (control: Locator) =>
  control.evaluate((element) => Math.round(element.getBoundingClientRect().top))

const words = {
  fa: { rooms: 'اتاق‌ها', back: 'بازگشت', brand: 'کورل', first: 'گفت‌وگوها' },
  en: { rooms: 'Rooms', back: 'Back', brand: 'Quorel', first: 'Chats' },
}

for (const language of ['fa', 'en'] as const) {
  test(`with keys alone, each page is read from its heading, and Back leads to the row, ${language}`, async ({
    page,
    lab,
  }) => {
    const { rooms, back, brand, first } = words[language]
    // So low that the list has to be scrolled.
    await page.setViewportSize({ width: 390, height: 500 })
    await signedIn(page, lab, MARYAM)
    await inLanguage(page, language)
    await page.goto('/')
    await expect(page).toHaveTitle(`${first} · ${brand}`)

    await open(page, page.getByRole('link', { name: rooms }))
    await expect(title(page)).toBeFocused()
    await expect(page).toHaveTitle(`${rooms} · ${brand}`)

    const row = page.getByRole('main').getByRole('link', { name: 'کارهای روزانه' })
    for (const goBack of [() => page.goBack(), () => open(page, button(page, back))]) {
      await reach(page, row)
      const height = await heightOf(row)
      await page.keyboard.press('Enter')
      await expect(title(page)).toHaveText('کارهای روزانه')
      await expect(title(page)).toBeFocused()
      await expect(page).toHaveTitle(`کارهای روزانه · ${brand}`)
      await goBack()
      await expect(row).toBeFocused()
      expect(await heightOf(row)).toBe(height)
    }
  })
}

test.describe('at a desk', () => {
  test.use({ viewport: { width: 1280, height: 800 }, hasTouch: false })

  test('a tab and a field of the page keep the focus, and the title follows the language', async ({
    page,
    lab,
  }) => {
    await signedIn(page, lab, MARYAM)
    await inLanguage(page, 'en')
    await page.goto('/')
    await button(page, 'پروین کاویانی').click()
    await expect(page).toHaveTitle('پروین کاویانی · Quorel')
    await expect(page.getByRole('textbox', { name: 'Message' })).toBeFocused()

    await page.getByRole('link', { name: 'Rooms' }).click()
    await expect(page).toHaveTitle('Rooms · Quorel')
    await expect(title(page)).toBeFocused()
    const events = page.getByRole('tab', { name: 'Events' })
    await events.press('Enter')
    await expect(page).toHaveURL(/tab=events/)
    await expect(events).toBeFocused()

    await page.getByRole('link', { name: 'Settings' }).click()
    await expect(page).toHaveTitle('Settings · Quorel')
    await button(page, /^Language/).click()
    await page.getByRole('dialog').getByRole('button', { name: 'فارسی' }).click()
    await expect(page).toHaveTitle('تنظیمات · کورل')
  })
})

test('Back from what a search has found leads to its card, and not to another in its place', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await inLanguage(page, 'en')
  await page.goto('/settings/connections')
  await page.getByRole('textbox', { name: 'Search by centre name' }).fill('پونه')
  const cards = page.getByRole('group').filter({ has: button(page, 'View centre') })
  await expect(cards.first()).toHaveAccessibleName(/پونه/)
  await cards.first().getByRole('button', { name: 'View centre' }).press('Enter')
  await expect(title(page)).toBeFocused()
  await page.goBack()
  await expect(cards.filter({ has: page.locator(':focus') })).toHaveAccessibleName(/پونه/)
})

test('a locked app and a signed-out one say no name in the title', async ({ page, lab }) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await setPin(page, '2468')
  await page.goto('/practitioner')
  await lockOf(page).waitFor()
  await expect(page).toHaveTitle('Quorel')
  await page.keyboard.type('2468')
  await expect(page).toHaveTitle('مراجعان · کورل')
  await button(page, 'کیان').click()
  await expect(page).toHaveTitle('کیان · کورل')
  await leaveFor(page, 61_000)
  await expect(page).toHaveTitle('Quorel')
  await expect(lockOf(page).getByRole('heading')).toBeFocused()

  const signOut = button(page, 'خروج از حساب')
  await signOut.click()
  await signOut.click()
  await expect(page).toHaveURL('/login')
  await expect(page).toHaveTitle('Quorel')
})

test('a finger that goes back finds the row where it was, without a ring', async ({
  page,
  lab,
}) => {
  // So low that the list has to be scrolled.
  await page.setViewportSize({ width: 390, height: 400 })
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner')
  const row = button(page, /کیان/)
  await row.scrollIntoViewIfNeeded()
  const height = await heightOf(row)
  await row.tap()
  await expect(title(page)).toHaveText('کیان')
  await expect(title(page)).toBeFocused()
  await button(page, 'بازگشت').tap()
  await expect(row).toBeFocused()
  expect(await heightOf(row)).toBe(height)
  expect(await row.evaluate((element) => element.matches(':focus-visible'))).toBe(false)
})

/** What somebody hears who listens to the pages. */
const noteReadHeadings = (page: Page) =>
  page.evaluateHandle(() => {
    const headings: string[] = []
    document.addEventListener('focusin', ({ target }) => {
      if (target instanceof HTMLHeadingElement) headings.push(target.textContent)
    })
    return headings
  })

test('whoever goes back before the page has come finds the row where it was', async ({
  page,
  lab,
}) => {
  await page.setViewportSize({ width: 390, height: 500 })
  await signedIn(page, lab, MARYAM)
  await inLanguage(page, 'en')
  await page.goto('/rooms')
  const row = page.getByRole('main').getByRole('link').last()
  await row.scrollIntoViewIfNeeded()
  const height = await heightOf(row)
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: /\/preview$/, delay })
  await row.click()
  await expect(page.getByText('Loading Room…')).toBeVisible()
  await page.goBack()
  await expect(row).toBeFocused()
  expect(await heightOf(row)).toBe(height)
  arrive()
})

test('on a slow phone, only the heading of the page that comes is read, and once', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await expect(title(page)).toHaveText('تنظیمات')
  const browser = await page.context().newCDPSession(page)
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 12 })
  const read = await noteReadHeadings(page)
  const tabs = { 'برنامهٔ مرکز': 'برنامهٔ مرکز', فرزندم: 'نیکا', تنظیمات: 'تنظیمات' }
  for (const [tab, heading] of Object.entries(tabs)) {
    await page.getByRole('link', { name: tab }).press('Enter')
    await expect(title(page)).toHaveText(heading)
    await expect(title(page)).toBeFocused()
  }
  expect(await read.jsonValue()).toEqual(Object.values(tabs))
})

test('a page whose name comes late is read by that name alone', async ({ page, lab }) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner')
  const client = button(page, /کیان/)
  await client.waitFor()
  const read = await noteReadHeadings(page)
  lab.driver.fault({ path: /growth|persons/, delay: 700 })
  await client.press('Enter')
  await expect(title(page)).toHaveText('کیان')
  await expect(title(page)).toBeFocused()
  expect(await read.jsonValue()).toEqual(['کیان'])
})

test('no page is read by the words that stand in for its late name', async ({ page, lab }) => {
  test.slow()
  lab.configure({ switches: { rooms: true, skills: true, lumeth: true } })
  const window = lab.driver.peerCare.addWindow(MARYAM, ELHAM, { status: 'completed' })
  const branch = 'tab=branch&branch=expressive_language'
  for (const { phone, persona, pages } of [
    {
      phone: MARYAM,
      persona: 'family',
      pages: {
        [seededAddress('/rooms/:roomId', lab)]: 'حال خودمان',
        [seededAddress('/rooms/:roomId/events/:eventId', lab)]: 'دورهمی هفتگی',
        [`/chat/${lab.driver.direct(AMIR, MARYAM)}`]: 'امیر صبوری',
        [`/journey?view=growth&${branch}`]: 'حرف زدن',
        [`/journey?area=lumeth&view=window&window=${window.id}`]: /./,
      },
    },
    {
      phone: ELHAM,
      persona: 'practitioner',
      pages: { [seededAddress('/practitioner/chat/:key', lab)]: /./ },
    },
  ] as const) {
    const settings = persona === 'family' ? '/settings' : '/practitioner/settings'
    await signedIn(page, lab, phone, persona)
    for (const [address, name] of Object.entries(pages)) {
      await page.goto(settings)
      await expect(title(page)).toHaveText('تنظیمات')
      // Whoever has done something is read this page no more, however late it would come.
      await page.keyboard.press('Shift')
      const read = await noteReadHeadings(page)
      lab.driver.fault({ method: 'GET', path: /./, delay: 700, times: 20 })
      await jumpTo(page, address)
      await expect(title(page)).toBeFocused()
      await expect(title(page)).toHaveText(name)
      expect(await read.jsonValue(), address).toEqual([await title(page).textContent()])
    }
  }
})
