import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { EVENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, MARYAM, PARVIN } from '../../services/testing/people.ts'
import {
  hears,
  hearsNothing,
  heldMedia,
  holdsNoMedia,
  leavePromptOpen,
  sees,
  stopSharingFromBrowser,
  watchMedia,
} from '../calls/media.ts'
import { answer, ringOf } from '../calls/steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, setPin, setVisibility } from '../shared/lock-steps.ts'
import { button, press } from './steps.ts'

const EVENT = EVENTS.startable
const stagePath = (eventId = EVENT) => `/rooms/${ROOMS.parents}/live/${eventId}`

const isOnStage = (page: Page) => expect(page.getByRole('img', { name: /^Audience/ })).toBeVisible()
const capturesNothing = (page: Page) =>
  expect.poll(async () => (await heldMedia(page)).tracks).toEqual([])

async function open(page: Page, lab: Lab, phone: string): Promise<Page> {
  await inLanguage(page, 'en')
  await watchMedia(page)
  await signedIn(page, lab, phone)
  await page.goto(stagePath())
  return page
}

async function attend(page: Page, lab: Lab, phone: string): Promise<Page> {
  await open(page, lab, phone)
  await press(page, 'OK')
  await isOnStage(page)
  return page
}

test('a listener is brought up to speak, and is heard only for as long as the host allows', async ({
  page: guest,
  lab,
  openDevice,
}) => {
  test.slow()
  const { rooms } = lab.driver
  await open(guest, lab, PARVIN)
  await expect(guest.getByRole('heading', { name: "The event hasn't started yet" })).toBeVisible()
  const asHost = rooms.at(MARYAM, EVENT)
  asHost.start()
  await expect(guest.getByRole('dialog', { name: "Won't be recorded" })).toBeVisible()
  const host = await attend(await openDevice(), lab, MARYAM)
  await expect(host.getByRole('img', { name: 'Audience · 0' })).toBeVisible()
  await holdsNoMedia(guest)

  await press(guest, 'OK', 'Raise hand')
  await press(host, 'Mic off')
  await hears(guest)
  const loseAnswer = (path: RegExp) => lab.driver.fault({ method: 'POST', path, lose: 'answer' })
  loseAnswer(/controls\/invite$/)
  await press(host, 'Raised hands', 'Invite')
  await expect(host.getByText("We can't tell yet")).toBeVisible()
  await press(host, 'Close')
  await expect(guest.getByRole('alertdialog', { name: /invited you to speak/ })).toBeVisible()
  await guest.keyboard.press('Escape')
  loseAnswer(/stage\/accept$/)
  await press(guest, 'Accept')
  await guest.getByRole('switch', { name: 'Join with microphone on' }).click()
  await guest.getByRole('switch', { name: 'Join with camera on' }).click()
  await press(guest, 'Join Stage')
  await hears(host)
  await press(guest, 'Camera on')
  await expect
    .poll(async () => (await heldMedia(guest)).tracks.map(({ kind }) => kind))
    .not.toContain('video')

  const blame = guest.getByText('A host muted your microphone')
  const speakerTile = host.getByRole('region', { name: 'Stage' }).getByRole('button')
  await press(guest, 'Mic on')
  await expect(speakerTile.getByRole('img', { name: 'Muted' })).toBeVisible()
  await hearsNothing(host)
  await expect(blame).toBeHidden()
  await press(guest, 'Mic off')

  await speakerTile.click()
  loseAnswer(/controls\/mute$/)
  await press(host, 'Mute speaker')
  await expect(host.getByText('Speaker muted')).toBeVisible()
  await expect(blame).toBeVisible()
  await hearsNothing(host)
  await expectUsableByEverybody(guest, 'main')
  await press(guest, 'Mic off')
  await hears(host)

  await speakerTile.click()
  await press(host, 'Move to audience')
  await expect(guest.getByText('You are back to listening.')).toBeVisible()
  await capturesNothing(guest)

  await test.step('a permission that comes after the way back to the audience opens nothing', async () => {
    asHost.invite(PARVIN)
    await press(guest, 'Accept', 'Join Stage')
    const prompt = await leavePromptOpen(guest)
    await press(guest, 'Mic off')
    await prompt.isShown()
    asHost.toAudience(PARVIN)
    await expect(button(guest, 'Raise hand')).toBeVisible()
    expect(await prompt.allow()).toEqual(['audio'])
    await capturesNothing(guest)
  })

  await test.step('who comes back after a reload speaks again, until she is removed', async () => {
    asHost.invite(PARVIN)
    rooms.at(PARVIN, EVENT).accept()
    await guest.reload()
    await press(guest, 'OK')
    await isOnStage(guest)
    await press(guest, 'Mic off')
    await hears(host)
    await speakerTile.click()
    await press(host, 'Remove from event')
    await expect(guest.getByRole('heading', { name: 'Removed from this event' })).toBeVisible()
    await holdsNoMedia(guest)
  })
})

