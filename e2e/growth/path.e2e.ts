import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { callerAt } from '../../services/testing/call.ts'
import { MARYAM } from '../../services/testing/people.ts'
import { pullToRefresh } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

const TALKING = 'expressive_language'

async function openPath(page: Page, lab: Lab, address: string, language = 'en') {
  lab.configure({ switches: { skills: true, assistantShell: true } })
  await inLanguage(page, language)
  await signedIn(page, lab, MARYAM)
  await page.goto(address)
}

const title = (page: Page) => page.getByRole('heading', { level: 1 })
const button = (page: Page | Locator, name: string | RegExp) => page.getByRole('button', { name })
const card = (page: Page, branch: string) => page.getByTestId(`branch-${branch}`)
const rungs = (page: Page) => page.getByRole('main').locator('ol').getByRole('button')
const entriesOf = (page: Page) => page.evaluate(() => history.length)
const leftEdges = (marks: Locator) =>
  marks.evaluateAll((all) => all.slice(0, 2).map((mark) => mark.getBoundingClientRect().x))

async function backTo(page: Page, heading: string | RegExp) {
  await page.getByTestId('app-bar-back').press('Enter')
  await expect(title(page)).toHaveText(heading)
}

test('the day ends at midnight, and the next one is read anew', async ({ page, lab }) => {
  await page.clock.setSystemTime('2026-03-10T23:50:00+03:30')
  await openPath(page, lab, '/journey?view=growth')
  await expect(page.getByText('Tuesday March 10')).toBeVisible()
  await expect(page.getByTestId('next-thing')).toBeVisible()
  const done = page.getByText('Done today ✓')
  await button(page, 'We did it').first().press('Enter')
  await expect(done).toBeVisible()
  await expect(page.locator(':focus')).toContainText('Done today ✓')
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ method: 'GET', path: /\/today$/, times: 9, delay })
  const read = page.waitForRequest(/\/today/)
  await page.clock.setSystemTime('2026-03-11T00:01:00+03:30')
  await expect(page.getByText('Wednesday March 11')).toBeVisible()
  await read
  await expect(done, 'which was yesterday').toBeHidden()
  arrive()
})

test('the profile leads to the path, the map to a ladder, and back retraces the way', async ({
  page,
  lab,
}) => {
  const nextStep = lab.driver.growthStep(`${TALKING}_5`).title
  await openPath(page, lab, '/journey')
  await page.getByTestId('growth-entry').click()
  await expect(page.getByTestId('next-thing').getByRole('heading')).toHaveText(nextStep)
  await expectUsableByEverybody(page)

  await button(page, /^1 path not asked about yet/).press('Enter')
  await expect(card(page, TALKING).getByRole('img')).toHaveAccessibleName(
    /^10 steps, Learned: 3, Seen: 1, Learning: 1, Not known yet: 4, Later: 1, Here now: /,
  )
  for (const [branch, said, buttons] of [
    [TALKING, `Next step: ${nextStep}`, 1],
    ['communication_foundations', 'Every step of this path is done', 1],
    ['cognition_executive', 'One more question to go', 2],
    ['pragmatics_conversation', 'Not clear yet', 2],
    ['relationships_safety', 'Not asked yet', 1],
    ['work_readiness', 'In later years', 1],
  ] as const) {
    await expect(card(page, branch)).toContainText(said)
    await expect(card(page, branch).getByRole('button')).toHaveCount(buttons)
  }
  const [first = 0, second = 0] = await leftEdges(card(page, TALKING).locator('[data-status]'))
  expect(first).toBeLessThan(second)
  await expectUsableByEverybody(page)

  // A step may not be called the next while an answer can still change that.
  const waiting = card(page, 'cognition_executive').getByRole('button').first()
  await waiting.press('Enter')
  await expect(rungs(page).filter({ hasText: 'Here now' })).toHaveCount(1)
  await expect(rungs(page).filter({ hasText: 'Next step' })).toHaveCount(0)
  await backTo(page, 'The map of paths')
  await expect(waiting).toBeInViewport()

  await button(page, 'See everyday life').press('Enter')
  await expect(page).toHaveURL(/\/journey\?section=daily_life$/)
  await page.goBack()
  await expect(title(page)).toHaveText('The map of paths')
  await backTo(page, /^Today with /)
  // Two taps before the screen has followed the first.
  await page.getByTestId('app-bar-back').evaluate((back: HTMLElement) => {
    back.click()
    back.click()
  })
  await expect(page.getByTestId('growth-entry')).toBeVisible()
  await page.goBack()
  await expect(title(page)).toHaveText(/^Today with /)
  await page.goForward()
  await button(page.getByTestId('profile-abilities'), 'See it on the path').press('Enter')
  await expect(rungs(page).filter({ hasText: 'Next step' })).toContainText(nextStep)
})

