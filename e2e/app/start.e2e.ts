import { expect, test } from '../shared/fixtures.ts'

test('whoever comes first is led to sign in, in Persian, beside working services', async ({
  page,
}) => {
  await page.goto('/')
  await expect(page).toHaveURL(/\/login$/)
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl')
  await expect(page.locator('#root')).not.toBeEmpty()
  expect(await page.evaluate('window.__QUOREL__')).toMatchObject({ showDevOtp: true })
})
