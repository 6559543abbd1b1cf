import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { codeField, NEW_NUMBER, openPhoneStep } from '../shared/sign-in-steps.ts'

for (const [what, file] of [
  ['its first script', /\/assets\/index-/],
  ['the application', /\/assets\/Application-.*js/],
  ['its styles', /\/assets\/Application-.*css/],
  ['the configuration', /\/config\.js/],
] as const) {
  test(`a first visit that loses ${what} says so, and can try again`, async ({
    page,
    pageErrors,
  }) => {
    let isLost = true
    await page.route(file, (route) => (isLost ? route.abort() : route.continue()))
    await page.goto('/login')
    // Without any script the page cannot know, and waits for longer than a slow start takes.
    if (what === 'its first script') {
      await page.evaluate(() => {
        const isEndless = ({ effect }: Animation) =>
          effect?.getComputedTiming().iterations === Number.POSITIVE_INFINITY
        for (const wait of document.getAnimations()) if (!isEndless(wait)) wait.finish()
      })
    }
    const again = page.getByRole('link', { name: 'Try again' })
    await expect(again).toBeVisible()
    pageErrors.length = 0

    isLost = false
    await again.click()
    await expect(page.getByRole('heading', { name: 'به کورل خوش آمدید' })).toBeVisible()
    await expect(again).toHaveCount(0)
  })
}

test('styles and a configuration that were lost once are fetched again', async ({ page }) => {
  await page.route(/\/assets\/Application-.*css/, (route) => route.abort(), { times: 1 })
  await page.route('/config.js', (route) => route.abort())
  await page.goto('/login')
  const start = page.getByRole('button', { name: 'شروع' })
  await expect(start).toHaveCSS('background-color', 'rgb(34, 107, 106)')
})

test('nobody is sent a code whose field a new build has taken away, or types the number again', async ({
  page,
}) => {
  let isGone = true
  let codes = 0
  await page.route(/\/assets\/CodeStep-/, (route) =>
    isGone ? route.fulfill({ status: 404 }) : route.continue(),
  )
  page.on('request', (request) => (codes += Number(request.url().endsWith('/otp/request'))))
  await openPhoneStep(page)
  const number = page.getByLabel('شمارهٔ موبایل')
  await number.fill(NEW_NUMBER)
  const reloaded = page.waitForEvent('load')
  await page.getByRole('button', { name: 'ارسال کد' }).click()
  await reloaded
  await expect(number).toHaveValue(NEW_NUMBER)
  expect(codes).toBe(0)

  isGone = false
  await page.getByRole('button', { name: 'ارسال کد' }).click()
  await expect(codeField(page)).toBeFocused()
})

test('whoever waits in vain for the field of the code reads why, and can press again', async ({
  page,
}) => {
  const { delay, arrive } = heldAnswer()
  await page.route(/\/assets\/CodeStep-/, async (route) => {
    await delay
    await route.continue()
  })
  await openPhoneStep(page)
  await page.getByLabel('شمارهٔ موبایل').fill(NEW_NUMBER)
  const send = page.getByRole('button', { name: 'ارسال کد' })
  await send.click()
  await expect(send).toHaveCount(0)
  await page.clock.fastForward(15_000)
  await expect(page.getByText('ارتباط با کورل برقرار نشد')).toBeVisible()

  arrive()
  await send.click()
  await expect(codeField(page)).toBeFocused()
})