test('from a pasted link the way back climbs to today, in Persian', async ({ page, lab }) => {
  await openPath(page, lab, `/today?view=growth&tab=ask&branch=${TALKING}`, 'fa')
  await expect(title(page)).toHaveText('یک سؤال')
  const entries = await entriesOf(page)

  await backTo(page, 'حرف زدن')
  const next = rungs(page).nth(4)
  await expect(next).toHaveAccessibleName(/ — در حال یادگیری، پلهٔ بعدی$/)
  await expect(next).toBeInViewport({ ratio: 1 })
  await expect(page.getByTestId('app-bar')).toContainText('۱۰ پله')
  const [fifth = 0, sixth = 0] = await leftEdges(rungs(page).getByText(/^[۵۶]$/))
  expect(fifth, 'the ladder is not mirrored').toBeGreaterThan(sixth)
  await expectUsableByEverybody(page)

  await backTo(page, 'همهٔ مهارت‌ها')
  await expect(card(page, TALKING)).toContainText('۳ پله را انجام می‌دهد')
  const [first = 0, second = 0] = await leftEdges(card(page, TALKING).locator('[data-status]'))
  expect(first, 'the lane is').toBeGreaterThan(second)

  await backTo(page, 'امروز با نیکا')
  await expect(page.getByTestId('app-bar')).toContainText(/[۰-۹]+ \p{Script=Arabic}+/u)
  await page.getByTestId('app-bar-back').press('Enter')
  await expect(page).toHaveURL(/\/today$/)
  expect(await entriesOf(page)).toBe(entries)
})

test('the road ahead opens a step over itself, and names its ages in both languages', async ({
  page,
  lab,
}) => {
  const step = lab.driver.growthStep(`${TALKING}_10`).title
  const ages = page.getByRole('main').getByRole('heading', { level: 2 })
  const sheet = page.getByRole('dialog', { name: step })
  await openPath(page, lab, '/today')
  await button(page, /^The road ahead/).press('Enter')
  await expect(ages).toContainText([/^Today, age 6$/, /^Age 7$/, /^Age 8$/])
  await expectUsableByEverybody(page)

  for (const close of [() => page.keyboard.press('Escape'), () => page.goBack()]) {
    await button(page, step).press('Enter')
    await expect(sheet).toBeVisible()
    await close()
    await expect(sheet).toBeHidden()
    await expect(page).toHaveURL(/\?view=growth&tab=roadmap$/)
    await expect(button(page, step)).toBeFocused()
  }
  await backTo(page, /^Today with /)
  await expect(page).toHaveURL(/\/today$/)

  await inLanguage(page, 'fa')
  await page.goto(`/today?view=growth&tab=roadmap&branch=${TALKING}&node=${TALKING}_10`)
  await button(sheet, 'بستن').click()
  await expect(page).toHaveURL(`/today?view=growth&tab=roadmap&branch=${TALKING}`)
  await expect(ages).toContainText([/^امروز، ۶ سالگی$/, /^۷ سالگی$/])
})

test("a baby's age is said in months", async ({ page, lab }) => {
  const asMaryam = callerAt(lab, `${lab.config.journeyApiBaseUrl}/v1/persons`, MARYAM)
  const { persons } = await asMaryam('GET', '/me')
  // A few days more, because some services count months of equal length.
  const born = new Date(Date.now() - 250 * 24 * 60 * 60_000).toISOString().slice(0, 10)
  await asMaryam('PATCH', `/${persons[0].id}`, { dateOfBirth: born })
  await openPath(page, lab, '/journey')
  const age = page.getByText(/\b8 months old/)
  await expect(age).toBeVisible()
  await page.goto('/journey?view=growth&tab=map')
  await expect(age).toBeVisible()
  await page.goto('/journey?view=growth&tab=roadmap')
  await expect(age).toHaveText('Today, 8 months old')
})

test('a path that cannot be read says so, and keeps what it has shown', async ({ page, lab }) => {
  const refuse = (path: string | RegExp, status = 500) =>
    lab.driver.fault({ method: 'GET', path, answer: { status } })
  refuse(/\/by-subject\//, 403)
  await openPath(page, lab, '/today')
  await expect(page.getByText(/growth path isn't ready yet/)).toBeVisible()

  refuse(/\/by-subject\//, 403)
  await button(page, 'Look again').press('Enter')
  await expect(button(page, 'Look again')).toBeVisible()
  refuse(/\/v1\/profiles\/.*\/today$/)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(page.getByRole('alert')).toHaveText("The growth path couldn't be loaded.")

  // Without these two the day has less to say, but it stands.
  refuse('/triage/next')
  refuse('/state')
  await button(page, 'Try again').press('Enter')
  await expect(page.getByTestId('next-thing')).toContainText('3 steps are confirmed.')
  await expect(button(page, /^Starting point/)).toHaveCount(0)

  refuse(/\/v1\/profiles\/.*\/today$/)
  await pullToRefresh(page)
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(page.getByTestId('next-thing')).toBeVisible()
  await button(page, 'Try again').press('Enter')
  await expect(button(page, /^Starting point/)).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)

  await page.goto('/today?view=growth&tab=branch&branch=unheard_of')
  await expect(page.getByText("This path isn't open to you.")).toBeVisible()
})

test('a word wider than the phone pushes no button out of reach', async ({ page, lab }) => {
  const step = { branchKey: TALKING, nodeKey: `${TALKING}_5`, nodeTitle: 'w'.repeat(90) }
  const body = { nextSteps: [step] }
  lab.driver.fault({
    path: /\/v1\/profiles\/.*\/today$/,
    times: Infinity,
    answer: { status: 200, body },
  })
  await openPath(page, lab, '/today')
  await expect(button(page, 'How to practise')).toBeInViewport({ ratio: 1 })
})
