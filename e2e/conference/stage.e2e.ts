import type { Locator, Page } from '@playwright/test'
import { AMIR, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { crampedOn } from '../app/crampedness.ts'
import {
  arriving,
  hears,
  hearsNothing,
  heldMedia,
  holdsNoMedia,
  leavePromptOpen,
  sees,
  stopSharingFromBrowser,
  unplugMicrophone,
} from '../calls/media.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import {
  button,
  chooseFor,
  cutOff,
  DESK,
  goLive,
  isInside,
  openRoom,
  said,
  tileOf,
} from './steps.ts'

test.use({ viewport: DESK, hasTouch: false })
test.slow()

async function showsPicture(tile: Locator): Promise<void> {
  const frames = () =>
    tile
      .locator('video')
      .evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames)
  await expect(tile.locator('video')).toBeVisible()
  await expect.poll(frames).toBeGreaterThan(await frames())
}

const labelsOf = async (page: Page, kind: string) => [
  ...new Set((await heldMedia(page)).tracks.flatMap((it) => (it.kind === kind ? it.label : []))),
]

test('a host is seen and heard in every layout, and another device opens nothing that was off', async ({
  page,
  lab,
  openDevice,
}) => {
  const [maryam, amir] = await Promise.all([
    openRoom(page, lab, MARYAM),
    openDevice().then((device) => openRoom(device, lab, AMIR)),
  ])
  const [face, screen] = [tileOf(amir, /^مریم/), tileOf(amir, /'s screen$/)]
  await expect(amir.getByText('No one is sharing media')).toBeVisible()
  await expect(button(amir, 'Go live')).toBeHidden()
  await expect(amir.getByText(/Go live/), 'nor is he told to press it').toBeHidden()
  await goLive(maryam)
  await Promise.all([showsPicture(face), hears(amir)])

  await test.step('a screen comes and goes beside the camera', async () => {
    const [camera] = await arriving(amir, 'video')
    await button(maryam, 'Share your screen').click()
    for (const layout of ['Tiled', 'Sidebar', 'Spotlight']) {
      await button(amir, `${layout} layout`).click()
      await expect(amir.getByRole('figure')).toHaveCount(layout === 'Spotlight' ? 1 : 2)
      await Promise.all([showsPicture(screen), hears(amir)])
    }
    await stopSharingFromBrowser(maryam)
    await expect(screen).toBeHidden()
    await expect(maryam.getByRole('figure')).toHaveCount(1)
    await showsPicture(face)
    expect((await arriving(amir, 'video')).map(({ ssrc }) => ssrc)).toContain(camera?.ssrc)
  })

  await test.step('a tile fills the stage until its button or Escape', async () => {
    await button(amir, 'Tiled layout').click()
    for (const key of ['Enter', 'Escape']) {
      await button(amir, 'Fullscreen').press('Enter')
      await expect(button(amir, 'Tiled layout')).toBeHidden()
      await amir.keyboard.press(key)
      await expect(button(amir, 'Tiled layout')).toBeVisible()
    }
  })

  await test.step('another microphone stays muted, and no camera is open while it is off', async () => {
    const choose = async (name: RegExp) => {
      await button(maryam, 'Microphone and camera').click()
      await maryam.getByRole('menuitemradio', { name }).click()
    }
    const opens = (kind: string, ...names: RegExp[]) =>
      expect
        .poll(() => labelsOf(maryam, kind))
        .toEqual(names.map((name) => expect.stringMatching(name)))
    await button(maryam, 'Turn off camera').click()
    await button(maryam, 'Microphone and camera').click()
    await expect(maryam.getByRole('menuitemradio', { name: /fake_device_0/ })).toBeChecked()
    await maryam.keyboard.press('Escape')
    await button(maryam, 'Turn on camera').click()
    await button(maryam, 'Mute microphone').click()
    await choose(/Audio Input 2/)
    await opens('audio', /Audio Input 2/)
    // It measures depth, and sends no picture.
    await choose(/fake_device_1/)
    await opens('video', /fake_device_1/)

    await button(maryam, 'Turn off camera').click()
    await opens('video')
    await expect(face.locator('video')).toBeHidden()
    await expect(face).toBeVisible()
    await choose(/fake_device_0/)
    await hearsNothing(amir)
    await opens('video')
    await button(maryam, 'Unmute microphone').click()
    await button(maryam, 'Turn on camera').click()
    await opens('video', /fake_device_0/)
    await Promise.all([showsPicture(face), hears(amir)])
  })
})

test('a listener raises a hand, speaks for a while, and is blocked in the end', async ({
  page,
  lab,
  openDevice,
}) => {
  const room = lab.driver.conference()
  const [maryam, amir] = await Promise.all([
    openRoom(page, lab, MARYAM),
    openDevice().then((device) => openRoom(device, lab, AMIR)),
  ])
  await button(amir, 'Raise hand').click()
  await button(maryam, '1 raised hand').click()
  await expect(maryam.getByRole('heading', { name: 'Listeners (1)' })).toBeVisible()
  await button(maryam, 'Promote to co-host').click()
  await button(maryam, 'Lower hand').click()
  await expect(button(amir, 'Raise hand')).toBeVisible()
  await goLive(amir)
  await hears(maryam)
  await expectUsableByEverybody(maryam, 'main')

  await chooseFor(maryam, 'امیر', 'Move to listener')
  await expect.poll(async () => (await heldMedia(amir)).tracks).toEqual([])
  await expect(button(amir, 'Go live')).toBeHidden()
  await expect(maryam.getByText('No one is sharing media')).toBeVisible()
  expect(room.facts().coHost, 'who was away').toEqual([lab.driver.person(PARVIN).uid])

  await test.step('a block that cannot leave the device is not called done', async () => {
    const { uid } = lab.driver.person(MARYAM)
    let letIn = () => {}
    const delay = new Promise<void>((resolve) => {
      letIn = resolve
    })
    lab.driver.fault({ event: 'connect', namespace: '/', uid, delay })
    lab.driver.dropRoomSocket(MARYAM)
    await expect(button(maryam, 'Go live')).toBeDisabled()
    await chooseFor(maryam, 'امیر', 'Block and remove')
    await expect(said(maryam, "You're not connected right now")).toBeVisible()
    await expect(said(maryam, 'Participant blocked')).toBeHidden()
    letIn()
    await expect(button(maryam, 'Go live')).toBeEnabled()
  })

  await test.step('nor is one that the room has not heard, though the person leaves', async () => {
    const sara = lab.driver.enterRoom(SARA, room.id)
    lab.driver.fault({ event: 'room:block-participant', lose: 'request' })
    await chooseFor(maryam, 'سارا', 'Block and remove')
    sara.leave()
    await expect(maryam.getByText('2 participants')).toBeVisible()
    await button(maryam, 'Settings').hover()
    expect(await said(maryam, 'Participant blocked').count()).toBe(0)
  })

  await chooseFor(maryam, 'امیر', 'Block and remove')
  await expect(said(maryam, 'Participant blocked')).toBeVisible()
  await expect(said(amir, 'You have been blocked from this room')).toHaveCount(1)
  await expect(amir).toHaveURL(/\/$/)
  await holdsNoMedia(amir)
  await chooseFor(maryam, 'امیر', 'Unblock')
  await expect(maryam.getByRole('img', { name: 'Blocked' })).toBeHidden()
})

test('a muted host stays muted on another node, and comes back after a broken socket', async ({
  page,
  lab,
  openDevice,
}) => {
  const people = () => lab.driver.peopleInRoom(lab.driver.conference().id)
  const sent = () => people().flatMap(({ produces }) => produces.map((it) => it.producerId))
  const [maryam, amir] = await Promise.all([
    openRoom(page, lab, MARYAM),
    openDevice().then((device) => openRoom(device, lab, AMIR)),
  ])
  await goLive(maryam)
  await hears(amir)
  await button(maryam, 'Mute microphone').click()

  lab.driver.moveRooms()
  await expect.poll(() => people().map((it) => it.isOnSecondNode)).toEqual([true, true])
  await sees(amir)
  // Whatever the abandoned join had waited for would give up within this time.
  await Promise.all([amir, maryam].map(({ clock }) => clock.fastForward(20_000)))
  await hearsNothing(amir)
  await button(maryam, 'Unmute microphone').click()
  await hears(amir)

  const before = sent()
  cutOff(lab, MARYAM, 1)
  await expect(maryam.getByText(/^Reconnecting/)).toBeVisible()
  await expect.poll(() => sent().filter((id) => !before.includes(id))).toHaveLength(2)
  await Promise.all([showsPicture(tileOf(amir, /^مریم/)), hears(amir)])
  await expect(maryam.getByText('2 participants')).toBeVisible()

  await test.step('gone for too long, it closes the devices and offers another try', async () => {
    cutOff(lab, MARYAM, 2)
    await expect(maryam.getByText(/^Reconnecting/)).toBeVisible()
    await maryam.clock.fastForward(45_000)
    await expect(maryam.getByText('Could not connect')).toBeVisible()
    await holdsNoMedia(maryam)
    await button(maryam, 'Try again').click()
    await goLive(maryam)
    await hears(amir)
  })
})

test('a prompt that is answered too late opens nothing, and without a camera one goes live by voice', async ({
  page,
  lab,
}) => {
  const { id } = lab.driver.conference()
  await openRoom(page, lab, PARVIN)
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeFocused()
  await expect(button(page, 'Settings'), 'for a co-host').toBeHidden()
  const capture = await page.evaluateHandle(() => navigator.mediaDevices.getUserMedia)
  const prompt = await leavePromptOpen(page)
  await button(page, 'Go live').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Go live' }).click()
  await prompt.isShown()
  await expect(button(page, 'Go live')).toBeDisabled()
  await button(page, 'Leave room').click()
  await expect(button(page, 'Go live')).toBeHidden()
  expect(await prompt.allow()).toEqual(['audio', 'video'])
  await holdsNoMedia(page)

  await capture.evaluate((capture) => {
    const devices = navigator.mediaDevices
    const list = devices.enumerateDevices.bind(devices)
    devices.enumerateDevices = async () => (await list()).filter((it) => it.kind !== 'videoinput')
    devices.getUserMedia = (wanted) =>
      wanted?.video ? Promise.reject(new DOMException('', 'NotFoundError')) : capture(wanted)
  })
  await page.goBack()
  await isInside(page)
  await button(page, 'Go live').click()
  await expect(page.getByText('No cameras found')).toBeVisible()
  await expectUsableByEverybody(page, '[role=dialog]')
  await page.getByRole('dialog').getByRole('button', { name: 'Go live' }).click()
  await expect
    .poll(() => lab.driver.peopleInRoom(id)[0]?.produces)
    .toMatchObject([{ kind: 'audio' }])
  await button(page, 'Turn on camera').click()
  await expect(said(page, 'Camera or microphone not found')).toBeVisible()
  await expect(button(page, 'Mute microphone')).toBeVisible()
})

test('beside a busy camera one goes live by voice, and with another microphone once the first has gone', async ({
  page,
  lab,
  openDevice,
}) => {
  const { id } = lab.driver.conference()
  const sent = () => lab.driver.peopleInRoom(id)[0]?.produces.map(({ kind }) => kind)
  await openRoom(page, lab, MARYAM)
  lab.driver.cutMedia(MARYAM)
  await page.evaluate(() => {
    const devices = navigator.mediaDevices
    const capture = devices.getUserMedia
    devices.getUserMedia = (wanted) =>
      wanted?.video ? Promise.reject(new DOMException('', 'NotReadableError')) : capture(wanted)
  })
  await goLive(page)
  await expect(said(page, "The camera isn't available")).toBeVisible()
  await expect.poll(sent).toEqual(['audio'])
  await expect(page.getByText('Reconnecting…')).toBeVisible()
  lab.driver.restoreMedia(MARYAM)
  await expect(page.getByText('Reconnecting…')).toBeHidden()

  await unplugMicrophone(page)
  await expect(said(page, 'Your microphone was disconnected')).toBeVisible()
  await expect.poll(sent).toEqual([])
  await button(page, 'Unmute microphone').click()
  await expect(button(page, 'Mute microphone')).toBeVisible()
  await expect.poll(sent).toEqual(['audio'])

  await test.step('on another device the first says where the conference goes on', async () => {
    await openRoom(await openDevice(), lab, MARYAM)
    await expect(page.getByRole('alert')).toContainText("You've joined on another device or tab")
    await expect(page.getByText('Could not connect')).toBeHidden()
    await holdsNoMedia(page)
  })
})

test('a host finds everybody with letters twice as large, and keeps their place on the keyboard', async ({
  page,
  lab,
}) => {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Page.setFontSizes', { fontSizes: { standard: 32 } })
  const room = lab.driver.conference()
  const guests = room.addGuests(3).map((phone) => lab.driver.enterRoom(phone, room.id))
  await openRoom(page, lab, MARYAM)
  await page.getByRole('tab', { name: /^People/ }).click()
  await expect(page.getByText('Listeners (3)')).toBeAttached()
  guests[0]?.act('room:raise-hand')
  guests[1]?.act('room:raise-hand')
  // It covers the head of the room for a moment.
  await expect(said(page, 'raised their hand')).toBeVisible()
  await expect(said(page, 'raised their hand')).toBeHidden()
  expect(await crampedOn(page)).toEqual([])
  const stage = page.getByText('No one is sharing media')
  expect((await stage.boundingBox())?.width, 'room beside the list').toBeGreaterThan(300)

  const hands = page.getByRole('region', { name: 'Raised hands' })
  await button(page, 'Lower hand').first().press('Enter')
  await expect(button(page, 'Lower hand')).toHaveCount(1)
  await expect(hands.locator(':focus'), 'the next hand').toContainText('Promote to co-host')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await expect(button(page, 'Lower hand')).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('region', { name: 'People' })).toBeFocused()
})
