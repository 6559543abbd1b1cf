import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { HAMID, MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

const sheet = (page: Page) => page.getByRole('dialog')
const inSheet = (page: Page, name: string) => sheet(page).getByRole('button', { name, exact: true })
const member = (page: Page, name: string) => page.getByRole('main').getByRole('button', { name })

async function choose(page: Page, query: string, label: string): Promise<void> {
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByLabel('Name or @username').fill(query)
  // One only: whoever is a member already is not offered.
  await sheet(page).getByRole('button', { name: query }).click()
  await page.getByLabel('What you call them').fill(label)
}

/** What Maryam does on another device: she asks somebody, and takes it back. */
function maryamOn(lab: Lab, phone: string) {
  const headers = {
    authorization: `Bearer ${lab.driver.signIn(MARYAM).access_token}`,
    'content-type': 'application/json',
  }
  const members = `${lab.config.apiBaseUrl}/chat-v2/family-members`
  const { uid } = lab.driver.person(phone)
  return {
    invite: () =>
      lab.fetch(members, { method: 'POST', headers, body: JSON.stringify({ uid, label: 'خاله' }) }),
    async withdraw() {
      const held = await (await lab.fetch(members, { headers })).json()
      const { memberId } = held.members.find((one: { uid: string }) => one.uid === uid)
      await lab.fetch(`${members}/${memberId}`, { method: 'DELETE', headers })
    },
  }
}

test.beforeEach(({ lab }) => lab.configure({ switches: { assistantShell: true } }))

test('a member is added, accepts, is renamed, removed and added again', async ({
  page,
  lab,
  openDevice,
}) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/family')
  await choose(page, 'کاویانی', '  ')
  await expect(inSheet(page, 'Add')).toBeDisabled()
  await page.getByLabel('What you call them').fill(' Auntie ')
  await inSheet(page, 'Sibling').click()
  await expectUsableByEverybody(page, '[role="dialog"]')
  lab.driver.fault({ method: 'POST', path: '/family-members', lose: 'connection' })
  await inSheet(page, 'Add').click()
  await expect(page.getByText('Invitation sent to')).toBeVisible()
  await expect(member(page, 'Auntie')).toContainText(/Waiting for them to accept.*Sibling/)

  const sara = await openDevice()
  await signedIn(sara, lab, SARA)
  await sara.goto('/family')
  const accept = sara.getByRole('button', { name: 'پذیرفتن' })
  lab.driver.fault({ path: /:accept$/, answer: { status: 500 } })
  await accept.click()
  await expect(sara.getByRole('main').getByRole('alert')).toContainText('هنوز معلوم نیست')
  await accept.press('Enter')
  await expect(sara.getByText('حالا در اعضای خانوادهٔ')).toBeVisible()
  await expect(accept).toBeHidden()

  await page.reload()
  await member(page, 'Auntie').click()
  await expect(inSheet(page, 'Save')).toBeHidden()
  await page.getByLabel('What you call them').fill('Sara')
  lab.driver.fault({ method: 'PATCH', path: /family-members/, answer: { status: 422 } })
  await inSheet(page, 'Save').click()
  await expect(sheet(page).getByRole('alert')).toContainText('could not be saved')
  await page.route(/family-members/, (route) => route.fulfill({ status: 504 }))
  await inSheet(page, 'Save').click()
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await page.unroute(/family-members/)

  // A busy button keeps the focus, and neither it nor its form sends a second time.
  const { delay, arrive } = heldAnswer()
  let writes = 0
  page.on('request', (request) => request.method() === 'PATCH' && writes++)
  lab.driver.fault({ method: 'PATCH', path: /family-members/, delay })
  await page.getByLabel('What you call them').press('Enter')
  await expect(inSheet(page, 'Save')).toBeDisabled()
  await inSheet(page, 'Save').press('Enter')
  await expect(inSheet(page, 'Save')).toBeFocused()
  await page.getByLabel('What you call them').press('Enter')
  arrive()
  await expect(sheet(page)).toContainText(/Tell .?Sara/)
  await expect(inSheet(page, 'Save')).toBeHidden()
  expect(writes).toBe(1)

  // As it may be pasted: a mark that nobody sees, and no blank to break at.
  await page.getByLabel('What you call them').fill(`\u202e${'W'.repeat(39)}`)
  await inSheet(page, 'Save').click()
  await expect(sheet(page)).toContainText('Tell WWW')
  await expect(inSheet(page, 'Save')).toBeHidden()
  await inSheet(page, 'Remove from family members').click()
  const question = sheet(page).getByRole('heading', { name: 'Remove' })
  expect(await question.evaluate((it) => it.scrollWidth - it.clientWidth)).toBe(0)
  await expectUsableByEverybody(page, '[role="dialog"]')
  lab.driver.fault({ method: 'DELETE', path: /family-members/, lose: 'connection' })
  await inSheet(page, 'Remove').click()
  await expect(sheet(page)).toBeHidden()
  await expect(member(page, 'WWW')).toBeHidden()

  await choose(page, 'کاویانی', 'Auntie')
  await inSheet(page, 'Add').click()
  await expect(member(page, 'Auntie')).toContainText('Waiting for them to accept')

  await member(page, 'Auntie').click()
  await page.getByLabel('What you call them').fill('Aunt')
  await maryamOn(lab, SARA).withdraw()
  await inSheet(page, 'Save').click()
  await expect(sheet(page), 'of somebody who was removed on another device').toBeHidden()
  await expect(page.getByText('Removed.').last()).toBeVisible()
})

