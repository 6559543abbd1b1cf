import type { Page } from '@playwright/test'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { connectionsMade, hears, hearsNothing, heldMedia, holdsNoMedia } from './media.ts'
import {
  answer,
  atPhone,
  callButton,
  callOf,
  coupleAtPhones,
  hangUp,
  hearEachOther,
  keepSummary,
  keyOf,
  placeCall,
  ringOf,
  runningCall,
  watchFor,
} from './steps.ts'

/** A browser calls a cut transport "disconnected" after 5 to 9 s, and "failed" after 15 s. */
const UNTIL_FAILED = { timeout: 30_000, intervals: [100] }

test('a call comes back after a short cut and a long one, and is lost after half a minute', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  lab.driver.missNobody()
  await placeCall(amir)
  await answer(maryam)
  await hearEachOther(amir, maryam)
  const restored = await Promise.all(
    [amir, maryam].map((it) => watchFor(it, 'Connection restored')),
  )

  lab.driver.cutMedia(AMIR)
  lab.driver.cutMedia(MARYAM)
  await expect(callOf(amir)).toContainText('Reconnecting…', UNTIL_FAILED)
  lab.driver.restoreMedia(AMIR)
  await restored[0]?.cameOnce()

  // Both transports have been given up, and their successors are cut off too.
  await expect.poll(() => connectionsMade(maryam), UNTIL_FAILED).toBeGreaterThanOrEqual(4)
  await expect(callOf(maryam)).toContainText('Reconnecting…')
  expect(await restored[1]?.times()).toBe(0)
  lab.driver.restoreMedia(MARYAM)
  await hearEachOther(amir, maryam)
  await restored[1]?.cameOnce()
  expect((await heldMedia(maryam)).connections).toBe(2)

  const summary = await keepSummary(maryam)
  lab.driver.cutMedia(MARYAM)
  lab.driver.fault({ event: 'connect', lose: 'request', times: Infinity })
  lab.driver.cutSockets(MARYAM)
  await expect(callOf(maryam)).toContainText('Reconnecting…')
  await maryam.clock.fastForward(30_000)
  await expect(summary).toContainText('Connection lost')
  await Promise.all([holdsNoMedia(maryam), holdsNoMedia(amir)])
  expect(lab.driver.callIn(chat)).toBeNull()
})

test('whatever ends a call without a network, or with the page, ends it for the other side too', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  lab.driver.missNobody()
  lab.driver.ringFor(300_000)
  const summary = await keepSummary(amir)
  const isOver = () => expect.poll(() => lab.driver.callIn(chat)).toBeNull()

  await test.step('an invitation whose answer is lost', async () => {
    // Else the caller hears of their call from the socket.
    lab.driver.fault({ event: 'connect', namespace: '/notifications', lose: 'request' })
    lab.driver.cutSockets(AMIR)
    lab.driver.fault({ path: '/calls/invite', lose: 'answer' })
    await callButton(amir, 'voice').click()
    await expect(summary).toContainText('Call failed')
    await isOver()
    await expect(ringOf(maryam)).toBeHidden()
  })

  await test.step('a cancellation', async () => {
    await keepSummary(amir)
    await summary.getByRole('button', { name: 'Call again' }).click()
    await expect(ringOf(maryam)).toBeVisible()
    await amir.context().setOffline(true)
    await hangUp(amir)
    await summary.getByRole('button', { name: 'Back to chat' }).click()
    expect(lab.driver.callIn(chat)).not.toBeNull()
    await amir.context().setOffline(false)
    await isOver()
    await expect(ringOf(maryam)).toBeHidden()
  })

  await test.step('an acceptance whose answer is lost ends nothing, and can be followed', async () => {
    await placeCall(amir)
    lab.driver.fault({ path: /accept$/, lose: 'answer' })
    await ringOf(maryam).getByRole('button', { name: 'Accept call' }).click()
    const offer = maryam.getByRole('alertdialog', { name: 'Voice call in progress' })
    await expect(offer.getByRole('heading')).toBeFocused()
    await holdsNoMedia(maryam)
    await offer.getByRole('button', { name: 'Join call' }).click()
    await hearEachOther(amir, maryam)
  })

  await test.step('whoever waits alone, and has forgotten the call, is heard by nobody who returns', async () => {
    const bar = amir.getByRole('button', { name: /Tap to return/ })
    const { roomId } = runningCall(lab, chat)
    await keyOf(amir, 'Minimize call').click()
    await maryam.goto(`/call/${encodeURIComponent(chat)}`)
    await expect.poll(() => lab.driver.peopleInRoom(roomId)).toHaveLength(1)
    await amir.clock.fastForward(10_000)
    await expect(bar).toHaveText(/^Voice callConnecting…Mic off/)
    await maryam.getByRole('button', { name: 'Join call' }).click()
    await expect(bar).toHaveText(/^Voice call\d+:\d\dMic off/)
  })

  await test.step('a sign-out in another tab', async () => {
    const { confirm } = await beginSignOut(maryam)
    await maryam.context().setOffline(true)
    await confirm.click()
    await holdsNoMedia(maryam)
    expect(lab.driver.callIn(chat)).not.toBeNull()
    await maryam.context().setOffline(false)
    await isOver()
    await holdsNoMedia(amir)
  })

  await test.step('a page that closes while it rings', async () => {
    await placeCall(amir)
    expect(lab.driver.callIn(chat)).not.toBeNull()
    await amir.reload()
    await isOver()
  })

  await test.step('a page that closes before its invitation is answered', async () => {
    lab.driver.fault({ path: '/calls/invite', delay: new Promise(() => {}) })
    await callButton(amir, 'voice').click()
    await expect(amir.getByRole('status').filter({ hasText: 'Ringing…' })).toBeVisible()
    await amir.goto('/offline.html')
    await isOver()
  })

  await test.step('a page that closes before it knows of its call', async () => {
    await amir.goBack()
    await expect(callButton(amir, 'voice')).toBeVisible()
    lab.driver.fault({ event: 'connect', namespace: '/notifications', lose: 'request' })
    lab.driver.cutSockets(AMIR)
    lab.driver.fault({ path: '/calls/invite', delay: new Promise(() => {}) })
    await callButton(amir, 'voice').click()
    await expect.poll(() => lab.driver.callIn(chat)).not.toBeNull()
    await amir.reload()
    await isOver()
  })
})

