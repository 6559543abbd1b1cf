import type { Page } from '@playwright/test'
import { EVENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, MARYAM, PARVIN } from '../../services/testing/people.ts'
import { press } from '../rooms/steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldMedia, holdsNoMedia, watchMedia } from './media.ts'
import { answer, atPhone, callOf, keepSummary, keyOf, ringOf } from './steps.ts'

test('on a phone on its side, a ring stays in reach above a call that begins or ends under it', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const group = lab.driver.group('همراهان نیکا')
  const parvin = lab.driver.onPhone(PARVIN)
  const decline = ringOf(page).getByRole('button', { name: 'Decline call' })
  const sign = page.getByText('Voice call in progress')
  await page.setViewportSize({ width: 740, height: 340 })
  await atPhone(page, lab, MARYAM, chat)
  lab.driver.ringFor(300_000)

  await page.route('**/calls/invite', async (route) => {
    parvin.place(group)
    await ringOf(page).waitFor()
    await route.continue()
  })
  await page.getByRole('button', { name: 'Voice call' }).click()
  await expect(sign).toBeVisible()
  await expect(decline).toBeInViewport({ ratio: 1 })
  await decline.click()
  await expect(callOf(page)).toContainText('Ringing…')
  await expect(keyOf(page, 'Cancel call')).toBeInViewport({ ratio: 1 })
  await expect(sign).toBeHidden()

  parvin.hangUp(lab.driver.callIn(group)?.callId ?? '')
  parvin.place(group)
  await expect(sign).toBeVisible()
  const summary = await keepSummary(page)
  lab.driver.onPhone(AMIR).decline(lab.driver.callIn(chat)?.callId ?? '')
  await expect(sign).toBeHidden()
  await decline.click({ trial: true })
  // A quick machine is here so soon that a tap would count as the second half of the last.
  await decline.press('Enter')
  await expect(summary).toContainText('Call declined')

  await test.step('of two who call each other, one call is cancelled and the other one rings on', async () => {
    const amir = lab.driver.onPhone(AMIR)
    await page.unroute('**/calls/invite')
    await page.route('**/calls/invite', async (route) => {
      const response = await route.fetch()
      amir.place(chat)
      await route.fulfill({ response })
    })
    await summary.getByRole('button', { name: 'Call again' }).click()
    await expect(sign).toBeVisible()
    await expect(sign).toBeHidden()
    await expect(ringOf(page)).toBeVisible()
    amir.hangUp(lab.driver.callIn(chat)?.callId ?? '')
    expect(lab.driver.callIn(chat)).toBeNull()
  })

  await test.step('a call that could not be asked for is not said to have ended', async () => {
    await page.route('**/calls/active/*', (route) => route.abort())
    await page.goto(`/call/${group}`)
    await expect(page.getByText('Connection problem.')).toBeVisible()
    await page.unroute('**/calls/active/*')
    await page.getByRole('button', { name: 'Try again' }).click()
    await expect(page.getByRole('button', { name: 'Join call' })).toBeVisible()
  })
})

test('two tabs never speak at once: a call ends the stage, and the stage asks before it ends the call', async ({
  page: one,
  lab,
}) => {
  const eventId = EVENTS.startable
  const path = `/rooms/${ROOMS.parents}/live/${eventId}`
  const chat = lab.driver.direct(AMIR, MARYAM)
  const asHost = lab.driver.rooms.at(MARYAM, eventId)
  const isPresent = () => lab.driver.rooms.guest(MARYAM, eventId).presentUntil > 0
  const speaks = (page: Page) =>
    expect.poll(async () => (await heldMedia(page)).tracks.some((it) => it.enabled)).toBe(true)
  async function speakOn(page: Page): Promise<void> {
    await expect(page.getByRole('img', { name: /^Audience/ })).toBeVisible()
    await press(page, 'Mic off')
    await speaks(page)
  }
  asHost.start()
  await inLanguage(one, 'en')
  await watchMedia(one)
  await signedIn(one, lab, MARYAM)
  await one.goto(path)
  await press(one, 'OK')
  await speakOn(one)

  const other = await one.context().newPage()
  await watchMedia(other)
  await other.goto(`/chat/${encodeURIComponent(chat)}`)
  await expect(other.getByRole('textbox', { name: 'Message' })).toBeVisible()
  lab.driver.onPhone(AMIR).place(chat)
  await answer(other)
  await holdsNoMedia(one)
  await expect.poll(isPresent).toBe(false)
  await speaks(other)

  await one.goto(`/call/${encodeURIComponent(chat)}`)
  await press(one, 'Join call')
  await speaks(one)
  await holdsNoMedia(other)

  await other.goto(path)
  await press(other, 'OK', 'Cancel')
  await expect(other).toHaveURL(`/rooms/${ROOMS.parents}`)
  await speaks(one)
  await other.goto(path)
  await press(other, 'OK', 'End the current one and join')
  await holdsNoMedia(one)
  await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
  await speakOn(other)

  await one.goto(path)
  await press(one, 'OK')
  await expect(other.getByText("You've joined on another device or tab")).toBeVisible()
  await holdsNoMedia(other)
  await speakOn(one)
  await other.close()
  expect(isPresent()).toBe(true)
})
