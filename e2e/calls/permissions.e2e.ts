import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { holdsNoMedia, leavePromptOpen, NOTHING_GRANTED } from './media.ts'
import { atPhone, callOf, hangUp, keyOf, placeCall, ringOf, runningCall } from './steps.ts'

test.use(NOTHING_GRANTED)

test('a call that ends while the page or the browser still asks leaves no device open', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const amir = lab.driver.onPhone(AMIR)
  const explainer = page.getByRole('heading', { name: 'Using your camera and microphone' })
  const goOn = () => page.getByRole('button', { name: 'Continue' }).click()
  await atPhone(page, lab, MARYAM, chat)
  const prompt = await leavePromptOpen(page)

  await placeCall(page, 'video')
  await expect(explainer).toBeVisible()
  amir.decline(runningCall(lab, chat).callId)
  await expect(explainer).toBeHidden()

  amir.place(chat, 'video')
  await ringOf(page).getByRole('button', { name: 'Accept call' }).click()
  await expect(page.getByRole('heading', { name: 'Before your first call' })).toBeVisible()
  await goOn()
  await prompt.isShown()
  await expect(explainer, 'said once').toBeHidden()
  await expect(keyOf(page, 'Unmute microphone')).toHaveText('Mic off')
  await keyOf(page, 'Unmute microphone').click()
  await expect(keyOf(page, 'Unmute microphone')).toHaveText('Mic off')
  await hangUp(page)
  await expect(callOf(page)).toBeHidden()

  await page.context().grantPermissions(['microphone', 'camera'])
  expect(await prompt.allow()).toEqual(['audio', 'video'])
  await holdsNoMedia(page)
  await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
})
