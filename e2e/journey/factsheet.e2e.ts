import type { Page } from '@playwright/test'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { leaveFor } from '../shared/lock-steps.ts'
import { button, holdAnswer, openJourney, pullToRefresh } from './home-steps.ts'

const block = (page: Page, name: string) => page.getByRole('region', { name, exact: true })

test('the care sheet marks a paused medicine, and leads to what is missing', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { lumeth: false } })
  const nika = lab.driver.child(MARYAM)
  const schedule = { amountPerDose: '5 mg', times: ['09:00'], timezone: 'Asia/Tehran' }
  nika.addMedication({
    name: 'Zinc',
    strength: '5 mg',
    schedule: { ...schedule, frequency: 'once' },
  })
  await openJourney(page, lab, MARYAM)
  await page.getByRole('button', { name: /^Care sheet/ }).click()
  const medicines = block(page, 'Medication').getByRole('listitem')
  await expect(medicines.filter({ hasText: 'Zinc' })).toHaveText('Zinc 5 mg09:00')
  await expect(page.getByRole('group', { name: 'Which sheet' })).toHaveCount(0)

  nika.setMedicationState('Melatonin', 'pause')
  await pullToRefresh(page)
  const paused = medicines.filter({ hasText: 'Paused' })
  await expect(paused).toHaveText('Melatonin 3 mgنصف قرص20:30Paused')
  await expect(paused.getByText('20:30')).toHaveCSS('text-decoration-line', 'line-through')
  lab.driver.fault({ path: '/factsheet', answer: { status: 500 } })
  await pullToRefresh(page)
  await expect(paused).toBeVisible()
  await expect(page.getByRole('alert')).toContainText('The medication may have changed')
  await expectUsableByEverybody(page)
  nika.setMedicationState('Zinc', 'stop')
  await button(page, 'Try again').click()
  await expect(page.getByRole('alert')).toHaveCount(0)
  await expect(medicines.filter({ hasText: 'Zinc' })).toHaveCount(0)

  await expect(page.getByText('One important section is empty')).toBeVisible()
  const watchOut = block(page, 'What to watch out for')
  await page.getByRole('link', { name: 'What to watch out for' }).click()
  await expect(watchOut).toBeFocused()
  await expect(watchOut).toBeInViewport({ ratio: 0.9 })
  await expect(page).toHaveURL('/journey?view=carer')
  await watchOut.getByRole('button', { name: /^Add in the profile/ }).click()
  await expect(page).toHaveURL('/journey?section=watch_out')
  await button(page, 'Has epilepsy or seizures').click()
  await expect(page.getByRole('button', { pressed: true })).toHaveCount(1)
  nika.addItem({ sectionKey: 'watch_out', choiceKey: 'epilepsy' })

  lab.driver.fault({ path: '/factsheet', answer: { status: 500 } })
  await page.goBack()
  await expect(page.getByRole('alert'), 'not the sheet from before').toHaveText(
    "The care sheet couldn't be made.",
  )
  await button(page, 'Try again').click()
  await expect(watchOut.getByRole('listitem')).toHaveText(['Has epilepsy or seizures'])
  await expect(page.getByText('Still filling in')).toHaveCount(0)

  await page.emulateMedia({ media: 'print' })
  const isOnPaper = (part: Element) =>
    part.getBoundingClientRect().bottom <= document.documentElement.scrollHeight
  expect(await watchOut.evaluate(isOnPaper), 'all of it is printed').toBe(true)
})

test('the preview shows only what is filled in', async ({ page, lab }) => {
  lab.configure({ switches: { lumeth: true } })
  const words = { sectionKey: 'likes', label: 'Buses', value: 'Buses' }
  lab.driver.child(ELHAM).addItem(words, 'center')
  await openJourney(page, lab, ELHAM, '/journey?view=carer')
  await expect(page.getByText('4 important sections are empty')).toBeVisible()

  const answer = holdAnswer(lab, 'POST', /share-preview$/)
  await button(page, 'What the other family sees').click()
  await expect(page.getByText('This is exactly what the other family would see.')).toBeVisible()
  await expect(block(page, 'What they like')).toHaveText(/^What they likeBusesRecorded by /)
  answer()
  await expect(page.locator('main [aria-busy=true]')).toHaveCount(0)
  await expect(page.getByRole('heading', { level: 3 })).toHaveText(['Medication', 'What they like'])
  await expect(page.getByText('Still filling in')).toHaveCount(0)
  await expect(page.getByText("Sharing isn't switched on yet")).toBeVisible()

  // What is covered after a long absence does not come out by way of the other sheet.
  const likes = block(page, 'What they like')
  const { delay, arrive } = heldAnswer()
  for (const path of [/share-preview$/, /factsheet$/]) lab.driver.fault({ path, delay })
  await leaveFor(page, 3_600_000)
  await expect(likes).toBeHidden()
  await button(page, 'Now').click()
  await expect(button(page, 'Now')).toHaveAttribute('aria-pressed', 'true')
  await expect(likes).toBeHidden()
  arrive()
  await expect(likes).toBeVisible()
  await button(page, 'What the other family sees').click()
  await expect(page.locator('main [aria-busy=true]')).toHaveCount(0)

  lab.driver.fault({ path: '/factsheet', answer: { status: 500 } })
  await button(page, 'Now').click()
  await expect(button(page, 'Try again')).toBeVisible()
  await expect(block(page, 'What they like')).toHaveCount(0)
  await expectUsableByEverybody(page)
})

test('a carer reads an answer with its question, and long words once', async ({ page, lab }) => {
  const arad = lab.driver.child(ELHAM)
  const value = `Bedtime: ${'a song, '.repeat(70)}and sleep`
  arad.addItem({ sectionKey: 'calms', label: value.slice(0, 500), value })
  arad.addItem({ sectionKey: 'daily_life', choiceKey: 'knows_diagnosis_yes' })
  await openJourney(page, lab, ELHAM, '/journey?view=carer')
  await expect(page.getByText('Bedtime:')).toHaveCount(1)
  await expect(block(page, 'Everyday life')).toContainText('Do they know about their autism?Yes')
})
