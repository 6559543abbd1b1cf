import type { Page } from '@playwright/test'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'
import { composer, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

const screen = (page: Page) => page.getByRole('main')
const welcome = (page: Page) => page.getByRole('heading', { name: 'به کورل خوش آمدید' })
const address = (page: Page) => {
  const { pathname, search } = new URL(page.url())
  return pathname + search
}

/** But for what belongs to the device, whoever uses it. */
const DEVICE = ['quorel_lang', 'quorel_last_config_v1']
async function keptHere(page: Page): Promise<string[]> {
  const keys = await page.evaluate(() => Object.keys(localStorage))
  return keys.filter((key) => !DEVICE.includes(key))
}

test.describe('without a configuration', () => {
  const services = { apiBaseUrl: 'http://x', authBaseUrl: 'http://x', uploaderBaseUrl: 'http://x' }
  const cases = [
    { file: {}, missing: 'apiBaseUrl, authBaseUrl, uploaderBaseUrl' },
    { file: { ...services, authBaseUrl: 'https://auth.invalid/' }, missing: 'authBaseUrl' },
  ]
  for (const { file, missing } of cases) {
    test(`the page names ${missing}`, async ({ page }) => {
      const body = `window.__QUOREL__ = ${JSON.stringify(file)}`
      await page.route('**/config.js', (route) => route.fulfill({ body }))
      await page.goto('/')
      await expect(page.getByText('Quorel is not configured')).toBeVisible()
      await expect(page.getByText('این نسخه به هیچ سروری متصل نیست.')).toBeVisible()
      await expect(page.getByText(`(/config.js): ${missing}`, { exact: false })).toBeVisible()
    })
  }
})

test('a first visit is in Persian; a choice of language is kept and reaches the other tab', async ({
  page,
  context,
}) => {
  await page.goto('/')
  await expect(welcome(page)).toBeVisible()
  expect(address(page)).toBe('/login')
  await expect(page.locator('html')).toHaveAttribute('lang', 'fa')
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl')
  expect(await keptHere(page)).toEqual([])

  const other = await context.newPage()
  await other.goto('/login')
  await page.getByRole('button', { name: 'English' }).click()
  for (const tab of [page, other]) {
    await expect(tab.locator('html')).toHaveAttribute('dir', 'ltr')
  }
  expect(await page.evaluate(() => localStorage.getItem('quorel_lang'))).toBe('en')
  expect(await keptHere(page)).toEqual([])
})

test('a session outlives a reload and its access token, and ends with everything it left', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/login')
  await expect(screen(page)).toBeVisible()
  expect(address(page)).toBe('/')

  const token = () => page.evaluate(() => localStorage.getItem('quorel_token'))
  const first = await token()
  // First the leap: in the middle of a renewal it would end the minute that its answer is given.
  await page.clock.fastForward('10:00')
  lab.driver.expireAccessTokens()
  await expect.poll(token, 'a reload before that would lose the answer').not.toBe(first)
  // So would one during a second renewal. A renewal holds the page, so it reloads in a free moment;
  // and one that begins while the page is already leaving must not reach the service.
  let isLeaving = true
  await page.route('**/auth/token/refresh', (route) =>
    isLeaving ? route.abort() : route.fallback(),
  )
  page.once('framenavigated', () => {
    isLeaving = false
  })
  const reloaded = page.waitForEvent('load')
  await page.evaluate(() => {
    const reloadIfFree = () => {
      if (dispatchEvent(new Event('beforeunload', { cancelable: true }))) location.reload()
      else setTimeout(reloadIfFree, 50)
    }
    setTimeout(reloadIfFree)
  })
  await reloaded
  await expect(screen(page)).toBeVisible()
  expect(address(page)).toBe('/')
  expect(lab.driver.liveRefreshTokens(MARYAM)).toHaveLength(1)

  await page.getByRole('button', { name: 'منوی حساب' }).click()
  await page.getByRole('button', { name: 'خروج از حساب' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).click()
  await expect(welcome(page)).toBeVisible()
  expect(address(page)).toBe('/login')
  expect(await keptHere(page)).toEqual([])
  expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([])
})

test('a deleted account is told so once, and signed out', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  lab.driver.delete(MARYAM, 'account')
  await page.goto('/')
  await expect(page.getByText('این حساب حذف شده است.')).toHaveCount(1)
  await expect(welcome(page)).toBeVisible()
  expect(address(page)).toBe('/login')
})

