import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { button } from '../journey/home-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

const STEP = 'expressive_language_5'

test('a corrected note is not called saved when only its first words have arrived', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { assistantShell: true, skills: true } })
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  const { profileId } = lab.driver.growth(MARYAM)
  await page.goto(
    `/practitioner/clients/${profileId}?tab=branch&branch=expressive_language&node=${STEP}`,
  )
  const sheet = page.getByTestId('step-sheet')
  const text = sheet.getByRole('textbox')

  await button(page, 'Note').click()
  await text.fill('Clear at the table')
  // Until the words are corrected, nobody can read that the first ones have arrived.
  let isSilent = false
  await page.route('**/timeline?*', (route) => (isSilent ? route.abort() : route.continue()))
  const held = heldAnswer()
  lab.driver.fault({ method: 'POST', path: '/notes', lose: 'answer', delay: held.delay })
  const sent = page.waitForRequest('**/notes')
  await button(page, 'Save note').click()
  await sent
  isSilent = true
  held.arrive()
  await expect(sheet.getByRole('alert')).toHaveText(/tell/)
  await text.fill('Clear at the table, twice')
  isSilent = false
  await button(page, 'Save note').click()
  await expect(sheet.getByRole('alert')).toHaveText(/^What you sent before has arrived/)
  await expect(page.getByText('Note saved.')).toBeHidden()
  await expect(text).toHaveValue('Clear at the table, twice')
  await button(page, 'Save note').click()
  await expect(page.getByText('Note saved.')).toBeVisible()
  await expect(sheet.getByRole('listitem').filter({ hasText: 'Clear at' })).toHaveCount(2)
})
