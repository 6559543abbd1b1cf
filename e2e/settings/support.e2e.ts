import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM, REZA, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { expectAt } from '../shared/sign-in-steps.ts'
import { row } from './settings-steps.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a ticket is written, answered, replied to and closed, and no word is lost', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, SARA)
  await page.goto('/support')
  await expect(page.getByText('No tickets yet')).toBeVisible()
  lab.driver.fault({ method: 'GET', path: '/tickets', answer: { status: 429 } })
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(page.getByText("We couldn't load this")).toBeVisible()
  await expect(button(page, 'Try again')).toHaveCount(1)
  await button(page, 'Try again').click()
  await expect(page.getByText('No tickets yet')).toBeVisible()
  await button(page, 'New ticket').click()
  await button(page, 'Safety').click()
  await page.getByLabel('Subject').fill('  ')
  await page.getByLabel('What happened?').fill(' The gate was open. ')
  await expect(button(page, 'Send to support')).toBeDisabled()
  await page.getByLabel('Subject').fill(' The gate ')
  await expectUsableByEverybody(page)

  await button(page, 'Back').click()
  await button(page, 'New ticket').click()
  lab.driver.setSupportReachable(false)
  await button(page, 'Send to support').click()
  await expect(page.getByText("Support isn't reachable right now.")).toBeVisible()
  lab.driver.setSupportReachable(true)
  lab.driver.fault({ method: 'POST', path: '/tickets', lose: 'answer' })
  await button(page, 'Send to support').press('Enter')
  await expect(page.getByRole('heading', { name: 'The gate' })).toBeFocused()
  const tickets = lab.driver.ticketsOf(SARA)
  expect(tickets).toMatchObject([
    { category: 'safety', locale: 'en', texts: ['The gate was open.'] },
  ])
  const id = String(tickets[0]?.id)

  const thread = page.getByRole('main').getByRole('log')
  const reply = page.getByLabel('Write your reply…')
  await reply.fill('Thank you')
  lab.driver.letStaffWork()
  await page.clock.fastForward(20_000)
  await expect(thread).toContainText('We have read your message')

  lab.driver.fault({ path: id, answer: { status: 429 } })
  const failedRead = page.waitForResponse((response) => response.status() === 429)
  await page.clock.fastForward(20_000)
  await (await failedRead).finished()
  await expectUsableByEverybody(page, 'main')
  await expect(reply).toHaveValue('Thank you')
  lab.driver.fault({ method: 'GET', path: id, answer: { status: 429 } })
  await button(page, 'Send reply').press('Enter')
  await expect(reply).toHaveValue('')
  await expect(thread).toContainText('Thank you')

  await button(page, 'Back').click()
  await button(page, 'New ticket').click()
  await page.getByLabel('What happened?').fill('Begun before')
  await button(page, 'Back').click()
  await page.getByRole('button', { name: 'The gate' }).click()
  await reply.fill('It is open again')
  lab.driver.closeTicket(id)
  await button(page, 'Send reply').press('Enter')
  await expect(page.getByRole('main')).toContainText('This ticket is closed.')
  await expect(reply).toBeHidden()
  await button(page, 'New ticket').click()
  await expect(page.getByLabel('What happened?')).toHaveValue('Begun before\n\nIt is open again')
  await expect(page.getByLabel('Subject')).toHaveValue('')
})

/** Sends a ticket whose request, `first`, the service has not got yet. */
async function sendWithoutAnswer(page: Page, lab: Lab) {
  await inLanguage(page, 'en')
  await signedIn(page, lab, SARA)
  await page.goto('/support')
  await button(page, 'New ticket').click()
  await page.getByLabel('Subject').fill('The gate')
  const body = page.getByLabel('What happened?')
  await body.fill('It was open.')
  lab.driver.fault({ method: 'POST', path: '/tickets', answer: { status: 504 } })
  const first = page.waitForRequest((one) => one.method() === 'POST' && /tickets$/.test(one.url()))
  await button(page, 'Send to support').press('Enter')
  await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
  return { body, first: await first }
}

test('a ticket that was written on without an answer is not taken for sent', async ({
  page,
  lab,
}) => {
  const { body, first } = await sendWithoutAnswer(page, lab)
  await body.fill('It was open. He ran away.')
  await page.request.fetch(first)
  await button(page, 'Send to support').press('Enter')
  await expect(page.getByText(/^What you sent before has arrived/)).toBeVisible()
  await expect(body).toHaveValue('It was open. He ran away.')
  await button(page, 'Send to support').press('Enter')
  await expect(page.getByRole('log')).toContainText('He ran away.')
  expect(lab.driver.ticketsOf(SARA)).toHaveLength(2)
})

