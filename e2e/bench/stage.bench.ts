import type { Locator } from '@playwright/test'
import { EVENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { MARYAM, PARVIN } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'
import { type Movement, plainScroller, reportSlowFrames } from './control.ts'
import { slowDown, test } from './measuring.ts'

const EVENT = EVENTS.startable
const ATTENDEES = 500
const COMMENTS = 2000
const REACTIONS_A_SECOND = 20
/** Half a minute: the whole thread is read again at least twice meanwhile. */
const FRAMES = 1800
/** Pixels a frame, as somebody who looks for a comment. */
const SPEED = 12

/** Moves up by so many pixels a frame, until it has done so for `FRAMES`. */
function scrolling(scroller: Locator, speed: number): Movement {
  let left = FRAMES
  const move = (most: number) => {
    const count = Math.min(most, left)
    left -= count
    return scroller.evaluate(
      async (element, [count, speed]) => {
        const frames: number[] = []
        let last = await new Promise(requestAnimationFrame)
        while (frames.length < count) {
          if (speed) element.scrollTop -= speed
          const now = await new Promise(requestAnimationFrame)
          frames.push(now - last)
          last = now
        }
        return frames
      },
      [count, speed] as const,
    )
  }
  return { page: scroller.page(), move }
}

test('a crowded stage', async ({ page, lab }) => {
  const { rooms } = lab.driver
  rooms.at(MARYAM, EVENT).start()
  rooms.fillAudience(EVENT, ATTENDEES)
  rooms.fillComments(EVENT, COMMENTS)
  await inLanguage(page, 'en')
  await signedIn(page, lab, PARVIN)
  await page.goto(`/rooms/${ROOMS.parents}/live/${EVENT}`)
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page.getByRole('img', { name: /^Audience/ })).toBeVisible()

  const openComments = () => page.getByRole('button', { name: 'Comments', exact: true }).click()
  const thread = page.getByRole('region', { name: 'Comments' })
  const earlier = page.getByRole('button', { name: 'Earlier comments' })
  await openComments()
  await expect(earlier).toBeAttached()
  await expect(async () => {
    await earlier.dispatchEvent('click', {}, { timeout: 1000 }).catch(() => {})
    expect(await earlier.count()).toBe(0)
  }).toPass({ intervals: [100] })
  const still = await plainScroller(thread, '[data-index]', 0)
  const moving = await plainScroller(thread, '[data-index]', SPEED)
  await page.keyboard.press('Escape')
  await expect(page.locator('main footer')).toContainText(String(COMMENTS))

  const stopReactions = rooms.streamReactions(EVENT, REACTIONS_A_SECOND)
  const arrivals = setInterval(() => rooms.fillAudience(EVENT, 1), 1000)
  try {
    await slowDown(page)
    await expect(page.locator('.qu-react-floater:not(:empty)')).toHaveCount(8)
    await reportSlowFrames('A stage of 500, 20 reactions a second', {
      measured: scrolling(page.getByRole('region', { name: 'Stage' }), 0),
      control: still,
      limit: 1,
    })
    await openComments()
    await expect(thread.getByText(`(${COMMENTS})`)).toBeInViewport()
    await reportSlowFrames('Reading back through its comments', {
      measured: scrolling(thread, SPEED),
      control: moving,
      limit: 1,
    })
  } finally {
    clearInterval(arrivals)
    stopReactions()
  }
})
