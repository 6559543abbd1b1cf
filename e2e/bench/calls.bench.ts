import type { Browser, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR } from '../../services/testing/people.ts'
import { getsPackets, heldMedia } from '../calls/media.ts'
import { answer, callOf, coupleAtPhones, hangUp, placeCall, runningCall } from '../calls/steps.ts'
import { expect } from '../shared/fixtures.ts'
import { medianOf, report, test } from './measuring.ts'

const CALLS = 20
const TIMED_CALLS = 10
const CLOSELY = { intervals: [20], timeout: 30_000 }

async function couple(page: Page, lab: Lab, browser: Browser) {
  const { chat, maryam, amir } = await coupleAtPhones(page, lab, () => browser.newPage())
  const both = [amir, maryam]

  /** The moment by which new packets of sound have reached both. */
  async function packetsBothWays(): Promise<number> {
    await Promise.all(both.map((person) => getsPackets(person, CLOSELY)))
    return Date.now()
  }

  /** Answers the milliseconds from "Accept" on. Like anybody, Maryam lets it ring a moment. */
  async function connect(): Promise<number> {
    await placeCall(amir)
    const { roomId } = runningCall(lab, chat)
    await expect.poll(() => lab.driver.peopleInRoom(roomId)[0]?.produces).toHaveLength(1)
    const tap = await maryam.evaluateHandle(() => ({
      at: new Promise<number>((resolve) =>
        addEventListener('click', () => resolve(Date.now()), { capture: true, once: true }),
      ),
    }))
    const [arrival] = await Promise.all([packetsBothWays(), answer(maryam)])
    return arrival - (await tap.evaluate(({ at }) => at))
  }

  async function end(): Promise<void> {
    await hangUp(amir)
    for (const person of both) await expect(callOf(person)).toBeHidden()
  }

  return { amir, both, packetsBothWays, connect, end }
}

test('one call after another', async ({ page, lab, browser }) => {
  test.slow()
  const { amir, both, connect, end } = await couple(page, lab, browser)
  const durations: number[] = []
  for (let count = 0; count < CALLS; count++) {
    durations.push(await connect())
    await end()
  }
  report('From "Accept" to sound both ways', medianOf(durations.slice(0, TIMED_CALLS)), 2800, 'ms')

  const held = await Promise.all(both.map(heldMedia))
  const open = held.reduce((sum, { connections, tracks }) => sum + connections + tracks.length, 0)
  report(`Connections and tracks left after ${CALLS} calls`, open, 0, 'open')
  await amir.close()
})

test('a call whose media are cut', async ({ page, lab, browser }) => {
  const { amir, packetsBothWays, connect, end } = await couple(page, lab, browser)
  for (const seconds of [10, 20]) {
    await connect()
    lab.driver.cutMedia(AMIR)
    await page.waitForTimeout(seconds * 1000)
    lab.driver.restoreMedia(AMIR)
    const restoredAt = Date.now()
    const duration = (await packetsBothWays()) - restoredAt
    report(`Sound both ways again after a cut of ${seconds} s`, duration, 3000, 'ms')
    await end()
  }
  await amir.close()
})
