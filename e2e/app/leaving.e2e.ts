import type { Page } from '@playwright/test'
import { EVENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM, SARA } from '../../services/testing/people.ts'
import { holdsNoMedia, watchMedia } from '../calls/media.ts'
import { choose, composer, message, messages, openChat, write } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { expectAt } from '../shared/sign-in-steps.ts'

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })

test.use({ serviceWorkers: 'allow' })

/** All texts that the page still holds anywhere: in its stores and closures, and in what it draws. */
async function textsInMemory(page: Page): Promise<string[]> {
  const protocol = await page.context().newCDPSession(page)
  const chunks: string[] = []
  protocol.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk))
  await protocol.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false })
  await protocol.detach()
  return JSON.parse(chunks.join('')).strings
}

/** All that this browser keeps of the app, the service worker's files by their addresses. */
const storedTexts = (page: Page) =>
  page.evaluate(async () => {
    const files = await Promise.all(
      (await caches.keys()).map(async (name) => (await caches.open(name)).keys()),
    )
    const databases = await indexedDB.databases()
    return [
      ...[localStorage, sessionStorage].flatMap((storage) => Object.entries(storage).flat()),
      ...files.flat().map(({ url }) => url),
      ...databases.map(({ name }) => `database ${name}`),
    ]
  })

const storedToken = (page: Page) => page.evaluate(() => localStorage.getItem('quorel_token') ?? '')

async function signOutHere(page: Page): Promise<void> {
  await page
    .getByRole('main')
    .getByRole('button', { name: /^Sign out/ })
    .click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await expectAt(page, '/login')
}

/** Without a reload: whatever the last person has begun may still be running. */
async function signInHere(page: Page, phone: string): Promise<void> {
  await page.getByRole('button', { name: 'start' }).click()
  await page.getByRole('button', { name: 'accept' }).click()
  await page.getByLabel('Mobile number').fill(phone.slice(3))
  await page.keyboard.press('Enter')
  await page.getByLabel('6-digit code').fill(await page.getByTestId('login-dev-code').innerText())
  await expect(page.getByRole('link', { name: 'Journey' })).toBeVisible()
}

test('nothing of a family is left for the next, wherever it has been', async ({ page, lab }) => {
  test.slow()
  const { driver } = lab
  const { uid } = driver.person(MARYAM)
  const sockets: { isClosed(): boolean }[] = []
  page.on('websocket', (socket) => sockets.push(socket))
  await inLanguage(page, 'en')
  await watchMedia(page)
  await openChat(page, lab, MARYAM, driver.direct(AMIR, MARYAM))
  await composer(page).fill('A zebra in the chat')

  await jumpTo(page, `/rooms/${ROOMS.parents}`)
  await expect(page.getByRole('heading', { name: 'حال خودمان' })).toBeVisible()
  await composer(page).fill('A zebra in the room')
  driver.rooms.at(MARYAM, EVENTS.startable).start()
  await jumpTo(page, `/rooms/${ROOMS.parents}/live/${EVENTS.startable}`)
  await button(page, 'OK').click()
  await button(page, 'Comments').click()
  await page.getByRole('textbox', { name: 'Comment…' }).fill('A zebra on the stage')
  await button(page, 'Close').click()
  await button(page, 'Minimize event').click()

  for (const [path, seen] of [
    ['/journey?view=growth&tab=today', /^Today with/],
    ['/planner', 'Plan'],
    ['/journey?area=lumeth&view=windows', 'Care windows'],
    ['/settings/income', 'Income'],
  ] as const) {
    await jumpTo(page, path)
    await expect(page.getByRole('heading', { name: seen }).first()).toBeVisible()
  }
  await jumpTo(page, '/journey?section=medication')
  await expect(page.getByText('Risperidone')).toBeVisible()
  await jumpTo(page, '/support')
  await button(page, 'New ticket').click()
  await page.getByLabel('Subject').fill('A zebra at the gate')
  await jumpTo(page, '/settings')
  const token = await storedToken(page)
  await signOutHere(page)

  await holdsNoMedia(page)
  await expect.poll(() => sockets.filter((socket) => !socket.isClosed())).toEqual([])
  expect(driver.liveRefreshTokens(MARYAM)).toEqual([])
  const stored = await storedTexts(page)
  expect(stored.filter((text) => text.includes(uid) || text.includes('zebra'))).toEqual([])
  expect(stored).not.toContain(token)

  // The next one is in the same room, and comes without a reload.
  await signInHere(page, ELHAM)
  await jumpTo(page, `/rooms/${ROOMS.parents}`)
  await expect(composer(page)).toHaveValue('')
  await jumpTo(page, '/support')
  await button(page, 'New ticket').click()
  await expect(page.getByLabel('Subject')).toHaveValue('')
  const held = await textsInMemory(page)
  expect(held.includes(await storedToken(page)), 'what is there is found').toBe(true)
  const hers = ['zebra', 'Risperidone', token]
  expect(held.filter((text) => hers.some((word) => text.includes(word)))).toEqual([])
})

