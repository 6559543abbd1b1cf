import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { row } from '../settings/settings-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { composer, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { workerInCharge } from './worker-steps.ts'

test.use({ serviceWorkers: 'allow' })

test.beforeEach(({ page }) => inLanguage(page, 'en'))

/** Neither the page nor the worker reaches anything, and the browser's own cache is of no help. */
async function setOffline(page: Page, lab: Lab, isOffline: boolean): Promise<void> {
  lab.driver.restart(isOffline ? Number.POSITIVE_INFINITY : 0)
  await page.context().setOffline(isOffline)
  const protocol = await page.context().newCDPSession(page)
  await protocol.send('Network.clearBrowserCache')
}

const keptPaths = (page: Page) =>
  page.evaluate(async () => {
    const requests = await (await caches.open('quorel-offline-v6')).keys()
    return requests.map(({ url }) => url.replace(location.origin, ''))
  })

/** From now on every file of the build has another name, and the old names are answered with the page. */
function deployNewBuild(lab: Lab): void {
  const { answer } = lab
  lab.answer = async (incoming, to, services) => {
    const { url } = incoming
    if (to !== 'page') return answer(incoming, to, services)
    // The names stand in the text of the files.
    incoming.headers.delete('Accept-Encoding')
    const isOld = url.pathname.startsWith('/assets/') && !url.pathname.includes('-new.')
    url.pathname = isOld ? '/' : url.pathname.replace('-new.', '.')
    const response = await answer(incoming, to, services)
    if (!(response instanceof Response)) return response
    if (!response.headers.get('Content-Type')?.startsWith('text/')) return response
    const renamed = (await response.text()).replace(/([-/][\w-]{8})\.(js|css)\b/g, '$1-new.$2')
    return new Response(renamed, response)
  }
}

/** From now on a page takes longer than a start waits that could do without it. */
function slowDown(lab: Lab): void {
  const { answer } = lab
  lab.answer = async (incoming, to, services) => {
    if (to === 'page' && !incoming.url.pathname.includes('.')) await wait(3500)
    return answer(incoming, to, services)
  }
}

test('after one visit there is the offline page, for which no typeface was fetched twice', async ({
  page,
  lab,
}) => {
  const fonts: string[] = []
  const { answer } = lab
  lab.answer = (incoming, ...more) => {
    if (incoming.url.pathname.startsWith('/fonts/')) fonts.push(incoming.url.pathname)
    return answer(incoming, ...more)
  }
  await page.goto('/login')
  await workerInCharge(page)
  expect(fonts.sort()).toEqual(['/fonts/vazirmatn-arabic.woff2', '/fonts/vazirmatn-latin.woff2'])

  await setOffline(page, lab, true)
  await page.reload()
  await expect(page.getByRole('heading')).toHaveText('اینترنت در دسترس نیست')
  const faces = await page.evaluate(async () =>
    [...(await document.fonts.ready)].map(({ status }) => status),
  )
  expect(faces).toEqual(['loaded', 'loaded'])
  await expectUsableByEverybody(page)

  await setOffline(page, lab, false)
  await page.getByRole('link', { name: 'Try again' }).click()
  await expect(page.getByRole('button', { name: 'Start' })).toBeVisible()
})

test('the app starts without a network, goes on when it returns, and follows a new build', async ({
  page,
  lab,
}) => {
  const entry = () => page.locator('script[type=module]').getAttribute('src')
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await workerInCharge(page)
  await page.reload()
  await expect(row(page, 'Sign out')).toBeVisible()
  await expect
    .poll(() => keptPaths(page))
    .toContainEqual(expect.stringContaining('RealtimeBootstrap'))

  await setOffline(page, lab, true)
  await page.reload()
  await expect(row(page, 'Sign out')).toBeVisible()
  expect(await page.evaluate('window.__QUOREL__')).toBeUndefined()
  await setOffline(page, lab, false)
  await page.getByRole('link', { name: /^Chats/ }).click()
  await expect(page.getByText('همراهان نیکا')).toBeVisible()
  // The new build takes the old files away: notices could not be shown any more, and a screen that
  // still waits for its file reloads the page by itself once it is seen.
  await expect(page.getByRole('region', { name: /^Notifications/ })).toBeAttached()
  await expect(page.getByLabel('Loading…')).toHaveCount(0)

  deployNewBuild(lab)
  // As when the open page asks for a file of its own build that it has not needed before.
  const missing = '/assets/Sheet-12345678.js'
  expect(await page.evaluate(async (path) => (await fetch(path)).text(), missing)).toContain(
    '<html',
  )
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  const update = page.getByRole('button', { name: 'Update' })
  await expect(update).toBeVisible()
  slowDown(lab)
  const reloaded = page.waitForEvent('load')
  await update.click()
  await reloaded
  await expect(page.getByText('همراهان نیکا')).toBeVisible()
  expect(await entry()).toContain('-new.js')

  await setOffline(page, lab, true)
  await page.reload()
  await expect(page.getByRole('link', { name: /^Chats/ })).toBeVisible()
  expect(await entry()).toContain('-new.js')
  const kept = await keptPaths(page)
  expect(kept).not.toContain(missing)
  const others = kept.filter((path) => !/^\/(assets|fonts)\//.test(path))
  expect(others.sort()).toEqual(['/index.html', '/offline.html'])
})

test('whoever does not leave the page for an update can still have it later', async ({
  page,
  lab,
}) => {
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, AMIR))
  await composer(page).fill('Half a thought')
  // The files of the old build go, and with them what shows a notice.
  await expect(page.getByRole('region', { name: /^Notifications/ })).toBeAttached()
  deployNewBuild(lab)
  await page.clock.fastForward(5000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  const update = page.getByRole('button', { name: 'Update' })
  await expect(update).toBeVisible()
  const asked = page.waitForEvent('dialog')
  await Promise.all([update.click(), asked.then((dialog) => dialog.dismiss())])
  await expect(composer(page)).toHaveValue('Half a thought')
  await expect(update).toBeVisible()

  await composer(page).clear()
  const reloaded = page.waitForEvent('load')
  await update.click()
  await reloaded
  await expect(page.locator('script[type=module]')).toHaveAttribute('src', /-new\.js$/)
})