test('a sign-out in another tab ends a call before its token does', async ({ page, lab }) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  lab.driver.missNobody()
  lab.driver.ringFor(300_000)
  await atPhone(page, lab, MARYAM, chat)
  await placeCall(page)
  const { tab, confirm } = await beginSignOut(page)
  await tab.route('**/auth/logout', async (route) => {
    lab.driver.expireAccessTokens()
    await route.continue()
  })
  await confirm.click()
  await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
})

/** In another tab of the same browser. */
async function beginSignOut(page: Page) {
  const tab = await page.context().newPage()
  await tab.goto('/settings')
  await tab
    .getByRole('main')
    .getByRole('button', { name: /^Sign out/ })
    .click()
  const confirm = tab.getByRole('alertdialog').getByRole('button', { name: 'Sign out' })
  return { tab, confirm }
}

test('a call follows its room to another node while it joins, and a broken socket unmutes nobody', async ({
  page,
  lab,
  openDevice,
}) => {
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  await placeCall(amir)
  const { roomId } = runningCall(lab, chat)
  const people = () => lab.driver.peopleInRoom(roomId)
  await expect.poll(() => people()[0]?.produces).toHaveLength(1)

  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ event: 'room:create-transport', delay })
  await answer(maryam)
  await expect.poll(() => people()[1]?.transports, { intervals: [100] }).toEqual(['send'])
  lab.driver.moveRooms()
  await hearEachOther(amir, maryam)
  arrive()
  expect(people().map(({ isOnSecondNode }) => isOnSecondNode)).toEqual([true, true])

  // Whatever the abandoned join had waited for would give up within this time.
  await Promise.all([amir, maryam].map(({ clock }) => clock.fastForward(20_000)))
  await hearEachOther(amir, maryam)
  await expect(callOf(maryam).getByRole('alert')).toBeHidden()

  await keyOf(maryam, 'Mute microphone').click()
  const sent = () => people()[1]?.produces.map(({ producerId }) => producerId)
  const [microphone] = sent() ?? []
  lab.driver.dropRoomSocket(MARYAM)
  await expect.poll(sent).toEqual([expect.not.stringContaining(microphone ?? '')])
  await Promise.all([hears(maryam), hearsNothing(amir)])
  await keyOf(maryam, 'Unmute microphone').click()
  await hears(amir)
})