test('words that were added on coming back are not taken for sent once the page is left again', async ({
  page,
  lab,
}) => {
  const { body, first } = await sendWithoutAnswer(page, lab)
  await button(page, 'Back').click()
  await button(page, 'New ticket').click()
  await body.fill('It was open. He ran away.')
  await button(page, 'Back').click()
  await expect(button(page, 'New ticket')).toBeVisible()
  await page.request.fetch(first)
  await page.clock.fastForward(11_000)
  await expect(page.getByText(/^What you sent before has arrived/)).toBeVisible()
  await button(page, 'Open').click()
  await expect(body).toHaveValue('It was open. He ran away.')
})

test('a notice leads back to the words that were not sent, from the list too', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  const id = lab.driver.ticketsOf(MARYAM)[0]?.id
  await page.goto(`/support?ticket=${id}`)
  const reply = page.getByLabel('Write your reply…')
  await reply.fill('Still late')
  async function loseIt(path: string | RegExp, send: string) {
    lab.driver.fault({ method: 'POST', path, lose: 'request' })
    await button(page, send).press('Enter')
    await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
    await button(page, 'Back').click()
    await expect(button(page, 'New ticket')).toBeVisible()
    await page.clock.fastForward(121_000)
    await button(page, 'Open').click()
  }
  await loseIt(/messages$/, 'Send reply')
  await expect(reply).toHaveValue('Still late')

  // The words move to a new ticket, and no notice leads back to where they were.
  lab.driver.fault({ method: 'POST', path: /messages$/, lose: 'request' })
  await button(page, 'Send reply').press('Enter')
  await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
  lab.driver.closeTicket(String(id))
  await page.clock.fastForward(20_000)
  await expect(page.getByText('This ticket is closed.')).toBeVisible()
  await expect(page.getByText(/^We can't tell yet/)).toBeVisible()
  await button(page, 'New ticket').click()
  await expect(page.getByLabel('What happened?')).toHaveValue('Still late')
  const looked = page.waitForResponse((answer) => answer.url().endsWith(String(id)))
  await page.clock.fastForward(121_000)
  await (await looked).finished()
  await page.getByLabel('Subject').fill('The gate')
  await page.getByLabel('What happened?').fill('It was open.')
  await expect(button(page, 'Open')).toHaveCount(0)
  await loseIt('/tickets', 'Send to support')
  await expect(page.getByLabel('What happened?')).toHaveValue('It was open.')
})

test('a link opens its ticket, and a list that failed is read again', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await page.goto(`/support?ticket=${lab.driver.ticketsOf(MARYAM)[0]?.id}`)
  await expect(page.getByRole('heading', { name: 'اعلان‌ها دیر می‌رسند' })).toBeVisible()
  await expect(page).toHaveURL(/\/support$/)

  lab.driver.fault({ path: '/tickets', answer: { status: 429 } })
  await button(page, 'بازگشت').click()
  await expect(button(page, 'درخواست تازه')).toBeVisible()
  await button(page, 'تلاش دوباره').click()
  await expect(page.getByRole('button', { name: /#\d+/ })).toHaveText([/پاسخ داده شد/, /بسته شد/])
  await expectUsableByEverybody(page)

  await page.goto('/support?ticket=..')
  await expect(page.getByRole('heading', { name: 'پشتیبانی' })).toBeVisible()
  await expect(button(page, 'تلاش دوباره'), 'without further tries').toBeVisible({ timeout: 5000 })
})

test('a thread opens at its top, clear of the status bar', async ({ page, lab }) => {
  await page.setViewportSize({ width: 390, height: 240 })
  await signedIn(page, lab, MARYAM)
  await page.goto('/support')
  await page.addStyleTag({ content: ':root { --qu-safe-top: 30px !important }' })
  const older = page.getByRole('button', { name: 'بسته شد' })
  await older.click()
  await expect(page.getByRole('main').getByRole('log')).toBeVisible()
  await button(page, 'بازگشت').click()
  // Now it is drawn at once, and no short placeholder takes the page up.
  await older.evaluate((row) => row.scrollIntoView())
  await older.click()
  await expect(page.getByRole('main').getByRole('log')).toBeVisible()
  expect((await button(page, 'بازگشت').boundingBox())?.y).toBeGreaterThanOrEqual(30)
})

test('a practitioner goes back to the menu, where the row is', async ({ page, lab }) => {
  await signedIn(page, lab, REZA, 'practitioner')
  await page.goto('/practitioner/more')
  await row(page, 'تماس با پشتیبانی').click()
  await expect(page.getByText('هنوز درخواستی ندارید')).toBeVisible()
  await button(page, 'بازگشت').click()
  await expectAt(page, '/practitioner/more')
})
