import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldMedia, holdsNoMedia } from './media.ts'
import { answer, atPhone, callOf, hangUp, keyOf, watchFor } from './steps.ts'

test('a camera that was busy and a microphone that was unplugged stay off until asked for', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  await atPhone(page, lab, MARYAM, chat)
  const devices = await page.evaluateHandle(() => {
    const { mediaDevices } = navigator
    const capture = mediaDevices.getUserMedia.bind(mediaDevices)
    const devices = { isCameraBusy: true, clones: [] as MediaStreamTrack[] }
    mediaDevices.getUserMedia = async (wanted) => {
      if (wanted?.video && devices.isCameraBusy) throw new DOMException('', 'NotReadableError')
      return capture(wanted)
    }
    const { clone } = MediaStreamTrack.prototype
    MediaStreamTrack.prototype.clone = function () {
      const copy = clone.call(this)
      devices.clones.push(copy)
      return copy
    }
    return devices
  })
  lab.driver.ringFor(300_000)
  const { roomId } = lab.driver.onPhone(AMIR).place(chat, 'video')
  lab.driver.enterRoom(AMIR, roomId)
  const sent = () => lab.driver.peopleInRoom(roomId)[1]?.produces.map(({ kind }) => kind)
  const problem = callOf(page).getByRole('alert')
  await answer(page)
  await expect(problem).toContainText("Camera isn't available")

  await devices.evaluate((devices) => {
    devices.isCameraBusy = false
    for (const track of devices.clones) {
      track.stop()
      track.dispatchEvent(new Event('ended'))
    }
  })
  await expect(problem).toContainText("Microphone isn't available")
  await expect.poll(sent).toEqual([])
  await problem.getByRole('button').click()
  await expect.poll(sent).toEqual(['audio'])
  await expect(problem).toBeHidden()
  await expect(keyOf(page, 'Unmute microphone')).toBeVisible()
  expect((await heldMedia(page)).tracks.map(({ kind }) => kind)).not.toContain('video')

  await keyOf(page, 'Turn camera on').click()
  await expect.poll(sent).toEqual(['audio', 'video'])
  await hangUp(page)
  await holdsNoMedia(page)
})

test('a microphone that was refused reads as off, and its key opens it once it is allowed', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  await atPhone(page, lab, MARYAM, chat)
  const refusal = await page.evaluateHandle(() => {
    const { mediaDevices } = navigator
    const capture = mediaDevices.getUserMedia.bind(mediaDevices)
    const refusal = { stands: true }
    mediaDevices.getUserMedia = async (wanted) => {
      if (refusal.stands) throw new DOMException('', 'NotAllowedError')
      return capture(wanted)
    }
    return refusal
  })
  const { roomId } = lab.driver.onPhone(AMIR).place(chat)
  lab.driver.enterRoom(AMIR, roomId)
  const problem = callOf(page).getByRole('alert')
  await answer(page)
  await expect(problem).toContainText("Microphone isn't available")
  await expect(keyOf(page, 'Unmute microphone')).toHaveText('Mic off')

  const on = await watchFor(page, 'Mic on')
  const back = await watchFor(page, 'Connection restored')
  lab.driver.dropRoomSocket(MARYAM)
  await back.cameOnce()
  expect(await on.times()).toBe(0)

  await refusal.evaluate((refusal) => Object.assign(refusal, { stands: false }))
  await keyOf(page, 'Unmute microphone').click()
  await expect(keyOf(page, 'Mute microphone')).toHaveText('Mic on')
  await expect(problem).toBeHidden()
  const sent = () => lab.driver.peopleInRoom(roomId)[1]?.produces
  await expect.poll(sent).toHaveLength(1)

  lab.driver.cutSockets(MARYAM, 'ended')
  await expect(keyOf(page, 'Unmute microphone')).toHaveText('Mic off')
  await keyOf(page, 'Unmute microphone').click()
  await expect(keyOf(page, 'Mute microphone')).toHaveText('Mic on')
  await expect.poll(sent).toHaveLength(1)
  await hangUp(page)
})
