/*
 * Checks what a chat does when uploads stall, answers are late or refused, messages come in
 * floods, or the services cannot be reached. The page is in English and belongs to Maryam;
 * `sendPlan` sends a small file through the same buttons a person would use. Faults are set after
 * the chat has opened, so that they meet only what the test does next.
 */
import type { Page } from '@playwright/test'
import { AMIR, MARYAM, SARA } from '../../services/testing/people.ts'
import { messages, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'

/**
 * Never settles, so an answer delayed by it does not come at all.
 */
const NEVER = new Promise(() => {})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function sendPlan(page: Page): Promise<void> {
  // Waited for from before the clicks, since the chooser opens during the second one.
  const picker = page.waitForEvent('filechooser')
  await button(page, 'Add attachment').click()
  await button(page, 'Document or file').click()
  const plan = { name: 'plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') }
  await (await picker).setFiles([plan])
  await button(page, 'Send message').click()
}

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test('a stalled upload holds the page until it is discarded', async ({ page, lab }) => {
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  lab.driver.fault({ method: 'PUT', path: /\/storage\//, delay: NEVER })
  await sendPlan(page)
  await expect(button(page, 'Delete')).toBeVisible()

  const asked: string[] = []
  page.on('dialog', (dialog) => {
    asked.push(dialog.type())
    // With a listener in place Playwright no longer closes dialogs by itself; unanswered, this one
    // would block the page.
    void dialog.dismiss()
  })
  // Put off with a timer so that `evaluate` has returned before the reload begins.
  await page.evaluate(() => void setTimeout(() => location.reload()))
  await expect.poll(() => asked).toEqual(['beforeunload'])

  await button(page, 'Delete').click()
  await expect(messages(page).getByText('plan.pdf')).toBeHidden()
  await page.reload()
  // Still the one question from before: the second reload was not held up.
  expect(asked).toHaveLength(1)
})

test('a file is sent though its confirmation takes 100 seconds', async ({ page, lab }) => {
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/attachments/complete', delay })
  const confirming = page.waitForRequest('**/attachments/complete')
  await sendPlan(page)
  // The clock may move only once the confirmation is under way, or the 100 seconds would pass
  // before it.
  await confirming
  await page.clock.fastForward(100_000)
  arrive()
  await expect(messages(page).getByRole('link', { name: /plan\.pdf/ })).toBeVisible()
})

test('a file whose address is refused again and again says so', async ({ page, lab }) => {
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  lab.driver.fault({ path: /download-url$/, answer: { status: 403 }, times: 99 })
  await sendPlan(page)
  await expect(messages(page).getByText('Loading attachment…').last()).toBeVisible()
  // Each round moves the page's clock on by four seconds, so that further attempts come due, with
  // only 100 milliseconds of real waiting between rounds.
  await expect(async () => {
    await page.clock.fastForward(4000)
    expect(await messages(page).getByText('Loading attachment…').count()).toBe(0)
  }).toPass({ intervals: [100] })
  await expect(messages(page).getByText('Failed to load file').last()).toBeVisible()
})

test('a flood elsewhere is one notice, and its chat opens at the end', async ({ page, lab }) => {
  const flooded = lab.driver.direct(MARYAM, AMIR)
  const amir = lab.driver.as(AMIR)
  const notices = page.locator('[data-sonner-toast]')
  for (let count = 1; count <= 60; count++) amir.send(flooded, `earlier ${count}`)
  await openChat(page, lab, MARYAM, flooded)
  await expect(messages(page).getByText('earlier 60')).toBeInViewport()
  await button(page, 'Back to chats').click()
  await expect(async () => {
    amir.send(flooded, 'Are you there?')
    await expect(notices).toHaveCount(1, { timeout: 1000 })
  }).toPass()

  for (let count = 1; count <= 200; count++) amir.send(flooded, `number ${count}`)
  // A list with one pattern also demands that there is exactly one notice.
  await expect(notices).toHaveText([/number 200/])
  await notices.getByRole('button', { name: 'Open' }).click()
  await expect(messages(page).getByText('number 200')).toBeInViewport()

  // The messages are sent while Maryam is cut off, so the open chat has to catch up and still
  // stand at its end.
  lab.driver.cutSockets(MARYAM)
  for (let count = 1; count <= 200; count++) amir.send(flooded, `missed ${count}`)
  await expect(messages(page).getByText('missed 200')).toBeInViewport()
})

test('a chat that opens without a network names nobody by an id, and everybody once there is one', async ({
  page,
  lab,
}) => {
  const { answer } = lab
  // Whatever is meant for `services` gets null; the rest goes on to the original `answer`, which
  // is put back later.
  lab.answer = async (incoming, to, ...more) =>
    to === 'services' ? null : answer(incoming, to, ...more)
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, SARA))}`)
  const heading = page.getByRole('heading', { level: 1 })
  await expect(heading).toHaveText('Someone')

  lab.answer = answer
  // The browser itself was never offline and would not send this event, so the test does, after
  // the answers are restored.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(heading).toHaveText('سارا کاویانی')
  await expect(messages(page).getByText('خسته نباشی')).toBeVisible()
})
