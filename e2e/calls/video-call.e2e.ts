import type { Page } from '@playwright/test'
import { messages } from '../shared/chat-steps.ts'
import { expect, test } from '../shared/fixtures.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'
import { arriving, hears, hearsNothing, heldMedia, holdsNoMedia, sees } from './media.ts'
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
  runningCall,
  watchFor,
} from './steps.ts'

const held = async (page: Page, kind: string) =>
  (await heldMedia(page)).tracks.filter((track) => track.kind === kind)

/** The other person's picture is drawn, and moves. */
async function showsPicture(page: Page): Promise<void> {
  const picture = callOf(page).locator('video[data-user-id]')
  const frames = () =>
    picture.evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames)
  await expect(picture).toBeVisible()
  await sees(page)
  await expect.poll(frames).toBeGreaterThan(await frames())
}

test('a voice call goes on with video, and no camera opens but by its owner', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const { maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  await placeCall(amir)
  await answer(maryam)
  await hearEachOther(amir, maryam)

  await test.step('refused', async () => {
    const refusal = await watchFor(amir, 'will stay on voice for now')
    await keyOf(amir, 'Video').click()
    await keyOf(maryam, 'Not now').click()
    await refusal.cameOnce()
    expect([...(await held(amir, 'video')), ...(await held(maryam, 'video'))]).toEqual([])
  })

  await test.step('accepted without camera', async () => {
    await keyOf(amir, 'Video').click()
    await keyOf(maryam, 'Camera off').click()
    await Promise.all([showsPicture(maryam), hearEachOther(amir, maryam)])
    await expect(callOf(maryam)).toContainText('Camera off — audio continues')
    expect(await held(maryam, 'video')).toEqual([])
    expect(await arriving(amir, 'video')).toEqual([])
  })

  await hangUp(maryam)
  await placeCall(amir)
  await answer(maryam)

  await test.step('accepted with camera, by somebody who is muted, behind the lock of who asked', async () => {
    await hears(amir)
    await keyOf(maryam, 'Mute microphone').click()
    await setPin(amir, '2580', { timeout: 'immediate' })
    await keyOf(amir, 'Video').click()
    await expect(keyOf(maryam, 'With camera')).toBeVisible()
    await leaveFor(amir, 0)
    await keyOf(maryam, 'With camera').click()
    await sees(amir)
    expect(await held(amir, 'video')).toEqual([])
    await amir.keyboard.type('2580')
    await Promise.all([showsPicture(amir), showsPicture(maryam), hears(maryam)])
    await hearsNothing(amir)
    await expect(keyOf(maryam, 'Unmute microphone')).toBeVisible()
  })
})

test('a video call outlasts a look at the chat', async ({ page, lab, openDevice }) => {
  test.slow()
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  await placeCall(amir, 'video')
  await answer(maryam)
  await Promise.all([showsPicture(amir), showsPicture(maryam), hearEachOther(amir, maryam)])

  await test.step('minimised, it goes on beside another chat', async () => {
    await keyOf(amir, 'Minimize call').click()
    await amir.getByRole('button', { name: 'Back' }).click()
    await amir.getByText('همراهان نیکا').click()
    await expect(messages(amir)).toBeVisible()
    await hearEachOther(amir, maryam)
    await amir.getByRole('button', { name: /Video call.*Tap to return/ }).click()
    await showsPicture(amir)
  })

  const summary = await keepSummary(amir)
  await hangUp(maryam)
  await expect(summary).toBeVisible()
  await Promise.all([holdsNoMedia(amir), holdsNoMedia(maryam)])
  await summary.getByRole('button', { name: 'Call again' }).click()
  await expect(ringOf(maryam)).toHaveAccessibleName(/^Incoming video call from امیر/)
  expect(runningCall(lab, chat).conversationType).toBe('direct')
})
