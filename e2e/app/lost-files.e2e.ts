import { expect, test } from '../shared/fixtures.ts'

for (const [what, file] of [
  ['its first script', /\/assets\/index-/],
  ['the application', /\/assets\/Application-.*js/],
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
        for (const wait of document.getAnimations()) wait.finish()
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
