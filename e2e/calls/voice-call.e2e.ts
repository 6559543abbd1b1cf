import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages } from '../shared/chat-steps.ts'
import { expect, test } from '../shared/fixtures.ts'
import { hearsNothing, holdsNoMedia } from './media.ts'
import {
  answer,
  callOf,
  coupleAtPhones,
  hangUp,
  hearEachOther,
  keepSummary,
  keyOf,
  placeCall,
  ringOf,
} from './steps.ts'

test('two people talk, and the chat remembers their call', async ({ page, lab, openDevice }) => {
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, openDevice)

  await placeCall(amir)
  await expect(callOf(amir)).toContainText('Ringing…')
  await expect(ringOf(maryam)).toHaveAccessibleName(/^Incoming voice call from امیر/)
  // A key that was meant for the page below answers nothing.
  await maryam.keyboard.press('Enter')
  await expectUsableByEverybody(maryam, '[role="alertdialog"]')
  await answer(maryam)
  await hearEachOther(amir, maryam)
  await expect(hearsNothing(maryam, { timeout: 3000 }), 'talk is no silence').rejects.toThrow()
  await expect(callOf(amir).getByRole('heading')).toHaveText(/^مریم/)
  await expect(callOf(amir).getByRole('timer')).toHaveText(/^0:(0[2-9]|[1-5]\d)$/)
  await expectUsableByEverybody(maryam, '[role="dialog"]')

  await keyOf(amir, 'Mute microphone').click()
  await hearsNothing(maryam)

  const summary = await keepSummary(amir)
  const theirs = await keepSummary(maryam)
  await hangUp(amir)
  await expect(summary).toContainText(/You ended the callDuration · 0:\d\d/)
  await expect(theirs).toContainText(/امیر.* ended the call/)
  await expectUsableByEverybody(maryam, '[role="alertdialog"]')
  await summary.getByRole('button', { name: 'Back to chat' }).click()
  await maryam.keyboard.press('Escape')
  for (const person of [amir, maryam]) {
    await expect(person.getByRole('alertdialog')).toBeHidden()
    await expect(messages(person).getByText('Call ended')).toBeVisible()
    await holdsNoMedia(person)
  }
  expect(lab.driver.callIn(chat)).toBeNull()
})
