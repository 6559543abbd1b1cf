import { ELHAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import { button } from './home-steps.ts'
import { daily, openMedicines, press } from './medicine-steps.ts'

test.use({ timezoneId: 'Europe/Berlin' })

test('times from home say by whose clock they are, until one press sets them by the clocks abroad', async ({
  page,
  lab,
}) => {
  const child = lab.driver.child(ELHAM)
  child.addMedication({ name: 'Zinc', schedule: daily('5 ml', '08:07') })
  await openMedicines(page, lab, ELHAM)
  const main = page.getByRole('main')
  await expect(button(page, 'Open Zinc')).toContainText('08:07Iran Time')
  await press(page, 'Open Zinc')
  await expect(main).toContainText('08:07Iran Time')
  await page.getByRole('switch', { name: 'Reminder' }).press('Space')
  await expect(page.getByRole('switch', { name: 'Reminder' })).toBeChecked()

  await press(page, 'Change the dose or the times')
  const told = page.getByText("“Save” sets the times by this device's clock")
  await expect(told).toContainText('The recorded times are in Iran Time.')
  await expect(told).toContainText('(Germany Time)')
  await expectUsableByEverybody(page)
  await main.locator('textarea').last().fill('With milk')
  await press(page, 'Save')
  await expect(page.getByText('Corrected')).toBeVisible()
  expect(child.medication('Zinc')).toMatchObject({
    note: 'With milk',
    currentSchedule: daily('5 ml', '08:07'),
    supersededSchedules: [],
  })

  await press(page, 'Back to the medication')
  await press(page, 'Change the dose or the times')
  lab.driver.fault({ method: 'PUT', path: '/schedule', lose: 'request' })
  await press(page, 'Save')
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  await press(page, 'Save')
  await expect(page.getByText('The new dose is recorded')).toBeVisible()
  expect(child.medication('Zinc')).toMatchObject({
    currentSchedule: { ...daily('5 ml', '08:07'), timezone: 'Europe/Berlin' },
    supersededSchedules: [daily('5 ml', '08:07')],
  })

  await press(page, 'Back to the medication')
  await expect(main).toContainText('Reminding at08:07Iran TimeNew times08:07Use the new times')
  await press(page, 'Change the dose or the times')
  await expect(button(page, 'Save')).toBeEnabled()
  await expect(told).toBeHidden()
})
