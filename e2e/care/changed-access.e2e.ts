import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'

const BRANCH = 'expressive_language'
const UNASKED = 'relationships_safety'
const STEP = `${BRANCH}_5`
const OTHER_STEP = 'motor_3'
const LOST = /^You no longer have access/
const NOT_SHARED = 'This branch is not part of the access the family gave you.'

const button = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true })
const row = (page: Page, name: string) =>
  page.getByRole('main').getByRole('button', { name }).first()
const sheetOf = (page: Page) => page.getByTestId('step-sheet')
const actions = /^(I confirm|Give a task|Note)$/

/** Elham may do everything with Nika at first. Returns the address of Nika's page. */
async function asElham(page: Page, lab: Lab): Promise<string> {
  lab.configure({ switches: { assistantShell: true, skills: true } })
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  return `/practitioner/clients/${lab.driver.growth(MARYAM).profileId}`
}

test('only whoever may confirm is asked in the name of the family', async ({ page, lab }) => {
  const nika = lab.driver.growth(MARYAM)
  const address = await asElham(page, lab)
  const question = page.getByText(/recorded under your name/)
  const refusal = page.getByText(/answering these questions is not yours to do\.$/)
  const ask = `${address}?tab=ask&branch=${UNASKED}`
  nika.grant(ELHAM, { level: 'read' })

  const held = heldAnswer()
  const path = new RegExp(`/profiles/${nika.profileId}$`)
  lab.driver.fault({ path, delay: held.delay })
  await page.goto(ask)
  await expect(page.getByRole('status', { name: 'Opening the growth path…' })).toBeVisible()
  await expect(question.or(refusal)).toBeHidden()
  held.arrive()
  await expect(refusal).toBeVisible()
  await expect(button(page, 'Yes')).toBeHidden()

  // Allowed meanwhile, and not allowed any more once an answer is given.
  nika.grant(ELHAM)
  await page.goto(ask)
  await expect(question).toBeVisible()
  const before = nika.entries().length
  nika.grant(ELHAM, { level: 'log' })
  await doubleTap(button(page, 'Yes'))
  await expect(refusal).toBeVisible()
  await expect(question).toBeHidden()
  expect(nika.entries()).toHaveLength(before)
})

