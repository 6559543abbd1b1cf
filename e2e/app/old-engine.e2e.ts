import type { Page } from '@playwright/test'
import { expect, test } from '../shared/fixtures.ts'

/** The page inside the Android app: with its bridge, and a configuration file that says nothing. */
async function openInShell(page: Page, readConfig: () => string) {
  await page.route('/config.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'window.__QUOREL__ = {}' }),
  )
  await page.exposeFunction('readConfig', readConfig)
  await page.addInitScript(`window.quorelShell = {
    platform: () => 'android',
    httpGet: async () => ({ status: 200, data: await readConfig() }),
  }`)
  await page.goto('/')
}

test.describe('in a web view that is too old', () => {
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 9; wv) Chrome/89.0.4389.105 Mobile' })

  test('the app asks for a newer one, and starts nothing else', async ({ page }) => {
    let configReads = 0
    await openInShell(page, () => String(++configReads))
    await expect(page.getByRole('heading')).toHaveText('مرورگر داخلی گوشی قدیمی است')
    await expect(page.getByRole('link')).toHaveAttribute('href', /^https:.*webview/)
    await expect(page.getByText('Quorel needs an up-to-date Android System WebView')).toBeVisible()
    expect(configReads).toBe(0)
  })
})

test('the app finds its deployment, and remembers it without a network', async ({
  page,
  address,
}) => {
  // Inside the shell nobody answers under the page's own host name, so the services need another.
  const config = await (await fetch(`${address}/config.js`)).text()
  let isOnline = false
  await openInShell(page, () => {
    if (!isOnline) throw new Error('There is no network.')
    return config.replaceAll('127.0.0.1', 'localhost')
  })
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
