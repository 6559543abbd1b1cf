import type { Page } from '@playwright/test'
import { AMIR, HAMID, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { messages } from '../shared/chat-steps.ts'
import { expect, test } from '../shared/fixtures.ts'
import { hears, hearsNothing, holdsNoMedia } from './media.ts'
import {
  answer,
  atPhone,
  callButton,
  callOf,
  chipsOf,
  hangUp,
  hearEachOther,
  keepSummary,
  keyOf,
  placeCall,
  ringOf,
  runningCall,
} from './steps.ts'

/** By first name, what each tile says beside it; in whatever order they stand. */
const showsTiles = (page: Page, expected: Record<string, string>) =>
  expect
    .poll(async () => {
      const tiles = await callOf(page)
        .getByRole('listitem')
        .evaluateAll((tiles) =>
          tiles.map((tile) => {
            const name = tile.querySelector('bdi')
            return [name?.textContent?.split(' ')[0], name?.nextElementSibling?.textContent]
          }),
        )
      return tiles.sort()
    })
    .toEqual(Object.entries(expected).sort())

const HERE = ''
const RUNG = 'Ringing…'
const DECLINED = 'Declined'

async function secondsOn(page: Page): Promise<number> {
  const [minutes, seconds] = (await callOf(page).getByRole('timer').innerText()).split(':')
  return Number(minutes) * 60 + Number(seconds)
}

test('in a group some decline, one comes late, and the call goes on without its caller', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const group = lab.driver.group('همراهان نیکا')
  const elsewhere = async (phone: string) => atPhone(await openDevice(), lab, phone, group)
  const [amir, maryam] = await Promise.all([atPhone(page, lab, AMIR, group), elsewhere(MARYAM)])
  const sara = await elsewhere(SARA)
  lab.driver.ringFor(300_000)

  await placeCall(amir)
  const { callId } = runningCall(lab, group)
  lab.driver.onPhone(PARVIN).decline(callId)
  await showsTiles(amir, { مریم: RUNG, سارا: RUNG, حمید: RUNG, پروین: DECLINED })
  await expect(callOf(amir).getByRole('timer')).toBeHidden()

  await answer(maryam)
  await hearEachOther(amir, maryam)
  await ringOf(sara).getByRole('button', { name: 'Decline call' }).click()
  await showsTiles(maryam, { You: HERE, امیر: HERE, حمید: RUNG, سارا: DECLINED, پروین: DECLINED })

  await messages(sara).getByRole('button', { name: 'Join call' }).click()
  await expect(sara.getByText('Voice call in progress')).toBeVisible()
  await sara.getByRole('button', { name: 'Join call' }).click()
  await hearEachOther(amir, maryam, sara)
  lab.driver.onPhone(HAMID).decline(callId)
  const declined = { پروین: DECLINED, حمید: DECLINED }
  await showsTiles(amir, { You: HERE, مریم: HERE, سارا: HERE, ...declined })
  // Everybody's clock counts their own time in company.
  expect(await secondsOn(sara)).toBeLessThan(await secondsOn(maryam))

  const before = await secondsOn(maryam)
  const summary = await keepSummary(amir)
  await hangUp(amir)
  await expect(summary).toContainText(/You left the callDuration · \d:\d\d/)
  await summary.getByRole('button', { name: 'Back to chat' }).click()
  await holdsNoMedia(amir)
  await showsTiles(maryam, { You: HERE, سارا: HERE, ...declined })
  await Promise.all([hears(maryam), hears(sara)])
  await expect.poll(() => secondsOn(maryam)).toBeGreaterThan(before)
  await expect(chipsOf(amir)).toHaveText(['In progress'])

  await test.step('whoever is left behind, and has forgotten the call, is heard by nobody who returns', async () => {
    const bar = maryam.getByRole('button', { name: /Tap to return/ })
    await keyOf(maryam, 'Minimize call').click()
    await hangUp(sara)
    await expect(bar).toHaveText(/^Group voice callWaiting for others to join…Mic off/)
    await messages(sara).getByRole('button', { name: 'Join call' }).click()
    await sara.getByRole('button', { name: 'Join call' }).click()
    await expect(bar).toHaveText(/^Group voice call\d+:\d\dMic off/)
    await hears(maryam)
    await hearsNothing(sara)
    await bar.click()
    await keyOf(maryam, 'Unmute microphone').click()
    await hears(sara)
  })

  await Promise.all([hangUp(maryam), hangUp(sara)])
  await expect(chipsOf(amir)).toHaveText(['Call ended'])
})

test('whoever answers a caller who has just gone reads that nobody is there', async ({
  page,
  lab,
}) => {
  const group = lab.driver.group('همراهان نیکا')
  await atPhone(page, lab, MARYAM, group)
  const amir = lab.driver.onPhone(AMIR)
  const { callId } = amir.place(group)
  await answer(page)
  amir.hangUp(callId)
  await keyOf(page, 'Mute microphone').waitFor()
  await expect(async () => {
    await page.clock.fastForward(10_000)
    const words = callOf(page).getByText('Waiting for others to join…')
    await expect(words).toBeVisible({ timeout: 1000 })
  }).toPass()
})

test('only a call of two promises that one person listens', async ({ page, lab, openDevice }) => {
  for (const [device, phone, chat, promises] of [
    [page, MARYAM, lab.driver.direct(MARYAM, SARA), 1],
    [await openDevice(), AMIR, lab.driver.group('همراهان نیکا'), 0],
  ] as const) {
    await device.addInitScript("navigator.permissions.query = async () => ({ state: 'prompt' })")
    await atPhone(device, lab, phone, chat)
    await callButton(device, 'voice').click()
    const explainer = device.getByRole('alertdialog')
    await expect(explainer).toContainText('microphone')
    await expect(explainer.getByText('Only the person on the other end')).toHaveCount(promises)
  }
})
