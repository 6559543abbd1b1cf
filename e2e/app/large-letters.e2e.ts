import type { Locator, Page } from '@playwright/test'
import { AMIR, ELHAM, MARYAM, NEIGHBOURS } from '../../services/testing/people.ts'
import { answer, atPhone, callButton, hangUp, ringOf } from '../calls/steps.ts'
import { AREA, screenOf } from '../peer-care/peer-steps.ts'
import { choose, composer } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'
import { openPhoneStep } from '../shared/sign-in-steps.ts'
import { seededAddress } from './addresses.ts'
import { crampedOn } from './crampedness.ts'
import { faultsOf, watchForFaults } from './page-faults.ts'

const SCREENS = {
  'letters twice as large on a small phone': { width: 320, height: 640, letters: 32 },
  'a phone held sideways': { width: 667, height: 375, letters: 16 },
}
type Screen = (typeof SCREENS)[keyof typeof SCREENS]

const PLACES = {
  'a family': {
    phone: MARYAM,
    persona: 'family',
    patterns: [
      '/',
      '/chat/:conversationId',
      '/rooms',
      '/rooms/:roomId',
      '/rooms/:roomId/details',
      '/rooms/:roomId/events/:eventId',
      '/rooms/:roomId/manage',
      '/journey',
      '/journey/growth',
      '/planner',
      '/settings',
      '/settings?sheet=profile',
      '/settings/income',
      '/settings/centres',
      '/settings/delete',
      '/support',
    ],
  },
  'a practitioner': {
    phone: ELHAM,
    persona: 'practitioner',
    patterns: [
      '/practitioner',
      '/practitioner/tasks',
      '/practitioner/clients/:profileId',
      '/practitioner/clients/:profileId?tab=branch&branch=motor&node=motor_3',
      '/practitioner/clinic',
      '/practitioner/more',
      '/practitioner/settings',
    ],
  },
} as const

/** As the browser's own setting does it, which every page of theirs follows. */
async function readOn(page: Page, { letters, ...size }: Screen): Promise<void> {
  await page.setViewportSize(size)
  const browser = await page.context().newCDPSession(page)
  await browser.send('Page.setFontSizes', { fontSizes: { standard: letters } })
}

for (const [how, screen] of Object.entries(SCREENS)) {
  for (const [who, { phone, persona, patterns }] of Object.entries(PLACES)) {
    test(`${who} can read and press everything: ${how}`, async ({ page, lab }) => {
      test.slow()
      lab.configure({ switches: { rooms: true, skills: true, familyMembers: true, lumeth: true } })
      await readOn(page, screen)
      await watchForFaults(page)
      await signedIn(page, lab, phone, persona)
      await page.goto('/')
      await faultsOf(page)
      for (const pattern of patterns) {
        await jumpTo(page, seededAddress(pattern, lab))
        const faults = (await faultsOf(page)) ?? []
        expect.soft([...faults, ...(await crampedOn(page))], pattern).toEqual([])
      }
    })
  }

  test(`a call can be answered and ended at once, and a voice note recorded: ${how}`, async ({
    page,
    lab,
  }) => {
    await readOn(page, screen)
    const isThere = async (name: string) =>
      expect(page.getByRole('button', { name, exact: true })).toBeInViewport({ ratio: 1 })
    const amir = lab.driver.onPhone(AMIR)
    const [direct, group] = [lab.driver.direct(MARYAM, AMIR), lab.driver.group('همراهان نیکا')]
    await atPhone(page, lab, MARYAM, direct)
    for (const [chat, kind] of [
      [direct, 'audio'],
      [group, 'video'],
    ] as const) {
      const { callId, roomId } = amir.place(chat, kind)
      await expect(ringOf(page)).toBeVisible()
      await isThere('Decline call')
      await isThere('Accept call')
      await answer(page)
      lab.driver.enterRoom(AMIR, roomId)
      await isThere('End call')
      if (kind === 'video') {
        await page.getByRole('button', { name: 'Minimize call' }).click()
        const bar = page.getByRole('button', { name: 'Tap to return' })
        await expect(bar).toBeVisible()
        expect.soft(await crampedOn(page), 'a minimised call').toEqual([])
        await bar.click()
      }
      if (kind === 'audio') {
        amir.askForVideo(callId)
        await expect(page.getByRole('button', { name: 'Not now' })).toBeVisible()
        await isThere('End call')
        expect(await crampedOn(page)).toEqual([])
      }
      await hangUp(page)
      await page.getByRole('button', { name: 'Back to chat' }).click()
      if (lab.driver.callIn(chat)) amir.hangUp(callId)
    }

    await jumpTo(page, `/chat/${group}`)
    await page.getByRole('button', { name: 'Record voice' }).click()
    const stop = page.getByRole('button', { name: 'Stop recording' })
    await expect(stop).toBeVisible()
    expect.soft(await crampedOn(page), 'a group, and a voice note').toEqual([])
    await stop.click()
    await expect(page.getByRole('button', { name: 'Send', exact: true })).toBeVisible()
    expect.soft(await crampedOn(page), 'a voice note that waits').toEqual([])
    await page.getByRole('button', { name: 'Discard' }).click()
    await choose(page, 'سه تا را پشت هم', 'Reply')
    await composer(page).fill('He threw all of the rings by himself today. '.repeat(5))
    await isThere('Send message')

    await jumpTo(page, '/')
    await expect(page.getByRole('list', { name: 'Chats' })).toBeVisible()
    expect(await crampedOn(page), 'the chats').toEqual([])
  })
}

