/*
 * Photographs the top 200 pixels of a room's page once in Persian and once in English, each with a
 * long title in the other language. It compares nothing; the pictures are left in `/tmp`.
 */
import { ROOMS } from '../services/rooms/seed/ids.ts'
import { MARYAM } from '../services/testing/people.ts'
import { inLanguage, signedIn, test } from './shared/fixtures.ts'
for (const lang of ['fa', 'en'] as const)
  test(`shot ${lang}`, async ({ page, lab }) => {
    await page.setViewportSize({ width: 390, height: 844 })
    if (lang === 'en') await inLanguage(page, 'en')
    // Must be in place before `goto`, or the preview could arrive with its own title.
    await page.route(/\/rooms\/[^/]+\/preview$/, async (route) => {
      const response = await route.fetch()
      const body = await response.json()
      const text = JSON.stringify(body).replace(/"title":"[^"]*"/g, lang === 'fa' ? '"title":"Evenings for parents of children with sleepless nights"' : '"title":"شب‌های پدر و مادرهایی که بچه‌هایشان خوب نمی‌خوابند و بیدارند"')
      await route.fulfill({ response, body: text })
    })
    await signedIn(page, lab, MARYAM)
    await page.goto(`/rooms/${ROOMS.parents}`)
    // After 9 s without it the picture is taken all the same.
    await page.getByTestId('qu-nothing').waitFor({ timeout: 9000 }).catch(() => {})
    await page.screenshot({ path: `/tmp/room-${lang}.png`, clip: { x: 0, y: 0, width: 390, height: 200 } })
  })
