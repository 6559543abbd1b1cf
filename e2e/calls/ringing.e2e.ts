import { AMIR, HAMID, MARYAM, PARVIN } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { setPin } from '../shared/lock-steps.ts'
import { heldMedia, holdsNoMedia } from './media.ts'
import {
  answer,
  atPhone,
  callOf,
  chipsOf,
  coupleAtPhones,
  hangUp,
  keepSummary,
  placeCall,
  ringOf,
  watchFor,
} from './steps.ts'

test('a call is declined, cancelled or left to ring, and both chats say which', async ({
  page,
  lab,
  openDevice,
}) => {
  const { maryam, amir } = await coupleAtPhones(page, lab, openDevice)
  const summary = await keepSummary(amir)
  async function callAgain() {
    await keepSummary(amir)
    await summary.getByRole('button', { name: 'Call again' }).click()
  }

  await placeCall(amir)
  await ringOf(maryam).getByRole('button', { name: 'Decline call' }).click()
  await expect(summary).toContainText(/Call declinedمریم.* can't take this call right now/)

  await callAgain()
  await expect(ringOf(maryam)).toBeVisible()
  await hangUp(amir)
  await expect(summary).toContainText('Call endedYou ended the call')
  await expect(summary).not.toContainText('Duration')
  await expect(ringOf(maryam)).toBeHidden()

  lab.driver.ringFor(1000)
  await callAgain()
  await expect(summary).toContainText(/No answerمریم.* didn't pick up/)
  await summary.getByRole('button', { name: 'Back to chat' }).click()

  await expect(chipsOf(amir)).toHaveText(['Call declined', 'Call cancelled', 'No answer'])
  await expect(chipsOf(maryam)).toHaveText(['Declined', 'Missed call', 'Missed call'])
  await expect(ringOf(maryam)).toBeHidden()
  await holdsNoMedia(amir)
})

test('a ring outlasts the end of an older call, stops on one device when the other answers, and the call can move', async ({
  page,
  lab,
  openDevice,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const group = lab.driver.group('همراهان نیکا')
  const [phone, tablet] = await Promise.all([
    atPhone(page, lab, MARYAM, group),
    openDevice().then((device) => atPhone(device, lab, MARYAM, chat)),
  ])
  const [parvin, hamid] = [lab.driver.onPhone(PARVIN), lab.driver.onPhone(HAMID)]
  lab.driver.ringFor(300_000)

  const older = parvin.place(group)
  hamid.accept(older.callId)
  await expect(ringOf(tablet)).toContainText('started a group call')
  await ringOf(phone).getByRole('button', { name: 'Decline call' }).click()
  await expect(ringOf(tablet)).toBeHidden()

  const call = lab.driver.onPhone(AMIR).place(chat)
  await expect(ringOf(phone)).toHaveAccessibleName(/from امیر/)
  parvin.hangUp(older.callId)
  hamid.hangUp(older.callId)
  // It comes behind the end of the older call, over the same socket.
  lab.driver.as(AMIR).send(chat, 'گوشی را بردار')
  await expect(tablet.getByText('گوشی را بردار').first()).toBeAttached()
  await expect(ringOf(tablet)).toHaveAccessibleName(/from امیر/)

  const elsewhere = 'You answered this call on another device'
  const [here, there] = await Promise.all([watchFor(phone, elsewhere), watchFor(tablet, elsewhere)])
  await answer(phone)
  await expect(ringOf(tablet)).toBeHidden()
  await there.cameOnce()
  expect(await tablet.getByText(elsewhere).count()).toBeLessThan(2)
  await expect.poll(() => lab.driver.peopleInRoom(call.roomId)[0]?.produces).toHaveLength(1)
  expect([await here.times(), await there.times()]).toEqual([0, 1])
  await expect(callOf(tablet)).toBeHidden()
  expect(await heldMedia(tablet)).toEqual({ connections: 0, tracks: [] })

  await test.step('the device from which it has moved leaves only for itself', async () => {
    lab.driver.refuseNoDevice()
    lab.driver.waitForNobody()
    // So soon after the first answer, a second one could be its repetition.
    await phone.clock.fastForward(3000)
    await tablet.goto(`/call/${chat}`)
    await tablet.getByRole('button', { name: 'Join call' }).click()
    await expect(callOf(phone)).toBeHidden()
    await here.cameOnce()
    await holdsNoMedia(phone)
    await expect.poll(() => lab.driver.peopleInRoom(call.roomId)[0]?.produces).toHaveLength(1)
    expect(lab.driver.callIn(chat)).not.toBeNull()
    await hangUp(tablet)
    await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
  })
})

test('a call that comes while somebody types is neither answered nor declined by the next letters', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  await atPhone(page, lab, MARYAM, chat)
  // From inside the page: a busy machine would bring a tap later than any thumb does.
  const taps = await page.evaluateHandle(() => {
    const typed = new Promise<void>((done) => {
      const arrival = new MutationObserver(() => {
        const keys = document.querySelectorAll<HTMLElement>('body > [role="alertdialog"] button')
        if (keys.length === 0) return
        arrival.disconnect()
        setTimeout(() => {
          for (const key of keys) key.click()
          done()
        }, 60)
      })
      arrival.observe(document.body, { childList: true })
    })
    return { typed }
  })
  const { callId } = lab.driver.onPhone(AMIR).place(chat)
  await taps.evaluate(({ typed }) => typed)
  await expect(ringOf(page)).toBeVisible()
  await answer(page)
  expect(lab.driver.callIn(chat)?.callId).toBe(callId)
})

test('a phone whose clock is a minute ahead rings for as long as the call does', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const amir = lab.driver.onPhone(AMIR)
  await atPhone(page, lab, MARYAM, chat)
  await page.clock.setSystemTime(Date.now() + 60_000)
  const call = amir.place(chat)
  await expect(ringOf(page)).toBeVisible()
  await page.clock.fastForward(20_000)
  await expect(ringOf(page)).toBeVisible()
  amir.hangUp(call.callId)
  await expect(ringOf(page)).toBeHidden()
})

test('a locked app hides who calls, and a call whose screen cannot be fetched can still be left', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  await page.route('**/CallScreen-*.js', (route) => route.abort())
  await atPhone(page, lab, MARYAM, chat)
  await setPin(page, '2580')
  lab.driver.ringFor(300_000)
  lab.driver.onPhone(AMIR).place(chat)
  await expect(ringOf(page)).toBeVisible()

  const asksForScreen = page.waitForRequest('**/CallScreen-*.js')
  await page.reload()
  await asksForScreen
  await expect(page.getByRole('dialog', { name: /locked/ })).toBeVisible()
  await expect(page.locator('[aria-label^="Incoming"]')).toHaveCount(0)
  await expect(page.getByText('Incoming call — unlock to answer')).toBeVisible()
  await page.keyboard.type('2580')

  await answer(page)
  await expect(callOf(page)).toContainText('Connecting…')
  await hangUp(page)
  await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
  await holdsNoMedia(page)
})
