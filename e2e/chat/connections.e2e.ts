import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { HAMID, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { message, messages, openChat, write } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { setVisibility } from '../shared/lock-steps.ts'

async function openTalk(page: Page, lab: Lab, phone: string): Promise<void> {
  await inLanguage(page, 'en')
  await openChat(page, lab, phone, lab.driver.direct(MARYAM, HAMID))
}

/** Both see these messages, in one order, each once. */
async function expectSame(pages: readonly Page[], texts: readonly string[]): Promise<void> {
  const inOrder = new RegExp(`^${texts.map((text) => `[^#]*#${text}`).join('')}[^#]*$`, 's')
  for (const page of pages) await expect(messages(page)).toHaveText(inOrder, { timeout: 10_000 })
}

test.describe('two people talk on', () => {
  let other: Page

  test.beforeEach(async ({ page, lab, openDevice }) => {
    other = await openDevice()
    await Promise.all([openTalk(page, lab, MARYAM), openTalk(other, lab, HAMID)])
    await write(page, '#hello')
    await expectSame([page, other], ['hello'])
  })

  test('when one of them loses the network for a while', async ({ page }) => {
    await page.context().setOffline(true)
    await write(other, '#there')
    await write(page, '#kept')
    await write(page, '#regretted')
    await page.clock.fastForward(15_000)
    await expect(messages(page).getByText('Not sent')).toHaveCount(2)
    await messages(page).getByRole('button', { name: 'Delete' }).last().click()
    await page.context().setOffline(false)
    await expectSame([page, other], ['hello', 'there', 'kept'])
  })

  test('when the services restart, and no token is good any more', async ({ page, lab }) => {
    lab.driver.fault({ event: 'chat:append', cut: true })
    await write(page, '#unanswered')
    lab.driver.expireAccessTokens()
    lab.driver.restart(2000)
    await write(other, '#meanwhile')
    await expectSame([page, other], ['hello', 'unanswered', 'meanwhile'])
  })
})

test('the list says what was not sent, and it goes again with the next connection', async ({
  page,
  lab,
}) => {
  // Nobody has written there yet, so that the service lists no such chat.
  await openTalk(page, lab, MARYAM)
  const rows = page.getByRole('list', { name: 'Chats' }).getByRole('listitem')
  const notSent = rows.getByText('Not sent')
  const leave = () => page.getByRole('button', { name: 'Back to chats' }).click()
  const height = async () => (await rows.last().boundingBox())?.height

  lab.driver.fault({ event: 'chat:append', lose: 'request' })
  await write(page, 'From the lift')
  await leave()
  const before = await height()
  await page.clock.fastForward(15_000)
  await expect(notSent).toBeVisible()
  expect(await height(), 'as high as the others').toBe(before)
  await expectUsableByEverybody(page)
  lab.driver.cutSockets(MARYAM)
  await expect(notSent).toBeHidden()

  await rows.last().click()
  await expect(messages(page).getByText('From the lift')).toHaveCount(1)
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected', code: 'BLOCKED' } })
  await write(page, 'Refused')
  await expect(messages(page).getByText('Not sent')).toBeVisible()
  await leave()
  lab.driver.cutSockets(MARYAM)
  lab.driver.as(HAMID).send(lab.driver.direct(MARYAM, HAMID), 'Good evening')
  await expect(rows.filter({ hasText: 'Not sent' }), 'connected again').toContainText('1')
})

test('who signs in in the next tab finds a chat that lives, and nothing of the one before', async ({
  page,
  lab,
}) => {
  await openTalk(page, lab, MARYAM)
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected' } })
  await write(page, 'Only for Maryam to send')
  await expect(messages(page).getByText('Not sent')).toBeVisible()
  await page.getByRole('textbox').fill('Only for Maryam to finish')

  await signedIn(await page.context().newPage(), lab, HAMID)
  await expect(page.getByRole('textbox')).toHaveValue('')
  lab.driver.as(MARYAM).send(lab.driver.direct(MARYAM, HAMID), 'Good evening, Hamid')
  await expect(messages(page).getByText('Good evening, Hamid')).toBeVisible()
  await expect(page.getByText('Only for Maryam')).toHaveCount(0)
})

test('a quote shows no words that were deleted during an absence, however far back they stood', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(MARYAM, HAMID)
  const hamid = lab.driver.as(HAMID)
  const regretted = hamid.send(chat, 'regretted')
  for (let count = 0; count < 60; count++) hamid.send(chat, `number ${count}`)
  hamid.send(chat, 'the answer', { replyTo: regretted })
  await openTalk(page, lab, MARYAM)
  const answer = message(page, 'the answer')
  await expect(answer).toBeVisible()
  const scrollTo = async (end: 'start' | 'end', text: string) =>
    expect(async () => {
      const top = end === 'start' ? 0 : 1e6
      await messages(page).evaluate((list, top) => list.scrollTo({ top }), top)
      await expect(message(page, text).first()).toBeInViewport({ timeout: 500 })
    }).toPass()
  await scrollTo('start', 'number 0')
  await scrollTo('end', 'the answer')
  await expect(answer).toContainText('regretted')
  await setVisibility(page, 'hidden')
  hamid.remove(regretted)
  await setVisibility(page, 'visible')
  await expect(answer).toContainText('This message was deleted')
})