test('comments, reactions and a screen reach the others; a minimised event is found again, and ends for all', async ({
  page: guest,
  lab,
  openDevice,
}) => {
  test.slow()
  const { rooms } = lab.driver
  rooms.at(MARYAM, EVENT).start()
  rooms.fillComments(EVENT, 60)
  const [host] = await Promise.all([
    openDevice().then((device) => attend(device, lab, MARYAM)),
    attend(guest, lab, PARVIN),
  ])
  const row = (page: Page, text: string | RegExp) =>
    page.getByRole('dialog').getByRole('listitem').filter({ hasText: text })

  await press(guest, 'Comments')
  await expect(row(guest, '(60)')).toBeInViewport()
  await guest.getByRole('region', { name: 'Comments' }).evaluate((list) => list.scrollTo(0, 0))
  await press(guest, 'Earlier comments')
  await expect(button(guest, 'Earlier comments')).toBeHidden()
  await expect(row(guest, '(11)')).toBeInViewport()

  const field = guest.getByRole('textbox', { name: 'Comment…' })
  rooms.changeEvent(EVENT, { commentsEnabled: 0 })
  await expect(guest.getByText('Comments are off for this event')).toBeVisible()
  rooms.changeEvent(EVENT, { commentsEnabled: 1 })
  lab.driver.fault({ method: 'POST', path: /\/comments$/, lose: 'answer' })
  await field.fill('Does a night light help?')
  await field.press('Enter')
  await expect(row(guest, 'night light')).toBeInViewport()
  await expect(field).toHaveValue('')
  await expectUsableByEverybody(guest, '[role=dialog]')
  await field.fill('Half a thought')
  await press(guest, 'Close')

  await press(host, 'Comments')
  await row(host, 'night light').getByRole('button', { name: 'More' }).click()
  await press(host, 'Reply')
  await expect(host.getByRole('textbox')).toBeFocused()
  await host.keyboard.type('A dim one.')
  await host.keyboard.press('Enter')
  await expect(row(host, 'A dim one.')).toContainText('Does a night light help?')
  await row(host, '(60)').getByRole('button', { name: 'More' }).click()
  await press(host, 'Remove')
  await expect(row(host, 'Comment removed')).toBeVisible()
  await press(host, 'Close')

  await test.step('a double tap invites one person, though the next moves up', async () => {
    rooms.fillAudience(EVENT, 2, { hands: 2 })
    await press(host, 'Raised hands')
    await expect(button(host, 'Invite')).toHaveCount(2)
    // At one moment, however busy the machine is.
    const taps = await host.evaluateHandle(() => {
      const timeStamp = { value: performance.now(), configurable: true }
      return [1, 2].map((detail) => {
        const click = new MouseEvent('click', { detail, bubbles: true, cancelable: true })
        return Object.defineProperty(click, 'timeStamp', timeStamp)
      })
    })
    const tap = () =>
      button(host, 'Invite')
        .first()
        .evaluate((invite, taps) => invite.dispatchEvent(taps.shift() as Event), taps)
    await tap()
    await expect(button(host, 'Invite')).toHaveCount(1)
    await tap()
    await expect(button(host, 'Invite')).toBeEnabled()
    await press(host, 'Close')
    expect(rooms.at(MARYAM, EVENT).roster().raisedHandCount).toBe(1)
  })

  await press(guest, 'React')
  await expect(async () => {
    await press(guest, '👏')
    await expect(host.locator('.qu-react-floater', { hasText: '👏' }).first()).not.toHaveCSS(
      'opacity',
      '0',
      { timeout: 2000 },
    )
  }).toPass()

  await press(host, 'Event controls', 'Share screen', 'Start sharing')
  await expect(guest.getByText(/is sharing their screen/)).toBeVisible()
  await sees(guest)
  await test.step('with letters twice as large, a host can stop that and reads whose hand is up', async () => {
    const browser = await host.context().newCDPSession(host)
    await browser.send('Page.setFontSizes', { fontSizes: { standard: 32 } })
    await host.setViewportSize({ width: 320, height: 640 })
    await expect(button(host, 'Stop sharing')).toBeInViewport({ ratio: 1 })
    await press(host, 'Raised hands')
    const name = host.getByRole('dialog').getByRole('listitem').locator('bdi')
    const isCut = (it: HTMLElement) =>
      Number(it.parentElement?.scrollWidth) > Number(it.parentElement?.clientWidth)
    expect(await name.evaluate(isCut)).toBe(false)
    await press(host, 'Close')
  })
  await guest.setViewportSize({ width: 1280, height: 800 })
  await expect(guest.getByRole('img', { name: /^Audience/ })).toBeInViewport({ ratio: 1 })
  await stopSharingFromBrowser(host)
  await expect(guest.getByText(/is sharing their screen/)).toBeHidden()

  await press(guest, 'Minimize event')
  await holdsNoMedia(guest)
  await jumpTo(guest, '/settings')
  await press(guest, /You are in .*Return/)
  await isOnStage(guest)
  await press(guest, 'Comments')
  await expect(field).toHaveValue('Half a thought')
  await row(guest, 'A dim one.').getByRole('button', { name: 'More' }).click()
  await expect(button(guest, 'Remove')).toBeHidden()
  await press(guest, 'Report', 'Unsafe advice')
  await expect(guest.getByText('Report sent — thank you')).toBeVisible()
  await test.step('new comments do not lead a keyboard from row to row', async () => {
    const comments = guest.getByRole('dialog', { name: 'Comments' })
    await comments.getByRole('button', { name: 'More' }).last().focus()
    await expect(async () => {
      rooms.fillComments(EVENT, 10)
      await guest.clock.fastForward(15_000)
      await expect(comments.getByRole('list')).toBeFocused({ timeout: 1000 })
    }).toPass()
  })

  lab.driver.fault({ path: /controls\/end$/, lose: 'answer' })
  await press(host, 'Event controls', 'End event', 'End event')
  for (const page of [host, guest]) {
    await expect(page.getByRole('heading', { name: 'Event ended' })).toBeVisible()
    await holdsNoMedia(page)
  }
  await expect(guest.getByText('Half a thought')).toBeVisible()
  expect(await isHeld(guest)).toBe(false)
})

