import { ELHAM, MARYAM, REZA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

test('a practitioner follows the tasks they gave, and marks what they have seen', async ({
  page,
  lab,
}) => {
  const main = page.getByRole('main')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  lab.driver.care.connect(REZA, ELHAM)
  lab.driver.care.connect(REZA, MARYAM)
  const tasks = lab.driver.tasks(ELHAM)
  const done = tasks.give(REZA, 'motor_3', { title: 'Climb the stairs' })
  tasks.complete(done)
  tasks.addPicture(done)
  tasks.addPicture(done)
  tasks.give(REZA, 'motor_4', { title: 'Kick a ball' })
  await inLanguage(page, 'en')
  await signedIn(page, lab, REZA, 'practitioner')
  lab.driver.fault({ path: '/plan', times: 2, answer: { status: 503 } })
  await page.goto('/practitioner/tasks')
  await expect(page.getByRole('alert')).toContainText("couldn't be loaded")
  await button('Try again').click()

  const open = page.getByRole('region', { name: 'Still open' })
  await expect(open).toContainText(/Kick a ball.*آراد/)
  const task = page
    .getByRole('region', { name: 'Recently done' })
    .getByRole('article')
    .filter({ hasText: 'Climb the stairs' })
  const marks = task.getByRole('button', { name: 'Seen', exact: true })
  const tiles = task.getByRole('button', { name: 'Photo' })
  await expect(marks).toHaveCount(2)
  await expectUsableByEverybody(page)
  await tiles.last().click()
  await expect(page.getByRole('dialog')).toContainText('2 of 2')
  await page.keyboard.press('Escape')

  lab.driver.fault({ path: /seen$/, answer: { status: 500 } })
  await marks.first().click()
  await expect(task.getByRole('alert')).toContainText("We can't tell yet")
  await marks.first().press('Enter')
  await expect(task.getByText('Seen ✓')).toHaveCount(1)
  await expect(task.getByRole('alert')).toBeHidden()
  await expect(tiles.first()).toBeFocused()

  // Shown anew, the mark is the service's; and a long list is drawn to its end.
  for (let more = 0; more < 90; more++) tasks.give(REZA, 'motor_4', { title: 'Kick again' })
  lab.driver.tasks(MARYAM).give(REZA, 'motor_4', { title: 'Sing' })
  const held = heldAnswer()
  const slow = encodeURIComponent(lab.driver.growth(MARYAM).childRef)
  lab.driver.fault({ path: new RegExp(`${slow}/plan$`), delay: held.delay })
  await page.getByRole('link', { name: 'Menu' }).click()
  await expect(task).toBeHidden()
  await page.goBack()
  await expect(open.getByText('Kick again')).toHaveCount(90)
  await expect(main.getByText('More tasks are on their way…')).toBeVisible()
  held.arrive()
  await expect(page.getByRole('region', { name: 'More tasks' })).toContainText('Sing')
  await expect(open.getByText('Kick again')).toHaveCount(90)
  await expect(task.getByText('Seen ✓')).toHaveCount(1)
  await expect(marks).toHaveCount(1)

  // What is missing is said, and comes with a press.
  lab.driver.fault({ path: new RegExp(`${slow}/plan$`), answer: { status: 503 } })
  await page.reload()
  await expect(main.getByRole('alert')).toContainText("Some tasks couldn't be loaded")
  await button('Try again').click()
  await expect(page.getByRole('region', { name: 'More tasks' })).toContainText('Sing')
  await expect(main.getByRole('alert')).toBeHidden()

  // What the family has shown goes with the access.
  lab.driver.care.revoke(REZA, ELHAM)
  await marks.click()
  await expect(task).toBeHidden()
  await expect(main.getByRole('article')).toContainText(['Sing'])
  lab.driver.care.revoke(REZA, MARYAM)
  await page.reload()
  await expect(page.getByText('Nothing here yet')).toBeVisible()
})