test.describe('on an iPhone, which asks nobody before a page goes', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 16_6 like Mac OS X)' })

  test('a newer build waits for what is being written', async ({ page, lab }) => {
    await page.addInitScript(() => {
      addEventListener('beforeunload', (event) => event.stopImmediatePropagation())
    })
    const body = '<script type="module" src="/assets/index-newer.js"></script>'
    await page.route('**/index.html?fresh=*', (route) => route.fulfill({ body }))
    await inLanguage(page, 'en')
    await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, AMIR))
    await composer(page).fill('Half a sentence')
    await page.clock.fastForward(5000)
    const update = page.getByRole('button', { name: 'Update', exact: true })
    await update.click()
    await expect(page.getByText('Something here is unfinished')).toBeVisible()
    await expect(composer(page)).toHaveValue('Half a sentence')

    await composer(page).fill('')
    const reloaded = page.waitForEvent('load')
    await update.click()
    await reloaded
  })

  test('so does a reload for what could not be loaded', async ({ page, lab }) => {
    await page.route('**/ComposerSheets*', (route) => route.abort())
    await inLanguage(page, 'en')
    await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, AMIR))
    await composer(page).fill('Half a sentence')
    await page.getByRole('button', { name: 'Add attachment' }).click()
    await page.getByRole('button', { name: 'Reload' }).click()
    await expect(page.getByText('Something here is unfinished')).toBeVisible()
    await expect(composer(page)).toHaveValue('Half a sentence')
  })
})

test.describe('addresses', () => {
  const all = { assistantShell: true, rooms: true, skills: true, familyMembers: true, lumeth: true }
  const none = { assistantShell: false, rooms: false, skills: false, familyMembers: false }
  const cases = [
    {
      who: 'a guardian with everything on',
      phone: MARYAM,
      switches: all,
      lands: {
        '/login': '/',
        '/chat/c:1:2': '/',
        '/call/7': '/',
        '/room/7': '/rooms',
        '/r/7': '/rooms/7',
        '/family': '/family',
        '/today': '/today',
        '/journey/growth/3': '/today',
        '/settings/security': '/settings',
        '/practitioner/tasks': '/',
      },
    },
    {
      who: 'a guardian with everything off',
      phone: MARYAM,
      switches: { ...none, lumeth: false },
      lands: {
        '/chat': '/',
        '/chat/c:1:2': '/chat/c:1:2',
        '/r/7': '/',
        '/events/7': '/',
        '/rooms/7/details': '/',
        '/?apc=practitioner': '/?apc=practitioner',
        '/journey/growth': '/journey',
      },
      notFound: ['/practitioner', '/family', '/today', '/settings/income', '/care-invite/family'],
    },
    {
      who: 'somebody with two personas',
      phone: ELHAM,
      switches: { ...all, assistantShell: false },
      lands: {
        '/practitioner?apc=practitioner': '/practitioner',
        '/practitioner/clinic/4': '/practitioner',
        '/chat/c:1:2': '/practitioner/chat',
        '/settings/account/deletion': '/practitioner/settings/delete',
        '/r/7': '/rooms/7',
        '/?apc=practitioner': '/practitioner',
        '/events/7': '/rooms?tab=events',
        '/practitioner/clinic?apc=practitioner': '/practitioner',
        '/clinic?apc=family': '/',
      },
    },
  ]
  for (const { who, phone, switches, lands, notFound = [] } of cases) {
    test(`for ${who}`, async ({ page, lab }) => {
      // Each address is a visit of its own.
      test.slow()
      lab.configure({ switches })
      await signedIn(page, lab, phone)
      for (const [from, to] of Object.entries(lands)) {
        await page.goto(from)
        await expect(screen(page)).toBeVisible()
        await expect.poll(() => address(page), `from ${from}`).toBe(to)
      }
      for (const path of notFound) {
        await page.goto(path)
        await expect(page.getByRole('heading', { name: 'این صفحه پیدا نشد' }), path).toBeVisible()
      }
    })
  }
})
