import type { Page } from '@playwright/test'
import { DRAWINGS } from '../../services/journey/seed/drawings.ts'
import type { Lab } from '../../services/lab.ts'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { askForCode, chooseBirthDate, codeField, expectAt } from '../shared/sign-in-steps.ts'
import { button, gallery, holdAnswer, openJourney, pullToRefresh } from './home-steps.ts'

const PICTURE = { name: 'park.png', mimeType: 'image/png', buffer: Buffer.from(DRAWINGS[0]) }

test('a suggestion is added; one whose answer fails comes back once', async ({ page, lab }) => {
  const nika = lab.driver.child(MARYAM)
  nika.suggest({ sectionKey: 'watch_out', label: 'Roads', value: 'Runs towards roads' })
  await openJourney(page, lab, MARYAM)
  const cards = page.getByTestId('fact-suggestion')
  const roads = cards.filter({ hasText: 'Runs towards roads' })
  await expect(page.getByRole('heading', { name: '7 of 9 sections' })).toBeVisible()
  await expectUsableByEverybody(page)

  const { promise: delay, resolve: refuse } = Promise.withResolvers<void>()
  await page.route(/:decline$/, (route) => delay.then(() => route.fulfill({ status: 500 })))
  await roads.getByRole('button', { name: 'Not this' }).click()
  await pullToRefresh(page)
  await expect(cards).toHaveCount(2)
  refuse()
  await expect(cards).toHaveCount(3)
  await expect(cards.first()).toContainText('Runs towards roads')

  await doubleTap(roads.getByRole('button', { name: 'Add to profile' }))
  await expect(button(page, 'What to watch out for 1 recorded')).toBeVisible()
  await expect(page.getByRole('heading', { name: '8 of 9 sections' })).toBeVisible()
  await expect(cards).toHaveCount(2)
  expect(nika.suggestions()).toHaveLength(2)

  // Another device is quicker with the same answer.
  await page.route(/:accept$/, (route) => route.fetch().then(() => route.fallback()))
  const readAgain = page.waitForResponse(/\/fact-suggestions$/)
  await cards.first().getByRole('button', { name: 'Add to profile' }).press('Enter')
  await readAgain
  await expect(cards).toHaveCount(1)
  const decline = cards.getByRole('button', { name: 'Not this' })
  await expect(cards, 'what took its place').toBeFocused()
  await page.unroute(/:decline$/)
  await decline.press('Enter')
  await expect(cards).toHaveCount(0)
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: /^Care sheet/ })).toBeFocused()
  await expect.poll(() => nika.suggestions()).toEqual([])

  const medication = page.getByRole('button', { name: /^Medication/ })
  await medication.scrollIntoViewIfNeeded()
  // The second tap comes before the next screen is drawn.
  await medication.evaluate(async (row: HTMLElement) => {
    await new Promise(requestAnimationFrame)
    row.click()
    for (let turn = 0; turn < 1000 && !location.search; turn++) await Promise.resolve()
    row.click()
  })
  await expect(page.getByText('Melatonin')).toBeVisible()
  await page.goBack()
  await expect(medication, 'where the overview was').toBeInViewport()
})

