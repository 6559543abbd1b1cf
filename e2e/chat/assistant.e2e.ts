import type { Page } from '@playwright/test'
import { hummedTune, VOICE_MS } from '../../services/chat/seed/voice.ts'
import { AMIR } from '../../services/testing/people.ts'
import { watchFor } from '../calls/steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages, write } from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { leaveFor } from '../shared/lock-steps.ts'

const composer = (page: Page) => page.getByRole('textbox', { name: 'Message' })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test.beforeEach(async ({ page, lab }) => {
  lab.configure({ switches: { assistantShell: true } })
  await inLanguage(page, 'en')
  await signedIn(page, lab, AMIR)
})

async function acceptAssistant(page: Page): Promise<void> {
  await button(page, 'Accept and start').click()
  await expect(composer(page)).toBeVisible()
}

test('a family accepts the assistant before they write to it', async ({ page, lab }) => {
  lab.driver.fault({ method: 'GET', path: '/me/consent', times: 2, answer: { status: 503 } })
  await page.goto('/')
  await expect(page.getByText("Quorel can't be reached right now.")).toBeVisible()
  await button(page, 'Try again').click()
  await expect(page.getByRole('heading', { name: 'Quorel is in beta' })).toBeVisible()
  await expect(composer(page)).toBeHidden()

  const body = { code: 'store_down', correlationId: '1f3a9c02de' }
  lab.driver.fault({ method: 'PUT', path: '/me/consent', answer: { status: 500, body } })
  await button(page, 'Accept and start').click()
  await expect(page.getByRole('alert')).toContainText('Ref: consent-500-store_down-1f3a9c02')
  await button(page, 'Try again').click()
  await expect(composer(page)).toBeVisible()

  await composer(page).fill('half a question')
  const withdrawn = { status: 200, body: { status: 'REVOKED' } }
  lab.driver.fault({ method: 'GET', path: '/me/consent', answer: withdrawn })
  await leaveFor(page, 60_000)
  await expect(page.getByText('half a question').filter({ visible: true })).toBeVisible()
  await button(page, 'Discard').click()
  expect(await isHeld(page), 'by words that nobody can send').toBe(false)
})

test('a first question leads to a page of the app, and back to the answer', async ({ page }) => {
  await page.goto('/')
  await acceptAssistant(page)
  await expect(button(page, "What's today's task?")).toBeVisible()
  const writing = await watchFor(page, 'Writing…')
  await button(page, 'How do I connect a therapist?').click()
  await writing.cameOnce()
  await expect(messages(page).getByText('How do I connect a therapist?')).toBeVisible()
  await expect(button(page, 'How do I connect a therapist?')).toBeHidden()
  await expect(messages(page).getByText('Enter the code of your therapist')).toBeVisible()
  await expect(messages(page).getByText('Writing…')).toBeHidden()
  await expect(messages(page).getByText('OPEN-PAGE')).toHaveCount(0)

  await button(page, 'Yes, open it').click()
  for (const screen of ['Therapist code', 'Therapists']) {
    await expect(page.getByRole('heading', { name: screen, exact: true })).toBeVisible()
    await button(page, 'Back').click()
  }
  await page.getByRole('button', { name: /^Medication/ }).click()
  await page.getByRole('button', { name: /Risperidone/ }).click()
  await expect(page.getByRole('button', { name: 'Change the dose or the times' })).toBeVisible()
  await button(page, 'Back to the chat').click()
  await expect(page).toHaveURL('/')
  await expect(messages(page).getByText('Enter the code of your therapist')).toBeInViewport()
  await button(page, 'No, thanks').click()
  await write(page, 'What is left for today?')
  await expect(page.getByText('Shall I open the Today page for you?')).toBeVisible()
  await button(page, 'Yes, open it').click()
  await expect(page).toHaveURL('/today')
  await button(page, 'Back to the chat').click()
  await expect(page).toHaveURL('/')
  await expect(messages(page).getByText('One short exercise is left')).toBeInViewport()

  const notHelpful = button(page, 'Not helpful').last()
  await notHelpful.click()
  await expect(notHelpful).toHaveAttribute('aria-pressed', 'true')
  await button(page, 'No, thanks').click()
  await page.reload()
  await expect(notHelpful).toHaveAttribute('aria-pressed', 'true')
  await expect(button(page, 'Yes, open it')).toBeHidden()
})

