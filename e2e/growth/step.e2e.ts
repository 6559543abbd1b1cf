import type { Page } from '@playwright/test'
import { MARYAM } from '../../services/testing/people.ts'
import { button, openJourney } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor } from '../shared/lock-steps.ts'

const BRANCH = 'expressive_language'
const NEXT = `${BRANCH}_5`
const addressOf = (node: string) => `/journey?view=growth&tab=branch&branch=${BRANCH}&node=${node}`
const sheetOf = (page: Page) => page.getByTestId('step-sheet')
const SHEET = '[data-testid="step-sheet"]'

test('a step is reported as seen, and taken back from its history or its toast', async ({
  page,
  lab,
}) => {
  const nika = lab.driver.growth(MARYAM)
  const before = nika.status(NEXT)
  const { title, branchTitle } = lab.driver.growthStep(NEXT)
  const sheet = sheetOf(page)
  const waiting = sheet.getByText('Seen, waiting to be confirmed')
  await openJourney(page, lab, MARYAM, '/journey?view=growth&tab=map')
  await page.getByRole('button', { name: branchTitle }).click()
  await page.getByRole('button', { name: title }).click()
  await expect(sheet).toContainText('Step 5 of 10')
  await expectUsableByEverybody(page, SHEET)

  await button(page, "I've seen it").click()
  await expect(waiting).toBeVisible()
  await expect(button(page, "I've seen it")).toBeHidden()
  await button(page, 'Undo').click()
  await expect(sheet.getByText('Taken back', { exact: true })).toHaveCount(1)
  expect(nika.status(NEXT)).toBe(before)

  await button(page, "I've seen it").click()
  await expect(waiting).toBeVisible()
  const newest = sheet.getByRole('listitem').filter({ hasText: 'شما دیده‌اید' })
  await expect(newest).toHaveText([/^Today · Family.*Take back$/, /Taken back$/])
  await newest.getByRole('button', { name: 'Take back' }).press('Enter')
  await expect(button(page, 'No')).toBeFocused()
  lab.driver.fault({ path: '/retract', times: 2, lose: 'request' })
  await button(page, 'Yes, take it back').click()
  await expect(sheet.getByRole('alert')).toHaveText(/^We can't tell yet/)
  lab.driver.fault({ path: '/retract', times: 2, lose: 'answer' })
  await button(page, 'Yes, take it back').press('Enter')
  await expect(newest).toHaveText([/Taken back$/, /Taken back$/])
  await expect(waiting).toBeHidden()
  expect(nika.status(NEXT)).toBe(before)

  // The sheet is left and opened again while the report is on its way.
  const rung = page.getByRole('button', { name: title })
  const held = heldAnswer()
  await page.route('**/assess', (route) => held.delay.then(() => route.continue()))
  await button(page, "I've seen it").click()
  await jumpTo(page, `/journey?view=growth&tab=branch&branch=${BRANCH}`)
  await expect(sheet).toBeHidden()
  await rung.press('Enter')
  await expect(button(page, "I've seen it")).toBeVisible()
  held.arrive()
  await expect(waiting).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(rung).toBeFocused()
  await expect(rung).toContainText('Seen')
})

test('in its sheet an old step says so, and denies nothing that was just reported', async ({
  page,
  lab,
}) => {
  const sheet = sheetOf(page)
  const word = sheet.getByRole('alert').filter({ hasText: 'This may not be the newest' })
  const nothing = sheet.getByText('Nothing has been recorded')
  await openJourney(page, lab, MARYAM, addressOf(`${BRANCH}_6`))
  await expect(nothing).toBeVisible()
  lab.driver.fault({ method: 'GET', path: /\/timeline$/, answer: { status: 500 } })
  await button(page, "I've seen it").press('Enter')
  await expect(word).toBeVisible()
  await expect(nothing).toBeHidden()
  await expect(word).toBeHidden()

  await page.route(/\/state(\?|$)/, (route) => route.abort())
  await leaveFor(page, 61_000)
  await expect(word).toBeInViewport({ ratio: 1 })
  await page.evaluate(() => Object.assign(document.documentElement.style, { fontSize: '200%' }))
  const room = await sheet.locator(':has(> * > .qu-beside [role=alert])').boundingBox()
  expect(room?.height, 'of 844 px').toBeLessThanOrEqual(844 / 8)
  await expectUsableByEverybody(page, SHEET)
})

test('a report is taken back while the sheet of the next one is open', async ({ page, lab }) => {
  const nika = lab.driver.growth(MARYAM)
  const before = nika.status(NEXT)
  const sheet = sheetOf(page)
  const report = button(page, "I've seen it")
  const undo = button(page, 'Undo')
  await openJourney(page, lab, MARYAM, addressOf(NEXT))
  await report.press('Enter')
  // The pointer keeps the toast.
  await undo.hover()
  await jumpTo(page, addressOf(`${BRANCH}_6`))
  await expect(sheet).toContainText('Step 6 of 10')
  await report.press('Enter')
  await expect(undo).toHaveCount(2)
  await undo.last().click()
  await expect(page.getByText(/^Taken back\./)).toBeVisible()
  expect(nika.status(NEXT)).toBe(before)
  await expect(sheet.getByText('Seen, waiting to be confirmed')).toBeVisible()
  await expect(report).toBeHidden()
})

test('a practice joins the home plan once, and for the step that is shown', async ({
  page,
  lab,
}) => {
  const nika = lab.driver.growth(MARYAM)
  const [one, other] = [`${BRANCH}_6`, `${BRANCH}_7`]
  const planOf = (node: string) =>
    nika.homePlan().flatMap(({ nodeKey, practiceKey }) => (nodeKey === node ? practiceKey : []))
  const sheet = sheetOf(page)
  const options = sheet.getByRole('radio')
  const add = sheet.getByRole('button', { name: 'افزودن به برنامهٔ خانه' })
  const inPlan = sheet.getByRole('button', { name: 'در برنامهٔ خانه', pressed: true })
  await signedIn(page, lab, MARYAM)
  await page.goto(addressOf(one))
  await options.first().press('ArrowLeft')
  await expect(options.last()).toBeFocused()
  await expect(options.last()).toBeChecked()

  const held = heldAnswer()
  lab.driver.fault({ method: 'POST', path: '/plan', lose: 'answer', delay: held.delay })
  const adding = page.waitForRequest((request) =>
    /POST.*\/plan$/.test(request.method() + request.url()),
  )
  await add.click()
  await adding
  lab.driver.fault({ method: 'GET', path: /profiles\/[^/]+\/plan$/, lose: 'request' })
  held.arrive()
  await expect(sheet.getByRole('alert')).toHaveText(/^هنوز معلوم نیست/)
  await add.press('Enter')
  await expect(inPlan).toBeVisible()
  await expect(sheet.getByRole('alert')).toHaveCount(0)
  expect(planOf(one)).toEqual(['in_passing'])

  await sheet.getByRole('button', { name: 'دیده‌ام' }).click()
  await expect(sheet.getByRole('button', { name: 'دیده‌ام' })).toBeHidden()
  await jumpTo(page, addressOf(other))
  await expect(sheet).toContainText(lab.driver.growthStep(other).title)
  await expect(sheet.getByRole('button', { name: 'دیده‌ام' })).toBeVisible()
  await add.press('Enter')
  await expect(inPlan).toBeVisible()
  expect(planOf(other)).toEqual(['play'])

  await inPlan.click()
  await expect(add).toBeVisible()
  expect([planOf(one), planOf(other)]).toEqual([['in_passing'], []])

  // The other parent was quicker, and the browser sends it again by itself: the service takes all three.
  nika.addToHomePlan(other)
  lab.driver.fault({ method: 'POST', path: '/plan', lose: 'connection' })
  await add.press('Enter')
  await expect(inPlan).toBeVisible()
  expect(planOf(other)).toEqual(['play', 'play', 'play'])
  await jumpTo(page, '/journey?view=growth&tab=plan')
  const { title } = lab.driver.growthStep(other)
  await expect(page.getByRole('main').getByRole('button', { name: title })).toHaveCount(1)
  await jumpTo(page, addressOf(other))
  await inPlan.click()
  // However fast it follows, a tap after a key is no second half of the one before.
  await add.press('Enter')
  await inPlan.click()
  await expect(add).toBeVisible()
  expect(planOf(other)).toEqual([])
})

test('a sheet is free again once its change is saved, however slowly the step is read', async ({
  page,
  lab,
}) => {
  const sheet = sheetOf(page)
  await openJourney(page, lab, MARYAM, addressOf(NEXT))
  const change = page.getByRole('button', { name: /^(Add to|In) the home plan/ })
  await expect(change).toBeVisible()
  const held = heldAnswer()
  lab.driver.fault({ path: /\/state$/, times: Infinity, delay: held.delay })
  await change.press('Enter')
  await expect(page.locator('[data-sonner-toast]')).toContainText(/home plan\./)
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  held.arrive()
})