test('how a child talks is shown as the service holds it', async ({ page, lab }) => {
  await openJourney(page, lab, MARYAM)
  const chosen = page.getByTestId('profile-abilities').getByRole('button', { pressed: true })
  const write = { method: 'PATCH', path: /\/v1\/persons\// }
  lab.driver.fault({ ...write, answer: { status: 500 } })
  await button(page, 'In sentences').click()
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  await expect(chosen).toHaveText('A few words')
  lab.driver.fault({ ...write, lose: 'answer' })
  await button(page, 'In sentences').click()
  await expect(chosen).toHaveText('In sentences')
  await expect(page.getByRole('alert')).toHaveCount(0)

  const { promise: delay, resolve: refuse } = Promise.withResolvers<void>()
  await button(page, 'Not with words yet').press('Enter')
  await expect(chosen).toHaveText('Not with words yet')
  await expect(chosen).toBeEnabled()
  await expect(chosen).toBeFocused()
  lab.driver.fault({ ...write, delay, answer: { status: 422 } })
  await button(page, 'A few words').press('Enter')
  await page.getByRole('link', { name: 'Rooms' }).click()
  await expect(chosen).toHaveCount(0)
  refuse()
  await expect(page.getByText("How do they usually talk?: That wasn't saved.")).toHaveCount(1)
})

/** The name is saved, and nobody can read that yet. */
async function renameWithoutAnswer(page: Page, lab: Lab): Promise<void> {
  await openJourney(page, lab, MARYAM)
  await button(page, 'Edit name and date of birth').click()
  await page.getByLabel('First name').fill('Nikita')
  lab.driver.fault({ method: 'PATCH', path: /\/v1\/persons\//, lose: 'answer' })
  lab.driver.fault({ method: 'GET', path: '/v1/persons/me', answer: { status: 500 } })
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
}

test('a name that is found saved late leaves alone what is typed meanwhile', async ({
  page,
  lab,
}) => {
  await renameWithoutAnswer(page, lab)
  await expect(page.getByLabel('First name')).toBeFocused()
  await page.getByLabel('Last name').fill('Half a na')
  await expect(page.getByRole('heading', { name: 'Nikita', level: 1 })).toBeVisible()
  await expect(page.getByRole('alert')).toContainText('What stands here now is not sent yet.')
  await expect(page.getByLabel('Last name')).toHaveValue('Half a na')
  await button(page, 'Save').press('Enter')
  await expect(button(page, 'Edit name and date of birth')).toBeFocused()
  expect(lab.driver.child(MARYAM).person()).toMatchObject({
    firstName: 'Nikita',
    lastName: 'Half a na',
  })
})

test('a name that is found saved late scrolls nothing away', async ({ page, lab }) => {
  await renameWithoutAnswer(page, lab)
  const last = page.getByRole('button', { name: /^Everyday life/ })
  await last.scrollIntoViewIfNeeded()
  await page.clock.fastForward(10_000)
  await expect(page.getByLabel('First name')).toHaveCount(0)
  await expect(last).toBeInViewport()
})

test('a name that the other parent gives meanwhile stays, and is told', async ({ page, lab }) => {
  await openJourney(page, lab, MARYAM)
  const { id, person } = lab.driver.child(MARYAM)
  const address = `${lab.config.journeyApiBaseUrl}/v1/persons/${id}`
  const rename = (firstName: string) =>
    lab.fetch(address, {
      method: 'PATCH',
      headers: {
        authorization: `Bearer ${lab.driver.signIn(AMIR).access_token}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify({ firstName }),
    })
  await button(page, 'Edit name and date of birth').click()
  await page.getByLabel('First name').fill('Nikita')
  lab.driver.fault({ method: 'PATCH', path: /\/v1\/persons\//, answer: { status: 503 } })
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toBeVisible()
  await page.getByLabel('First name').fill('Nilou')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('heading', { name: 'Nilou', level: 1 })).toBeVisible()

  await rename('Nikita')
  await page.clock.fastForward(130_000)
  await expect(page.getByRole('heading', { name: 'Nikita', level: 1 })).toBeVisible()
  await expect(page.getByText(/^Name and date of birth: Something else stands here/)).toBeVisible()
  expect(person()).toMatchObject({ firstName: 'Nikita' })
  await expect(page.getByLabel('First name'), 'opens only when asked to').toHaveCount(0)
  await button(page, 'Open').click()
  await expect(page.getByRole('alert')).toContainText('Something else stands here')
  await expect(page.getByLabel('First name')).toHaveValue('Nilou')
  await button(page, 'Save').press('Enter')
  await expect(page.getByRole('heading', { name: 'Nilou', level: 1 })).toBeVisible()
})

test('name and birth date are corrected in Persian, and read back in English', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey')
  await button(page, 'ویرایش نام و تاریخ تولد').click()
  const save = button(page, 'ذخیره')
  await expect(save).toBeDisabled()
  await page.getByLabel('نام', { exact: true }).fill(' Nikita ')
  await chooseBirthDate(page, '۳۱', 'خرداد', '۱۳۹۸')
  // There is no 31 Mehr: the day is asked for again.
  await chooseBirthDate(page, '۳۱', 'مهر', '۱۳۹۷')
  await page.getByRole('group', { name: 'تاریخ تولد' }).getByLabel('روز').selectOption('۱۲')
  lab.driver.fault({ method: 'PATCH', path: /\/v1\/persons\//, answer: { status: 422 } })
  await save.click()
  await expect(page.getByRole('alert')).toContainText('ذخیره نشد')
  await expectUsableByEverybody(page)
  const sent = page.waitForRequest((request) => request.method() === 'PATCH')
  await save.click()
  expect((await sent).postDataJSON()).toEqual({ firstName: 'Nikita', dateOfBirth: '2018-10-04' })
  await expect(page.getByRole('heading', { name: 'Nikita', level: 1 })).toBeVisible()

  await page.evaluate(() => localStorage.setItem('quorel_lang', 'en'))
  await page.reload()
  await button(page, 'Edit name and date of birth').click()
  const date = page.getByRole('group', { name: 'Date of birth' })
  for (const [part, value] of Object.entries({ Day: '4', Month: '10', Year: '2018' })) {
    await expect(date.getByLabel(part)).toHaveValue(value)
  }

  await date.getByLabel('Day').selectOption('5')
  await date.getByLabel('Day').selectOption('4')
  await page.getByRole('link', { name: 'Rooms' }).click()
  await page.getByRole('link', { name: 'Journey' }).click()
  await expect(button(page, 'Edit name and date of birth'), 'nothing is unsaved').toBeVisible()
})

test('a first read that fails is tried again; a refresh that fails takes nothing away', async ({
  page,
  lab,
}) => {
  lab.driver.fault({ path: '/v1/persons/me', answer: { status: 500 } })
  lab.driver.fault({ path: /\/persons\/[^/]+\/profile$/, answer: { status: 500 } })
  await openJourney(page, lab, MARYAM)
  await expect(page.getByRole('alert')).toContainText('Your Journey could not be loaded.')
  await button(page, 'Try again').click()
  await expect(page.getByRole('alert')).toHaveText("The Living Profile couldn't be loaded.")
  const letThrough = holdAnswer(lab, 'GET', /\/profile$/)
  await button(page, 'Try again').click()
  await expect(page.getByRole('status', { name: 'Loading your Journey' })).toBeVisible()
  letThrough()

  await button(page, 'Edit name and date of birth').click()
  await page.getByLabel('First name').fill('Half a na')
  await gallery(page).locator('input[type=file]').setInputFiles(PICTURE)
  await page.getByRole('slider').fill('80')
  lab.driver.child(MARYAM).addPhotos(1)
  await pullToRefresh(page)
  await expect(gallery(page).getByRole('img', { name: /^Photo of/ })).toHaveCount(4)

  const shown = await page.getByRole('main').innerText()
  lab.driver.fault({ method: 'GET', path: /\/v1\/persons\//, answer: { status: 500 }, times: 99 })
  await pullToRefresh(page)
  expect(await page.getByRole('main').innerText()).toBe(shown)
  await expect(page.getByLabel('First name')).toHaveValue('Half a na')
  await expect(page.getByRole('slider')).toHaveValue('80')
})

test('an address of what is not offered opens the profile', async ({ page, lab }) => {
  lab.configure({ switches: { skills: false, lumeth: false } })
  await openJourney(page, lab, MARYAM, '/journey?view=growth&section=unheard-of')
  await expect(gallery(page)).toBeVisible()
  await page.goto('/journey?view=therapists&step=enter')
  await expect(page.getByRole('heading', { name: 'نیکا', level: 1 })).toBeVisible()
  await page.goto('/journey?area=lumeth')
  await expect(page).toHaveURL('/journey')
  await expect(gallery(page)).toBeVisible()
  await expect(page.getByRole('tablist').or(page.getByTestId('growth-entry'))).toHaveCount(0)
})

test('after a sign-out the next family finds nothing of the child', async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true } })
  await page.setViewportSize({ width: 1280, height: 800 })
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey')
  await expect(page.locator('main img')).toHaveCount(3)
  await page.evaluate(() => sessionStorage.setItem('journey:area', 'lumeth'))
  const letThrough = holdAnswer(lab, 'POST', '/attachments/init')
  await page.locator('input[type=file]').setInputFiles(PICTURE)
  await button(page, 'ارسال').click()

  await button(page, 'منوی حساب').click()
  await button(page, 'خروج از حساب').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).press('Enter')
  await expectAt(page, '/login')
  letThrough()
  expect(await page.evaluate(() => sessionStorage.getItem('journey:area'))).toBeNull()

  await button(page, 'شروع').click()
  await button(page, 'می‌پذیرم').click()
  await codeField(page).fill(await askForCode(page, ELHAM))
  await expect(button(page, 'منوی حساب')).toBeVisible()
  const letRead = holdAnswer(lab, 'GET', '/v1/persons/me')
  await page.getByRole('link', { name: 'فرزندم' }).click()
  await expect(page.getByText('در حال بارگذاری «فرزندم»')).toBeVisible()
  letRead()
  await expect(page.getByRole('heading', { name: 'آراد', level: 1 })).toBeVisible()
  await expect(page.locator('main img')).toHaveCount(0)
  expect(lab.driver.child(MARYAM).photos()).toHaveLength(3)
})
