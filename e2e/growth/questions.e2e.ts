import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { button, openJourney } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, test } from '../shared/fixtures.ts'

const UNASKED = 'relationships_safety'

const press = (page: Page, name: string) => button(page, name).press('Enter')
const title = (page: Page) => page.getByRole('heading', { level: 1 })

function answersOf(lab: Lab, phone: string, branch = '') {
  const entries = lab.driver.growth(phone).entries()
  return entries
    .filter(({ type, nodeKey }) => type.endsWith('_answered') && nodeKey?.startsWith(branch))
    .map(({ detail }) => detail)
}

async function createTara(page: Page, lab: Lab): Promise<void> {
  await openJourney(page, lab, SARA)
  await press(page, 'Create their Living Profile')
  await page.getByLabel('First name').fill('Tara')
  await page.getByLabel('Last name').fill('Azadi')
  await press(page, 'Girl')
  await page.getByLabel('Day').selectOption('1')
  await page.getByLabel('Month').selectOption('1')
  await page.getByLabel('Year').selectOption(String(new Date().getFullYear() - 7))
  await press(page, 'Continue')
  await press(page, 'Save and continue')
}

test('a new family tells of everyday life and answers the starting questions', async ({
  page,
  lab,
}) => {
  await page.route(/\/assets\/DailyLifeStep-/, (route) => route.abort(), { times: 1 })
  await createTara(page, lab)
  await expect(page.getByText('Step 3 of 4')).toBeVisible()
  await button(page, 'Mainstream school').click()
  await button(page, 'Home schooling').click()
  await button(page, 'Speech').click()
  await expect(page.getByRole('button', { pressed: true })).toHaveText(['Home schooling', 'Speech'])
  await expect(page.getByRole('main').getByRole('group'), 'one is for older children').toHaveCount(
    3,
  )
  await expectUsableByEverybody(page)
  // From here on the skills service knows the child.
  expect(answersOf(lab, SARA)).toEqual([])
  lab.driver.fault({ method: 'POST', path: '/profile-items', lose: 'answer' })
  await press(page, 'Save')
  await expect(page.getByRole('alert')).toHaveText(/^We can't tell yet/)
  await button(page, 'Save').click()
  // The last look at what was set aside comes ten and a half seconds after the save.
  await expect(
    page.getByText(/^Saved\. \d+ steps that aren't relevant were set aside\.$/),
  ).toBeVisible({ timeout: 20_000 })

  await expect(page.getByText('1 of 8')).toBeVisible()
  expect(lab.driver.child(SARA).items('daily_life')).toHaveLength(2)
  await expect(button(page, 'Previous')).toBeDisabled()
  await expectUsableByEverybody(page)
  await doubleTap(button(page, 'Sometimes / with help'))
  await expect(page.getByText('2 of 8')).toBeVisible()
  expect(answersOf(lab, SARA)).toEqual(['sometimes'])
  await expect(page.getByRole('main').getByRole('heading', { level: 2 })).toBeFocused()

  await press(page, 'Skip')
  for (const position of [3, 4, 5, 6, 7, 8]) {
    await expect(page.getByText(`${position} of 8`)).toBeVisible()
    await press(page, 'Yes')
  }
  await expect(page.getByText('Follow-up · 1 left')).toBeVisible()
  await press(page, 'Yes')
  await expect(title(page)).toHaveText('Thank you')
  await expectUsableByEverybody(page)
  await press(page, 'Previous')
  await expect(page.getByRole('button', { pressed: true })).toHaveText('Yes')
  await press(page, 'Not yet')
  await press(page, 'Open Journey')
  await expect(title(page)).toHaveText('Tara')
  expect(answersOf(lab, SARA)).toEqual(['sometimes', 'dont_know', ...Array(6).fill('yes'), 'no'])
})

test('questions that cannot be loaded do not hold a new family up', async ({ page, lab }) => {
  await page.route(/\/assets\/(DailyLifeStep|StartingPointQuestions)-/, (route) =>
    route.fulfill({ status: 404 }),
  )
  await createTara(page, lab)
  await expect(title(page)).toHaveText('Tara')
  await expect(page.locator('[data-sonner-toast]')).toContainText("We couldn't load this")
})

test('one question opens a branch; back retraces the way, or climbs from a link', async ({
  page,
  lab,
}) => {
  const back = () => page.getByTestId('app-bar-back').press('Enter')
  const expectAt = (query: string) => expect(page).toHaveURL(new RegExp(`/journey${query}$`))
  const [map, ladder] = ['\\?view=growth&tab=map', `\\?view=growth&tab=branch&branch=${UNASKED}`]
  lab.configure({ switches: { assistantShell: true } })
  await openJourney(page, lab, MARYAM, '/journey?view=growth&tab=map')
  await page
    .getByTestId(`branch-${UNASKED}`)
    .getByRole('button', { name: 'Ask one question' })
    .click()
  await expect(button(page, 'Yes')).toBeVisible()
  await expectUsableByEverybody(page)

  lab.driver.fault({ path: '/triage/answer', lose: 'answer', times: 2 })
  await press(page, 'Yes')
  await expect(page.getByRole('alert')).toHaveText("That wasn't saved. Tap again.")
  await expect(button(page, 'Not yet')).toBeDisabled()
  await page.keyboard.press('Enter')
  await expect(page.getByText('The next step on this path:')).toBeVisible()
  expect(answersOf(lab, MARYAM, UNASKED)).toEqual(['yes'])
  await expectUsableByEverybody(page)
  await press(page, 'See this path')
  await expectAt(ladder)
  await expect(page.getByRole('main').locator('ol')).toBeVisible()
  await back()
  await expectAt(map)

  const awaited = 'cognition_executive'
  await page.goto(`/journey?view=growth&tab=ask&branch=${awaited}`)
  await expect(page.getByText('The last question on this path')).toBeVisible()
  await press(page, 'Yes')
  await press(page, 'See this path')
  await expect(page.getByRole('main').locator('ol')).toBeVisible()
  await back()
  await expect(page.getByTestId(`branch-${awaited}`)).toBeVisible()
  await back()
  await expect(page.getByTestId('next-thing')).toBeVisible()
  await back()
  await expectAt('')
})

test('only what was recorded is called saved', async ({ page, lab }) => {
  const nika = lab.driver.growth(MARYAM)
  const ask = '/journey?view=growth&tab=ask&branch='
  await openJourney(page, lab, MARYAM, `${ask}expressive_language`)
  await expect(page.getByText('There is nothing to ask here now.')).toBeVisible()
  await expect(page.getByText('Saved.')).toBeHidden()

  await page.goto(ask + UNASKED)
  await expect(button(page, 'Yes')).toBeVisible()
  nika.setStep(`${UNASKED}_1`, 'achieved')
  await press(page, 'Yes')
  await expect(page.getByText('This question has been answered already.')).toBeVisible()
  await expect(page.getByText('Saved.')).toBeHidden()
  expect(answersOf(lab, MARYAM, UNASKED)).toEqual([])
})