test('an answer without words still says something', async ({ page, lab }) => {
  await page.goto('/')
  await acceptAssistant(page)
  const assistant = lab.driver.as('assistant')
  const chat = lab.driver.direct(AMIR, 'assistant')
  assistant.send(chat, 'OPEN-PAGE faq')
  assistant.send(chat, 'ACT-AB12CD')
  await expect(messages(page).getByText("This message can't be shown")).toHaveCount(2)
  assistant.send(chat, 'OPEN-PAGE settings')
  const question = messages(page).getByText('Shall I open the Settings page for you?')
  await expect(question).toBeVisible()
  await button(page, 'No, thanks').click()
  await expect(button(page, 'No, thanks')).toBeHidden()
  await expect(question).toBeVisible()
})

test('an action waits for a yes, also below a message that was not sent', async ({ page, lab }) => {
  await page.goto('/')
  await acceptAssistant(page)
  const refusal = { level: 'rejected', code: 'FORBIDDEN' }
  lab.driver.fault({ event: 'chat:append', answer: refusal })
  await write(page, 'Good evening')
  await expect(messages(page).getByText('Not sent')).toBeVisible()
  await write(page, 'Please remind me')
  const pending = page.getByRole('group', { name: 'Pending action:' })
  await expect(pending).toBeVisible()
  await expectUsableByEverybody(page)
  // On a slow line a second yes could confirm the assistant's next action.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ event: 'chat:append', answer: refusal, delay })
  await doubleTap(pending.getByRole('button', { name: 'Confirm' }))
  await expect(pending.getByRole('button', { disabled: true })).toHaveCount(2)
  arrive()
  await expect(pending.getByRole('button', { disabled: false }), 'it has failed').toHaveCount(2)
  await button(page, 'Retry').last().click()
  await expect(messages(page).getByText('انجام شد.')).toBeVisible()
  await expect(messages(page).getByText('تایید', { exact: true })).toHaveCount(1)
  await expect(pending).toBeHidden()
})

test('an answer that never came can be asked for again', async ({ page, lab }) => {
  // The device's clock is ahead, by more than the assistant is given.
  await page.clock.setSystemTime(Date.now() + 60_000)
  await page.goto('/')
  await acceptAssistant(page)
  const writing = await watchFor(page, 'Writing…')
  await write(page, 'Tell her a story')
  await writing.cameOnce()
  await expect(messages(page).getByText('Writing…')).toBeHidden()
  // After such leaps the page looks for its connection too, and may offer to try that again.
  const interrupted = page.getByRole('status').filter({ hasText: "couldn't finish replying" })
  const retry = interrupted.getByRole('button', { name: 'Try again' })
  await page.clock.fastForward(30_000)
  await expect(interrupted).toBeHidden()
  await page.clock.fastForward(15_000)
  await expect(interrupted).toBeVisible()

  lab.driver.fault({ path: '/chat-v2/bot/retry-turn', answer: { status: 500 } })
  await retry.click()
  await expect(page.getByText("Couldn't retry right now.")).toBeVisible()
  await retry.click()
  await expect(interrupted).toBeHidden()
  await expect(messages(page).getByText('Once upon a time')).toBeVisible()
})

test('a spoken answer begins by itself, however late its sound comes', async ({ page, lab }) => {
  await page.goto('/')
  await acceptAssistant(page)
  await write(page, 'Good night')
  await expect(messages(page).getByText('Thank you for telling me.')).toBeVisible()
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve
  })
  await page.route('**/attachments/answer/download-url', async (route) => {
    await arrival
    await route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { url: new URL('/answer.wav', page.url()).href },
    })
  })
  await page.route('**/answer.wav', (route) =>
    route.fulfill({ contentType: 'audio/wav', body: Buffer.from(hummedTune()) }),
  )
  const file = { ref: 'answer', fileId: 'answer', files: ['answer.wav'], fileType: 'voice' }
  const meta = { ...file, mime: 'audio/wav', size: 1, durationMs: VOICE_MS }
  lab.driver.as('assistant').send(lab.driver.direct(AMIR, 'assistant'), 'Sleep well.', {
    attachments: [{ kind: 'voice', meta }],
  })
  await expect(messages(page).getByText('0:07')).toBeVisible()
  // By now the message is no longer new.
  await page.clock.fastForward(1000)
  arrive()
  await expect(button(page, 'Pause voice message')).toBeVisible()
  await expect(messages(page).getByText('Sleep well.')).toBeHidden()
  await button(page, 'Show text').click()
  await expect(messages(page).getByText('Sleep well.')).toBeVisible()
})