test('a stage that cannot be reached says so, and its notice holds for it alone', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  rooms.at(MARYAM, EVENT).start()
  const recorded = { status: 'live', recorded: 1 } as const
  const other = rooms.createEvent({ roomId: ROOMS.parents, title: 'Another', ...recorded })
  const json = { code: 'NOT_REGISTERED' }
  await page.route('**/roster', (route) => route.fulfill({ status: 403, json }))
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'userAgent', { value: `${navigator.userAgent} Android` })
  })
  await open(page, lab, MARYAM)
  await expect(page.getByRole('heading', { name: 'Unable to join' })).toBeVisible()
  await expect(page.getByText("You aren't registered for this event.")).toBeVisible()
  await expectUsableByEverybody(page, 'main')
  // At the press, or the page might try again by itself first.
  await page.exposeFunction('mend', () => page.unroute('**/roster'))
  const tryAgain = () =>
    button(page, 'Try again').evaluate(async (key: HTMLElement) => {
      await Object(window).mend()
      key.click()
    })
  await tryAgain()
  await press(page, 'OK')
  await isOnStage(page)
  await test.step('a speaker whom nobody hears is not told otherwise', async () => {
    lab.driver.cutMedia(MARYAM)
    await press(page, 'Mic off')
    await expect(button(page, 'Mic on')).toHaveText('On')
    await expect(page.getByText('Reconnecting to the event…')).toBeVisible()
    await expect(page.getByText('people can hear you now')).toHaveCount(0)
    lab.driver.restoreMedia(MARYAM)
    await expect(page.getByText('Reconnecting to the event…')).toBeHidden()
    await expect(page.getByText('people can hear you now')).toBeVisible()
  })
  await test.step('nor is a speaker heard on at an event that the service no longer knows', async () => {
    const news = page.getByText('people can hear you now')
    await setVisibility(page, 'hidden')
    await page.route('**/roster', (route) => route.fulfill({ status: 404, json: {} }))
    rooms.changeEvent(EVENT, { commentsEnabled: 1 })
    await expect(page.getByRole('heading', { name: 'Unable to join' })).toBeVisible()
    await expect(news).toHaveCount(0)
    await setVisibility(page, 'visible')
    let lost = 0
    await page.route('**/roster', (route) => {
      lost++
      return route.abort()
    })
    await expect(async () => {
      await page.clock.fastForward(5000)
      expect(lost, 'answers, which let nobody in again').toBeGreaterThan(8)
    }).toPass()
    await expect(page.getByRole('heading', { name: 'Unable to join' })).toBeVisible()
    await holdsNoMedia(page)
    await tryAgain()
    await isOnStage(page)
    await press(page, 'Mic off')
    await expect(news).toBeVisible()
  })
  // The toast leaves the header free.
  await button(page, 'Event controls').click({ timeout: 2000 })
  await expect(button(page, 'End event')).toBeVisible()
  await expect(button(page, 'Share screen'), 'on a phone').toBeHidden()
  await page.keyboard.press('Escape')

  await jumpTo(page, stagePath(other))
  await expect(page.getByRole('dialog', { name: 'This event is recorded.' })).toContainText(
    'Another',
  )
  await holdsNoMedia(page)
  await press(page, 'OK')
  await isOnStage(page)
  await press(page, 'Leave', 'Leave')
  await expect(page).toHaveURL(`/rooms/${ROOMS.parents}`)
  await holdsNoMedia(page)
  await expect.poll(() => rooms.guest(MARYAM, other).presentUntil).toBe(0)
  expect(rooms.event(other).status).toBe('live')
})