test('nothing that somebody began goes on in the name of the next', async ({ page, lab }) => {
  const { driver } = lab
  const withSara = driver.direct(MARYAM, SARA)
  for (const text of ['The first', 'The second', 'The third']) driver.as(SARA).send(withSara, text)
  await inLanguage(page, 'en')
  await openChat(page, lab, MARYAM, withSara)

  const report = heldAnswer()
  driver.fault({ path: '/reports', delay: report.delay })
  await page.getByTitle('Conversation details').click()
  await button(page, /^Report /).click()
  await page.getByRole('radio').first().check()
  await page.getByRole('checkbox').check()
  await button(page, 'Submit report').click()
  await jumpTo(page, '/')
  await jumpTo(page, `/chat/${encodeURIComponent(withSara)}`)

  await choose(page, 'The first', 'Forward')
  for (const text of ['The second', 'The third']) {
    await message(page, text).getByRole('button', { name: 'Select message' }).click()
  }
  await button(page, 'Forward selected messages').click()
  driver.fault({ event: 'chat:append', lose: 'request' })
  await page.getByRole('dialog').getByRole('button', { name: /^امیر/ }).click()
  await jumpTo(page, '/settings')
  await signOutHere(page)

  await signInHere(page, AMIR)
  const answered = page.waitForResponse('**/reports')
  report.arrive()
  await answered
  await page.clock.fastForward(15_000)
  await jumpTo(page, `/chat/${encodeURIComponent(driver.direct(MARYAM, AMIR))}`)
  // Until the chat is there, the only field is the search of the list.
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible()
  await write(page, 'Good evening')
  await expect(messages(page).getByText('Good evening')).toBeVisible()
  await expect(messages(page).getByText('The second')).toBeHidden()
  await jumpTo(page, '/settings')
  await button(page, /^Blocked users/).click()
  await expect(page.getByText('No blocked users')).toBeVisible()
})

test('no device stays open on the stage, whichever way one leaves it', async ({ page, lab }) => {
  const stage = `/rooms/${ROOMS.parents}/live/${EVENTS.startable}`
  const { rooms } = lab.driver
  rooms.at(MARYAM, EVENTS.startable).start()
  await inLanguage(page, 'en')
  await watchMedia(page)
  await signedIn(page, lab, ELHAM)
  await page.goto(stage)
  const speak = async () => {
    await expect(page.getByRole('region', { name: 'Stage' }).getByText('You')).toBeVisible()
    await button(page, 'Mic off').click()
    await expect.poll(() => rooms.guest(ELHAM, EVENTS.startable).microphone).toBe('on')
  }
  await button(page, 'OK').click()
  await speak()

  await jumpTo(page, '/practitioner?apc=practitioner')
  await expect(page.getByRole('heading', { name: 'Clients' })).toBeVisible()
  await holdsNoMedia(page)

  await jumpTo(page, `${stage}?apc=family`)
  await speak()
  const tab = await page.context().newPage()
  await tab.goto('/settings')
  await signOutHere(tab)
  await expectAt(page, '/login')
  await holdsNoMedia(page)
})