test('a page that stands open offers no more than the family still allows', async ({
  page,
  lab,
}) => {
  const nika = lab.driver.growth(MARYAM)
  const { title, branchTitle } = lab.driver.growthStep(STEP)
  const sheet = sheetOf(page)
  const address = await asElham(page, lab)
  await page.goto(`${address}?tab=branch&branch=${BRANCH}`)
  await row(page, title).click()
  await expect(button(sheet, actions)).toHaveText(['I confirm', 'Give a task', 'Note'])

  // A refusal reads the access again, and the next one does if that fails.
  await button(sheet, 'Give a task').click()
  await sheet.getByRole('checkbox', { name: 'Printable' }).click()
  await sheet.getByLabel('A note for the family').fill('Every evening')
  nika.grant(ELHAM, { level: 'read' })
  lab.driver.fault({ path: new RegExp(`/profiles/${nika.profileId}$`), answer: { status: 503 } })
  const unread = page.waitForResponse((answer) => answer.status() === 503)
  await button(sheet, 'Give to the family').click()
  await unread
  await button(sheet, 'Give to the family').click()
  await expect(sheet.getByText(/giving tasks is not yours to do/)).toBeVisible()
  await expect(button(sheet, 'Give to the family')).toBeDisabled()
  await expect(sheet.getByLabel('A note for the family')).toHaveValue('Every evening')
  await button(sheet, 'Cancel').click()
  await expect(button(sheet, actions)).toHaveText(['Note'])

  // So does opening something.
  await page.goBack()
  nika.grant(ELHAM)
  await row(page, title).click()
  await expect(button(sheet, actions)).toHaveText(['I confirm', 'Give a task', 'Note'])

  await button(sheet, 'Note').click()
  await sheet.getByRole('textbox').fill('Clear at the table')
  nika.grant(ELHAM, { branches: ['motor'] })
  await button(sheet, 'Save note').click()
  await expect(sheet.getByText(NOT_SHARED)).toBeVisible()
  await expect(sheet.getByRole('textbox')).toHaveValue('Clear at the table')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await expect(page.getByText(NOT_SHARED)).toBeVisible()
  await expect(page.getByText('Clear at the table')).toBeVisible()
  expect(await isHeld(page)).toBe(false)
  await expect(row(page, title)).toBeHidden()
  await button(page, 'Back').click()
  await expect(page.getByTestId('branch-motor')).toBeVisible()
  await expect(row(page, branchTitle)).toBeHidden()

  // What was shown before stays when more comes to it.
  await row(page, lab.driver.growthStep(OTHER_STEP).branchTitle).click()
  await row(page, lab.driver.growthStep(OTHER_STEP).title).click()
  await button(sheet, 'Note').click()
  await sheet.getByRole('textbox').fill('Jumps off the step')
  await page.keyboard.press('Escape')
  nika.grant(ELHAM, { branches: [] })
  await button(page, 'Back').click()
  await expect(page.getByText('Jumps off the step')).toBeVisible()
  await expect(page.getByText('Clear at the table')).toBeVisible()

  nika.grant(ELHAM, { branches: ['motor'] })
  await page.goto(`${address}?tab=branch&branch=${BRANCH}&node=${STEP}`)
  await expect(sheet.getByText(NOT_SHARED)).toBeVisible()
  await expect(button(sheet, actions)).toHaveCount(0)
  // A step is no part of the branch that an address names with it.
  await page.goto(`${address}?tab=branch&branch=motor&node=${STEP}`)
  await expect(button(sheet, 'Try again')).toBeVisible()
  await expect(button(sheet, actions)).toHaveCount(0)
})

test('what a family told is not shown from memory once the access has ended', async ({
  page,
  lab,
}) => {
  lab.driver
    .child(MARYAM)
    .addItem({ sectionKey: 'daily_life', choiceKey: 'communicates_with_signs' })
  const sheet = sheetOf(page)
  const address = await asElham(page, lab)
  await page.goto(`${address}?tab=branch&branch=${BRANCH}`)
  const { title } = lab.driver.growthStep(STEP)
  await row(page, lab.driver.growthStep(`${BRANCH}_6`).title).click()
  await button(sheet, 'Note').click()
  await sheet.getByRole('textbox').fill('Heard by all')
  const travelling = heldAnswer()
  lab.driver.fault({ method: 'POST', path: /note/, delay: travelling.delay })
  await button(sheet, 'Save note').click()
  await page.keyboard.press('Escape')
  await row(page, title).click()
  await button(sheet, 'Note').click()
  await sheet.getByRole('textbox').fill('She sang today')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await button(page, 'Back').click()
  const life = row(page, 'Daily life')
  await expect(life).toBeVisible()

  lab.driver.care.revoke(ELHAM, MARYAM)
  const held = heldAnswer()
  const path = new RegExp(`/profiles/${lab.driver.growth(MARYAM).profileId}$`)
  lab.driver.fault({ path, times: 2, delay: held.delay })
  await life.click()
  await expect(page.getByRole('status', { name: 'Opening the growth path…' })).toBeVisible()
  await expect(page.getByText('Signs')).toBeHidden()
  held.arrive()
  await expect(page.getByText(LOST)).toBeVisible()
  // Nothing could be done with it any more, but it is not gone without a word.
  await expect(page.getByText('She sang today')).toBeVisible()
  travelling.arrive()
  await expect(page.getByText('Note saved.')).toBeVisible()
  await expect(page.getByText('Heard by all')).toBeHidden()
  await button(page, 'Back to families').click()
  await expect(row(page, 'کیان')).toBeVisible()
  await expect.poll(() => isHeld(page)).toBe(false)
})