test('whoever speaks at an event is asked again before it is recorded, and then no more', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  const notice = page.getByRole('dialog', { name: 'This event is recorded.' })
  rooms.at(MARYAM, EVENT).start()
  await attend(page, lab, MARYAM)
  await press(page, 'Minimize event')
  await press(page, /You are in .*Return/)
  await isOnStage(page)
  await press(page, 'Mic off')
  await expect(button(page, 'Mic on')).toBeVisible()
  await press(page, 'Comments')
  await page.getByRole('textbox', { name: 'Comment…' }).pressSequentially('And')

  rooms.changeEvent(EVENT, { recorded: 1 })
  await expect(notice).toContainText('Everything said on the stage is recorded')
  await holdsNoMedia(page)
  await page.keyboard.type(' ')
  await expect(notice, 'a word that is being typed agrees to nothing').toBeVisible()
  await page.reload()
  await press(page, 'OK')
  await isOnStage(page)
  await page.reload()
  await isOnStage(page)
})

test('whoever is banned during an event learns it there', async ({ page, lab }) => {
  lab.driver.rooms.at(MARYAM, EVENT).start()
  await attend(page, lab, PARVIN)
  lab.driver.rooms.staff(MARYAM, ROOMS.parents).ban(PARVIN, 'spam')
  await expect(page.getByText('You cannot join this Room.')).toBeVisible()
})

test('neither a ring nor the lock hides that a microphone is open', async ({ page, lab }) => {
  lab.driver.rooms.at(MARYAM, EVENT).start()
  await open(page, lab, MARYAM)
  await setPin(page, '1234')
  await page.reload()
  await expect(button(page, '1')).toBeVisible()
  await page.keyboard.type('1234')
  await press(page, 'OK')
  await isOnStage(page)
  await press(page, 'Mic off')
  await expect.poll(() => lab.driver.rooms.guest(MARYAM, EVENT).microphone).toBe('on')

  const sign = page.locator('p', { hasText: /^Mic on$/ })
  lab.driver.ringFor(300_000)
  lab.driver.onPhone(AMIR).place(lab.driver.direct(AMIR, MARYAM))
  await expect(ringOf(page)).toBeVisible()
  await expect(sign).toBeInViewport()
  await leaveFor(page, 61_000)
  const ringSign = page.getByText('Incoming call — unlock to answer')
  await expect(ringSign).toBeInViewport()
  expect((await sign.boundingBox())?.y).not.toBe((await ringSign.boundingBox())?.y)

  await page.keyboard.type('1234')
  await answer(page)
  await expect(page).toHaveURL(`/rooms/${ROOMS.parents}`)
  await expect.poll(() => lab.driver.rooms.guest(MARYAM, EVENT).presentUntil).toBe(0)
})
