import { setTimeout as pause } from 'node:timers/promises'
import { MARYAM } from '../../services/testing/people.ts'
import { DESK, openRoom } from '../conference/steps.ts'
import { expect } from '../shared/fixtures.ts'
import { report, slowDown, test } from './measuring.ts'

const CROWD = 200
const WITHIN_MS = 5000

test('a crowd arrives in a room', async ({ page, lab }) => {
  const room = lab.driver.conference()
  const guests = room.addGuests(CROWD)
  await page.setViewportSize(DESK)
  // They are strangers, as in a large room: no list of the host's conversations names them.
  await page.route('**/chat-v2/conversations?*', (route) =>
    route.fulfill({ json: { conversations: [] }, headers: { 'Access-Control-Allow-Origin': '*' } }),
  )
  await openRoom(page, lab, MARYAM)
  await page.getByRole('tab', { name: /^People/ }).click()
  await page.waitForLoadState('networkidle')
  let requests = 0
  page.on('request', (request) => {
    if (/\/users\/.*profile/.test(request.url())) requests++
  })
  await slowDown(page)
  const watched = await page.evaluateHandle(() => {
    const seen = { longest: 0, toasts: new Set<unknown>() }
    let last = performance.now()
    const onFrame = (now: number) => {
      seen.longest = Math.max(seen.longest, now - last)
      last = now
      for (const toast of document.querySelectorAll('.qu-toast')) seen.toasts.add(toast.textContent)
      requestAnimationFrame(onFrame)
    }
    requestAnimationFrame(onFrame)
    return seen
  })

  const start = Date.now()
  for (const [index, phone] of guests.entries()) {
    await pause(Math.max(0, start + (index * WITHIN_MS) / CROWD - Date.now()))
    lab.driver.enterRoom(phone, room.id)
  }
  // The last names are still to come, and a search of the page would be measured too.
  await pause(2500)
  const { longest, toasts } = await watched.evaluate((it) => ({ ...it, toasts: it.toasts.size }))
  await expect(page.getByText(`${CROWD + 1} participants`)).toBeVisible()
  await page.getByRole('region', { name: 'People' }).press('End')
  await expect(page.getByText(`مهمان ${CROWD}`)).toBeVisible()

  report('200 people arrive in five seconds: the longest frame', longest, 100, 'ms')
  report('… requests for their profiles', requests, 8, '')
  report('… toasts', toasts, 4, '')
})
