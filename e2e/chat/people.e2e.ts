import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

test.beforeEach(async ({ page, lab }) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
})

test('a member of a group can be written to alone', async ({ page, lab }) => {
  const family = lab.driver.group('همراهان نیکا')
  lab.driver.as(SARA).send(family, 'Here I am')
  await page.goto(`/chat/${family}`)
  await page.getByRole('button', { name: "View سارا کاویانی's profile" }).last().click()
  const sheet = page.getByRole('dialog', { name: 'سارا کاویانی — member profile' })
  await expect(sheet.getByText(/^@/)).toBeVisible()
  await sheet.getByRole('button', { name: 'Copy username' }).click()
  await expect(page.getByText('Username copied')).toBeVisible()
  await sheet.getByRole('button', { name: 'Message' }).click()
  await expect(page).toHaveURL(`/chat/${lab.driver.direct(MARYAM, SARA)}`)
  await expect(sheet).toBeHidden()
})

test('a person who was blocked can be unblocked, and a failure is told', async ({ page, lab }) => {
  await page.goto(`/chat/${lab.driver.direct(MARYAM, SARA)}`)
  const composer = page.getByRole('textbox', { name: 'Message' })
  await composer.fill('Half a thought')
  const blockedUserId = lab.driver.person(SARA).uid
  lab.driver.as(MARYAM).act('chat:block-user', { blockedUserId, origin: 'chat' })
  const unblock = page.getByRole('button', { name: 'Unblock' })
  await expect(unblock).toBeVisible()
  await expect(composer).toBeHidden()

  lab.driver.fault({ event: 'chat:unblock-user', answer: { ok: false, message: 'Not now' } })
  await unblock.click()
  await expect(page.getByText("That didn't go through.")).toBeVisible()
  await expect(unblock).toBeVisible()
  await unblock.click()
  await expect(composer).toHaveValue('Half a thought')
})