test('the places beside a page are named whole with letters twice as large', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  await readOn(page, { width: 1280, height: 800, letters: 32 })
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  const places = page.getByRole('navigation', { name: 'Primary' }).getByRole('link')
  await expect(places.getByText('Settings')).toBeVisible()
  const cut = await places.evaluateAll((links) =>
    links.filter((link) => {
      const name = document.createRange()
      name.selectNodeContents(link)
      return name.getBoundingClientRect().width > link.clientWidth
    }),
  )
  expect(cut).toHaveLength(0)
})

test('with letters twice as large, a family reads until when care lasts, and how its call stands', async ({
  page,
  lab,
}) => {
  const isCut = (line: Locator) =>
    line.evaluate(
      // Letters reach a little beyond their line.
      (it) => it.scrollWidth > it.clientWidth || it.scrollHeight > it.clientHeight * 1.3,
    )
  const { id } = lab.driver.peerCare.addWindow(MARYAM, NEIGHBOURS.SHIRIN, { status: 'confirmed' })
  await readOn(page, { width: 320, height: 740, letters: 32 })
  await atPhone(page, lab, MARYAM, lab.driver.direct(MARYAM, AMIR))
  lab.driver.fault({ path: '/calls/invite', delay: new Promise(() => {}) })
  await callButton(page, 'voice').click()
  expect.soft(await isCut(page.getByText('Ringing…')), 'the call').toBe(false)

  for (const assistantShell of [false, true]) {
    lab.configure({ switches: { skills: true, lumeth: true, assistantShell } })
    await page.goto(screenOf(id))
    const hours = page.getByText(/\d\d:\d\d–\d\d:\d\d$/)
    expect.soft(await isCut(hours), `the care, ${assistantShell}`).toBe(false)
  }
})

test('with letters twice as large, a host can say no, a ticket its subject, and an entry who made it', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { rooms: true, lumeth: true } })
  await readOn(page, SCREENS['letters twice as large on a small phone'])
  await signedIn(page, lab, MARYAM)
  await page.goto('/support')
  await page.getByRole('button', { name: /^#\d+/ }).first().press('Enter')
  await expect(page.getByRole('log')).toBeVisible()
  expect.soft(await crampedOn(page)).toEqual([])

  await jumpTo(page, seededAddress('/rooms/:roomId/manage', lab))
  await page.getByRole('button', { name: /^تاریخچه/ }).press('Enter')
  await page
    .getByRole('main')
    .getByRole('button', { name: /کاویانی/ })
    .first()
    .press('Enter')
  const labels = page.getByRole('dialog').getByRole('term')
  await expect(labels.first()).toBeVisible()
  const cut = (all: Element[]) => all.filter((one) => one.scrollWidth > one.clientWidth).length
  expect.soft(await labels.evaluateAll(cut)).toBe(0)

  await inLanguage(page, 'en')
  await page.goto(`${AREA}&view=hostForm`)
  const no = page.getByRole('radio', { name: 'I cannot handle' })
  await expect(no.first()).toBeVisible()
  const right = await no.evaluateAll((all) => all.map((one) => one.getBoundingClientRect().right))
  expect(Math.max(...right)).toBeLessThan(320)
})

test('a sheet with buttons at its foot leaves room to read on a phone held sideways', async ({
  page,
  lab,
}) => {
  const screen = SCREENS['a phone held sideways']
  await readOn(page, screen)
  await signedIn(page, lab, MARYAM)
  const [branch, node] = ['expressive_language', 'expressive_language_5']
  await page.goto(`/journey?view=growth&tab=branch&branch=${branch}&node=${node}`)
  const text = page.getByTestId('step-sheet').getByText('یعنی چه')
  const room = await text.evaluate((it) => {
    let frame = it.parentElement
    while (frame && frame.scrollHeight <= frame.clientHeight + 1) frame = frame.parentElement
    return frame?.clientHeight
  })
  expect(room).toBeGreaterThan(screen.height * 0.75)
})

test('a page with buttons at its foot is read before they are pressed on a phone held sideways', async ({
  page,
  lab,
}) => {
  await readOn(page, SCREENS['a phone held sideways'])
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings/delete')
  const goOn = page.getByRole('button', { name: 'ادامه' })
  await goOn.waitFor()
  await expect(goOn).not.toBeInViewport()
  await goOn.click()
  await expect(goOn).toBeHidden()
})

for (const width of [320, 360]) {
  test(`a phone number is read whole with letters twice as large, ${width} px wide`, async ({
    page,
  }) => {
    await readOn(page, { width, height: 740, letters: 32 })
    await openPhoneStep(page)
    const field = page.getByRole('textbox')
    for (const number of ['', '9121119001', '+989121119001', '00989121119001']) {
      await field.fill(number)
      const cut = await field.evaluate((input: HTMLInputElement) => {
        // Nothing tells how wide a placeholder is.
        input.value ||= input.placeholder
        return input.scrollWidth - input.clientWidth
      })
      expect(cut, number).toBeLessThanOrEqual(0)
      await expect(field).toBeInViewport({ ratio: 1 })
    }
  })
}
