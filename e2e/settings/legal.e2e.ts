import { MARYAM, REZA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { expectAt, publishDocuments, termsSheet } from '../shared/sign-in-steps.ts'

const PUBLISHED = { legal: { termsVersion: 'v2', privacyVersion: 'v1' } }

test('signed out, a legal page says that its text is to come, or failed, or shows it', async ({
  page,
  lab,
}) => {
  lab.configure({ legal: null })
  await page.goto('/login/legal/anything')
  await expect(page.getByRole('heading', { name: 'قوانین استفاده' })).toBeVisible()
  await expect(page.getByText('متن نهایی به‌زودی')).toBeVisible()

  lab.configure(PUBLISHED)
  let status = 500
  await page.route('https://legal.quorel.example/fa/privacy/v1', (route) =>
    route.fulfill({
      status,
      contentType: 'TEXT/HTML; charset=utf-8',
      headers: { 'Access-Control-Allow-Origin': '*' },
      body: '<nav><p>منو</p></nav><div>بند\nیک\n \nبند &lt;b&gt;دو</div><style>p {}</style>',
    }),
  )
  await page.goto('/login/legal/privacy')
  await expect(page.getByText('نسخهٔ قوانین دریافت نشد.')).toBeVisible()
  status = 200
  await page.getByRole('button', { name: 'تلاش دوباره' }).click()
  await expect(page.getByRole('paragraph')).toHaveText(['بند یک', 'بند <b>دو'])
  await page.getByRole('button', { name: 'بازگشت به ورود' }).click()
  await expectAt(page, '/login')
})

test('a practitioner reads the terms behind the gate, and after accepting them', async ({
  page,
  lab,
}) => {
  await publishDocuments(page)
  await signedIn(page, lab, REZA, 'practitioner')
  lab.configure(PUBLISHED)
  const text = page.getByRole('heading', { name: 'قوانین کورل' })
  const back = page.getByRole('button', { name: 'بازگشت به تنظیمات' })
  await page.goto('/practitioner/tasks')
  await termsSheet(page).getByRole('link', { name: 'قوانین' }).click()
  await expectAt(page, '/practitioner/legal/terms')
  await expect(text).toBeVisible()
  await expectUsableByEverybody(page)
  await back.click()
  await expectAt(page, '/practitioner/tasks')
  await termsSheet(page).getByRole('checkbox').check()
  await termsSheet(page).getByRole('button', { name: 'ادامه' }).click()
  await expect(termsSheet(page)).toBeHidden()

  const asked = page.waitForRequest('https://legal.quorel.example/fa/privacy/v1')
  await page.goto('/practitioner/legal/privacy')
  expect(await (await asked).headerValue('authorization')).toBeNull()
  await expect(text).toBeVisible()
  await back.click()
  await expectAt(page, '/practitioner/settings')
  await page.goBack()
  await expectAt(page, '/practitioner/tasks')
})

test('a long text keeps its words apart and within the screen, and keys scroll it', async ({
  page,
  lab,
}) => {
  lab.configure({ ...PUBLISHED, switches: { assistantShell: true } })
  await signedIn(page, lab, MARYAM)
  await page.route('https://legal.quorel.example/**', (route) =>
    route.fulfill({
      contentType: 'text/html',
      headers: { 'Access-Control-Allow-Origin': '*' },
      body: `<li>We<br>k<b>ee</b>p<ul><li>names<li>photos</ul></li><p>${'w'.repeat(2000)}`,
    }),
  )
  await page.goto('/legal/privacy')
  await expect(page.getByText('We keep names photos')).toBeVisible()
  expect(await page.getByRole('main').evaluate((main) => main.scrollWidth)).toBe(390)
  await expectUsableByEverybody(page)
})

test('the common questions are answered at their address', async ({ page, lab }) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/help/faq')
  await expect(page.getByRole('main').getByRole('heading', { level: 2 })).toHaveCount(3)
  await expect(page.getByText('Choose “Sign out” on the lock screen')).toBeVisible()
  await expectUsableByEverybody(page)
  await page.getByRole('button', { name: 'Back to Settings' }).click()
  await expectAt(page, '/settings')
})
