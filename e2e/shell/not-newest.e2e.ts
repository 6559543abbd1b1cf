import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { EVENTS, roomOfPublicEvent } from '../../services/rooms/seed/ids.ts'
import { ELHAM, MARYAM, SARA } from '../../services/testing/people.ts'
import { button, holdAnswer, openJourney } from '../journey/home-steps.ts'
import { AREA } from '../peer-care/peer-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import { leaveFor } from '../shared/lock-steps.ts'

interface Saving {
  press: string
  write: [method: string, path: RegExp]
  /** What shows it, and cannot be read after it. */
  read: RegExp
  before: string
  after: string
}

async function setText(page: Page, size: string, screen: { width: number; height: number }) {
  await page.evaluate(
    (fontSize) => Object.assign(document.documentElement.style, { fontSize }),
    size,
  )
  await page.setViewportSize(screen)
}

/** The page goes on showing what was before a write, but not without a word about that. */
async function expectWord(page: Page, lab: Lab, { write, read, ...saving }: Saving) {
  const main = page.getByRole('main')
  const word = page.getByRole('alert').filter({ hasText: 'This may not be the newest' })
  const [method, path] = write
  const sent = page.waitForRequest((one) => one.method() === method && path.test(one.url()))
  const letThrough = holdAnswer(lab, method, path)
  await button(page, saving.press).click()
  await sent
  lab.driver.fault({ method: 'GET', path: read, answer: { status: 500 } })
  letThrough()
  await expect(word).toBeInViewport({ ratio: 1 })
  await expect(main).toContainText(saving.before)
  await expectUsableByEverybody(page)
  await setText(page, '200%', { width: 320, height: 300 })
  await expect(main, 'above a keyboard').toBeInViewport()
  await setText(page, '100%', { width: 390, height: 844 })
  await button(page, 'Try again').press('Enter')
  await expect(main).toContainText(saving.after)
  await expect(word).toBeHidden()
}

test('money and words that were saved are not denied by what was read before them', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  const care = { status: 'completed', priceToman: 600_000 } as const
  const { id, hostUid } = peerCare.addWindow(MARYAM, ELHAM, care)
  peerCare.rate(id, 'seeker', 4, 'Nika came home calm.')
  const fill = (name: string, text: string) =>
    page.getByRole('textbox', { name, exact: true }).fill(text)

  await openJourney(page, lab, ELHAM, '/settings/income')
  await button(page, 'Save SHEBA').click()
  await fill('SHEBA', 'IR06 2960 0000 0010 0324 2000 01')
  await expectWord(page, lab, {
    press: 'Save SHEBA',
    write: ['PUT', /payout-account$/],
    read: /\/me\/income$/,
    before: 'No SHEBA registered yet.',
    after: 'SHEBA ending in 0001',
  })
  await fill('Amount (Toman)', '100000')
  await expectWord(page, lab, {
    press: 'Request',
    write: ['POST', /withdrawals$/],
    read: /\/me\/income$/,
    before: 'Withdrawals100,000 Toman',
    after: 'Withdrawable440,000 Toman',
  })

  await page.goto(`${AREA}&view=host&uid=${hostUid}`)
  await button(page, 'Reply').click()
  await fill('Your reply, once', 'She is welcome.')
  await expectWord(page, lab, {
    press: 'Send reply',
    write: ['POST', /:reply$/],
    read: /\/v1\/hosts\//,
    before: 'Nika came home calm.',
    after: "Host's replyShe is welcome.",
  })
})

test('an old emergency number says so until it is read again by itself, and then no press goes astray', async ({
  page,
  lab,
}) => {
  const number = { sectionKey: 'watch_out', label: 'Seizures', value: '0912 111 0001' }
  lab.driver.child(ELHAM).addItem(number)
  await openJourney(page, lab, ELHAM, '/journey?section=watch_out')
  await expect(page.getByText(number.value)).toBeVisible()
  await button(page, 'Add').click()
  const word = page.getByRole('alert').filter({ hasText: 'This may not be the newest' })
  const items = '**/watch_out/items'
  await page.route(items, (route) => route.abort())
  await leaveFor(page, 61_000)
  await word.waitFor()
  await page.unroute(items)
  const { x = 0, y = 0 } = (await button(page, 'Try again').boundingBox()) ?? {}
  const below = await page.waitForFunction(
    ([left, top]) => {
      const notice = document.querySelector('[role=alert]')
      const isGone = !notice?.checkVisibility({ visibilityProperty: true })
      return isGone && `${document.elementFromPoint(left, top)?.closest('button')?.textContent}`
    },
    [x + 20, y + 20] as const,
  )
  expect(await below.jsonValue()).toBe('undefined')
})

const { free } = EVENTS
const ITS_PAGE = `/rooms/${roomOfPublicEvent(free)}/events/${free}`

for (const [place, address, part, said] of [
  ['its page', ITS_PAGE, 'body', "You're registered"],
  ['its card', '/rooms?tab=events', `[role=article]:has([href="${ITS_PAGE}"])`, 'Registered ✓'],
] as const) {
  test(`who has a seat is not offered it once more on ${place}`, async ({ page, lab }) => {
    await openJourney(page, lab, SARA, address)
    const event = page.locator(part)
    const register = event.getByRole('button', { name: 'Register', exact: true })
    const letThrough = holdAnswer(lab, 'POST', /\/register$/)
    const sent = page.waitForRequest(/\/register$/)
    await register.click()
    await sent
    const path = new RegExp(`/(${free}|events)$`)
    lab.driver.fault({ method: 'GET', path, times: Infinity, answer: { status: 429 } })
    letThrough()
    await expect(event.getByText(said, { exact: true })).toBeVisible()
    await expect(register).toHaveCount(0)
  })
}
