import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { inShell } from '../shared/in-shell.ts'
import { jumpTo } from '../shared/jump.ts'

test.describe('in a web view that is too old', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 9; wv) Chrome/89.0.4389.105 Mobile' })

  test('the app asks for a newer one, and starts nothing else', async ({ page, address }) => {
    const phone = await inShell(page, address)
    await page.goto('/')
    await expect(page.getByRole('heading')).toHaveText('مرورگر داخلی گوشی قدیمی است')
    await expect(page.getByRole('link')).toHaveAttribute('href', /^https:.*webview/)
    await expect(page.getByText('Quorel needs an up-to-date Android System WebView')).toBeVisible()
    expect(phone.asked('httpGet')).toEqual([])
    await page.getByRole('link').click()
    await expect
      .poll(() => phone.asked('openBrowser'))
      .toMatchObject([{ url: expect.stringContaining('webview') }])
  })
})

test('the app finds its deployment, and remembers it without a network', async ({
  page,
  address,
}) => {
  const { answers } = await inShell(page, address)
  const { httpGet } = answers
  let isOnline = false
  answers.httpGet = (request) => {
    if (!isOnline) throw new Error('There is no network.')
    return httpGet?.(request)
  }
  await page.goto('/')
  await expect(page.getByText('apiBaseUrl, authBaseUrl, uploaderBaseUrl')).toBeVisible()

  isOnline = true
  await page.reload()
  await expect(page).toHaveURL(/\/login$/)

  isOnline = false
  await page.goto('/')
  await expect(page).toHaveURL(/\/login$/)
})

test('what is inert can be neither reached by keyboard nor read out', async ({ page }) => {
  await page.goto('/')
  await expect(page.locator('#root')).not.toBeEmpty()
  await page.evaluate(() =>
    document.body.insertAdjacentHTML(
      'beforeend',
      '<button>before</button><div inert><button>inside</button></div><button>after</button>',
    ),
  )
  const focused = () => page.evaluate(() => document.activeElement?.textContent)

  await page.getByText('before').focus()
  await page.keyboard.press('Tab')
  expect(await focused()).toBe('after')
  await page.keyboard.press('Shift+Tab')
  expect(await focused()).toBe('before')
  await page.getByText('inside').focus()
  expect(await focused()).toBe('before')
  await expect(page.getByRole('button', { name: 'inside' })).toHaveCount(0)
})

test('an evening in Iran belongs to its own day, also in summer', async ({ page }) => {
  await page.goto('/')
  await expect(page.locator('#root')).not.toBeEmpty()
  const told = await page.evaluate(() => {
    const [evening, longAgo] = ['2026-06-01T19:45:00Z', '2021-06-01T19:45:00Z']
    const hour = { hour: '2-digit', minute: '2-digit' } as const
    const show = (instant: string, timeZone?: string) =>
      new Intl.DateTimeFormat('en-GB', { ...hour, timeZone }).format(new Date(instant))
    const chosen = new Date(2026, 5, 1, 12)
    return {
      shown: [show(evening), show(evening, 'Asia/Tehran'), show(evening, 'Asia/Kabul')],
      day: new Date(evening).getDate(),
      typed: [
        new Date(chosen.setHours(23, 15)).toISOString(),
        new Date('2026-06-01T23:15').toISOString(),
      ],
      // Then the clocks did go forward.
      longAgo: [show(longAgo), new Date(longAgo).getHours()],
    }
  })
  expect(told).toEqual({
    shown: ['23:15', '23:15', '00:15'],
    day: 1,
    typed: ['2026-06-01T19:45:00.000Z', '2026-06-01T19:45:00.000Z'],
    longAgo: ['00:15', 0],
  })
})

test('each feature draws its main page', async ({ page, lab }) => {
  test.slow()
  const expectDrawn = async (pages: Record<string, string>) => {
    for (const [path, text] of Object.entries(pages)) {
      await jumpTo(page, path)
      await expect(page.getByRole('main'), path).toContainText(text)
    }
  }
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  await expectDrawn({
    '/': 'امیر صبوری',
    '/call/none': 'این تماس پایان یافته است',
    '/rooms': 'حال خودمان',
    '/journey': 'عکس‌ها',
    '/journey?view=growth': 'پلهٔ بعدی',
    '/journey?area=lumeth': 'شیرین',
    '/planner': 'مرکز باران',
    '/settings': 'مریم کاویانی',
  })
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner')
  await expectDrawn({ '/practitioner': 'نیکا' })
})
