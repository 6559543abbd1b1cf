import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { pullToRefresh } from '../journey/home-steps.ts'
import { row, sheet } from '../settings/settings-steps.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { leaveFor } from '../shared/lock-steps.ts'
import { expectAt } from '../shared/sign-in-steps.ts'

const clients = (page: Page) => page.getByTestId('clients').locator('> *')
const captioned = (page: Page) => clients(page).filter({ hasText: /، \S/ })

/** Where each client can be tapped, from the top. */
const places = (page: Page) =>
  clients(page).evaluateAll((rows) =>
    rows.map((each) => {
      const { top, height } = each.getBoundingClientRect()
      return `${each.querySelector('bdi')?.textContent} ${Math.round(top)} ${Math.round(height)}`
    }),
  )

const storedText = (page: Page) => page.evaluate(() => JSON.stringify({ ...localStorage }))

/** What the device keeps for the next opening. */
const keptOrder = (page: Page): Promise<string[] | undefined> =>
  page.evaluate(
    () => JSON.parse(localStorage.getItem('quorel_practitioner_clients_places') ?? '{}').activity,
  )

/** What is told of each client arrives when the returned function is called. */
function holdDetails(lab: Lab): () => void {
  const { promise, resolve } = Promise.withResolvers<void>()
  const path = /\/v1\/profiles\/.*\/state$/
  lab.driver.fault({ path, delay: promise, times: lab.driver.care.clientsOf(ELHAM).length })
  return resolve
}

test('clients stay where they can be tapped, and a new order waits for the next opening', async ({
  page,
  lab,
}) => {
  const { care } = lab.driver
  await signedIn(page, lab, ELHAM, 'practitioner')

  // For the first time nothing is known, and what is told of the children is slow.
  const tell = holdDetails(lab)
  await page.goto('/practitioner')
  await expect(clients(page)).toHaveCount(12)
  const byName = await places(page)
  await expect.poll(() => keptOrder(page)).toHaveLength(12)
  const guessed = await keptOrder(page)
  tell()
  await expect(captioned(page)).toHaveCount(12)
  expect(await places(page)).toEqual(byName)
  await clients(page).first().click()
  await page.getByRole('button', { name: 'بازگشت' }).click()
  await expect(clients(page)).toHaveCount(12)
  expect(await places(page)).toEqual(byName)

  await expect.poll(() => keptOrder(page)).not.toEqual(guessed)
  const tellAgain = holdDetails(lab)
  await page.reload()
  await expect(clients(page)).toHaveCount(12)
  const byActivity = await places(page)
  expect(byActivity).not.toEqual(byName)
  tellAgain()
  await expect(captioned(page)).toHaveCount(12)
  expect(await places(page)).toEqual(byActivity)

  // Somebody new follows the others, and somebody who has gone leaves their place free.
  await row(page, 'دسترسی پایان یافته').click()
  const [added] = care.addClients(ELHAM, 1)
  care.revoke(ELHAM, MARYAM)
  await pullToRefresh(page, '**/v1/profiles')
  await expect(captioned(page)).toHaveCount(12)
  await expect(clients(page).first()).toHaveText(/نیکا.*دسترسی پایان یافته/)
  await expect(clients(page).first().and(page.getByRole('button'))).toHaveCount(0)
  await expect(clients(page).last()).toContainText(added?.name ?? '?')
  expect((await places(page)).slice(0, 12)).toEqual(byActivity)
  await expect(page.getByRole('main').locator('bdi').last()).toHaveText('نیکا')
  lab.driver.fault({ path: '/v1/profiles', answer: { status: 500 } })
  await pullToRefresh(page, '**/v1/profiles')
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 })
  expect((await places(page)).slice(0, 12)).toEqual(byActivity)

  await leaveFor(page, 30_000)
  expect((await places(page)).slice(0, 12)).toEqual(byActivity)
  await leaveFor(page, 90_000)
  await expect(clients(page)).toHaveCount(12)
  await expect(clients(page).first()).toContainText(added?.name ?? '?')

  const names = care.clientsOf(ELHAM).map(({ name }) => name ?? '')
  await row(page, 'ترتیب: آخرین فعالیت').click()
  await sheet(page).getByRole('button', { name: /^نام/ }).click()
  await expect(clients(page).locator('bdi')).toHaveText(names.sort(new Intl.Collator('fa').compare))

  await page.getByRole('link', { name: 'منو' }).click()
  expect(await storedText(page)).toContain(added?.profileId)
  await row(page, 'خروج از حساب').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).click()
  await expectAt(page, '/login')
  expect(await storedText(page)).not.toContain(added?.profileId)
})

test('what is told of some clients orders them, though nothing is told of another', async ({
  page,
  lab,
}) => {
  const [silent] = lab.driver.care.clientsOf(ELHAM)
  const path = `/v1/profiles/${silent?.profileId}/state`
  lab.driver.fault({ path, delay: new Promise(() => {}) })
  const tell = holdDetails(lab)
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner')
  await expect(clients(page)).toHaveCount(12)
  await expect.poll(() => keptOrder(page)).toHaveLength(12)
  const guessed = await keptOrder(page)
  tell()
  await expect(captioned(page)).toHaveCount(11)
  await expect.poll(() => keptOrder(page)).not.toEqual(guessed)
})

test('a list of conversations that cannot be read again stays where it can be tapped', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/chat')
  const nika = page.getByRole('button', { name: 'نیکا' }).first()
  await nika.waitFor()
  const place = await nika.boundingBox()
  lab.driver.fault({ path: '/v1/profiles', answer: { status: 403 }, times: 2 })
  await pullToRefresh(page, '**/v1/profiles')
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 })
  expect(await nika.boundingBox()).toEqual(place)
})