test('whoever has declined cannot be asked again at once', async ({ page, lab }) => {
  await signedIn(page, lab, HAMID)
  await page.goto('/family')
  await expect(page.getByText('دعوت‌های رسیده')).toBeVisible()
  await expectUsableByEverybody(page)
  await page.getByRole('button', { name: 'رد کردن' }).click()
  await expect(page.getByText('دعوت‌های رسیده')).toBeHidden()

  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/family')
  await choose(page, 'صبوری', 'Grandpa')
  await inSheet(page, 'Add').click()
  await expect(sheet(page).getByRole('alert')).toContainText('You invited them recently.')
  await expect(page.getByLabel('What you call them')).toHaveValue('Grandpa')
})

/** How to answer an invitation, and what has become of it by then. */
const CLOSED = {
  'was withdrawn': undefined,
  'was withdrawn, and nobody answers': 'answer',
  'was accepted by a request that the browser repeats': 'connection',
} as const

for (const [what, lose] of Object.entries(CLOSED)) {
  test(`an invitation that ${what} is said to be open no longer`, async ({ page, lab }) => {
    await page.setViewportSize({ width: 1280, height: 800 })
    await signedIn(page, lab, HAMID)
    await page.goto('/family')
    const accept = page.getByRole('button', { name: 'پذیرفتن' })
    await expect(accept).toBeVisible()
    if (lose !== 'connection') await maryamOn(lab, HAMID).withdraw()
    if (lose) lab.driver.fault({ path: /:accept$/, lose })
    await accept.press('Enter')
    await expect(accept).toBeHidden()
    const notice = page.getByRole('main').getByRole('alert')
    await expect(notice).toContainText('این دعوت دیگر باز نیست. از مریم')
    await page.clock.fastForward(200_000)
    await expect(notice).toContainText('این دعوت دیگر باز نیست.')
    expect(await page.getByText('حالا در اعضای خانوادهٔ').count()).toBe(0)

    await page.getByRole('link', { name: 'تنظیمات' }).press('Enter')
    await expect(page.getByRole('heading', { name: 'تنظیمات', exact: true })).toBeVisible()
    await page.goBack()
    await expect(page.getByRole('heading', { name: 'اعضای خانواده' })).toBeVisible()
    await expect(page.getByText('دعوت‌های رسیده')).toBeHidden()
  })
}

test('the card of an invitation in the chat says so too', async ({ page, lab }) => {
  const maryam = maryamOn(lab, SARA)
  await maryam.invite()
  await signedIn(page, lab, SARA)
  await page.goto('/')
  const accept = page.getByRole('log').getByRole('button', { name: 'پذیرفتن' })
  await expect(accept).toBeVisible()
  await maryam.withdraw()
  await accept.press('Enter')
  await expect(page.getByRole('alert')).toContainText('این دعوت دیگر باز نیست. از مریم')
  await expect(accept).toBeHidden()
})

test('an answer that comes after a sign-out names nobody', async ({ page, lab }) => {
  await signedIn(page, lab, HAMID)
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.goto('/family')
  let release = () => {}
  const delay = new Promise<void>((resolve) => {
    release = resolve
  })
  lab.driver.fault({ path: /:accept$/, delay })
  await page.getByRole('button', { name: 'پذیرفتن' }).click()
  await page.getByRole('link', { name: 'تنظیمات' }).click()
  await page.getByRole('button', { name: 'خروج از حساب' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).click()
  await expect(page.getByText('از حسابتان خارج شدید')).toBeVisible()

  const answered = page.waitForResponse(/:accept$/)
  release()
  await (await answered).finished()
  await page.getByRole('button', { name: 'شروع' }).click()
  await expect(page.getByRole('button', { name: 'می‌پذیرم' })).toBeVisible()
  expect(await page.getByText('حالا در اعضای خانوادهٔ').count()).toBe(0)
})
