import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { EVENTS, PARENTS, ROOMS, roomOfPublicEvent } from '../../services/rooms/seed/ids.ts'
import { ELHAM, MARYAM, PARVIN, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { press as tap } from './steps.ts'

const ROOM = ROOMS.parents

const row = (page: Page, name: string | RegExp) =>
  page.getByRole('main').getByRole('button', { name })
const sheet = (page: Page) => page.locator('[data-slot="sheet-content"][data-state="open"]').last()
const inSheet = (page: Page, name: string) => sheet(page).getByRole('button', { name, exact: true })
const says = (page: Page, text: string) => expect(page.getByText(text).first()).toBeVisible()

async function press(page: Page, name: string | RegExp, ...inSheets: string[]): Promise<void> {
  await row(page, name).press('Enter')
  for (const next of inSheets) await inSheet(page, next).press('Enter')
}

async function open(page: Page, lab: Lab, phone: string, path: string, room = ROOM): Promise<void> {
  await inLanguage(page, 'en')
  await signedIn(page, lab, phone)
  await page.goto(`/rooms/${room}/${path}`)
}

test('a formal warning goes out once, and one that the connection has doubled is pointed out', async ({
  page,
  lab,
}) => {
  const host = lab.driver.rooms.staff(MARYAM, ROOM)
  const warningsOf = (name: string) => host.members(name).members[0]?.warningCount
  const note = () => sheet(page).getByRole('textbox')
  const warnings: string[] = []
  page.on('request', (sent) => sent.url().endsWith('/warn') && warnings.push(sent.url()))
  await open(page, lab, MARYAM, 'manage')
  await press(page, /^Members/)
  await press(page, 'بابک', 'Send warning')
  await note().fill('Please be kind.')
  await page.mouse.click(195, 20)
  await expect(note()).toHaveValue('Please be kind.')

  await page.getByRole('radio', { name: 'Harassment' }).press('Space')
  lab.driver.fault({ path: '/warn', lose: 'request' })
  await inSheet(page, 'Send warning').press('Enter')
  await expect(sheet(page).getByRole('alert')).toContainText("We can't tell yet")
  await expectUsableByEverybody(page, '[role="dialog"]')
  await inSheet(page, 'Send warning').press('Enter')
  await expect(inSheet(page, 'Send warning')).toBeEnabled()
  await page.keyboard.press('Escape')
  await press(page, 'بابک', 'Send warning')
  await expect(note()).toHaveValue('Please be kind.')
  await expect(note()).not.toBeEditable()
  expect(warnings).toHaveLength(1)
  // By then it can no longer arrive.
  await page.clock.fastForward(125_000)
  await expect(sheet(page).getByRole('alert')).toContainText("That didn't go through")
  await inSheet(page, 'Send warning').press('Enter')
  await says(page, 'Warning sent')
  expect(warningsOf('بابک')).toBe(1)

  // Its answer is lost, and so is the first look at what became of it. By then the sheet is closed.
  await press(page, 'پروین', 'Send warning')
  await expect(note()).toHaveValue('')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/warn', delay, lose: 'answer' })
  const asked = page.waitForRequest(/warn$/)
  await inSheet(page, 'Send warning').press('Enter')
  await asked
  lab.driver.fault({ path: '/audit', answer: { status: 500 } })
  const looked = page.waitForResponse(/audit$/)
  await page.keyboard.press('Escape')
  arrive()
  await looked
  await expect(row(page, 'پروین')).not.toContainText('previous warnings')
  await page.clock.fastForward(3000)
  await expect(row(page, 'پروین')).toContainText('1 previous warnings')

  lab.driver.fault({ path: '/warn', lose: 'connection' })
  await press(page, 'لیلا', 'Send warning')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  await inSheet(page, 'Send warning').press('Enter')
  await says(page, 'was stored twice')
  expect(warningsOf('لیلا')).toBe(2)
})

test('what the team did is never denied because the browser has asked twice', async ({
  page,
  lab,
}) => {
  const { rooms } = lab.driver
  await open(page, lab, MARYAM, 'manage')
  await press(page, /^Members/)
  const cut = (path: RegExp) => lab.driver.fault({ path, lose: 'connection' })

  cut(/\/remove$/)
  await press(page, 'شیرین', 'Remove from room', 'Remove from room')
  await says(page, 'Removed from room')
  cut(/\/ban$/)
  await press(page, 'لیلا', 'Ban from room')
  await page.getByRole('radio', { name: 'Spam' }).press('Space')
  await inSheet(page, 'Ban from room').press('Enter')
  await says(page, 'Banned from this room')
  expect(rooms.standing(PARENTS.leila, ROOM)).toMatchObject({ banReason: 'spam', isMember: false })
  lab.driver.fault({ path: /\/roles\//, lose: 'answer' })
  await press(page, 'امیر', 'Remove role')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove role' }).press('Enter')
  await says(page, 'Role removed')
  await expect(page.getByText("That didn't go through")).toHaveCount(0)

  // A colleague is quicker, and it is their deed.
  await press(page, 'کامران', 'Remove from room')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  rooms.staff(ELHAM, ROOM).remove(PARENTS.kamran)
  await inSheet(page, 'Remove from room').press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText("That didn't go through")
})

test('whoever leaves a room from its details has left it, though the browser asks twice', async ({
  page,
  lab,
}) => {
  await open(page, lab, PARVIN, 'details')
  lab.driver.fault({ path: '/leave', lose: 'connection' })
  await press(page, 'Leave room', 'Leave Room')
  await says(page, 'You left the Room')
  await expect(page).toHaveURL('/rooms')
  expect(lab.driver.rooms.standing(PARVIN, ROOM).isMember).toBe(false)
})

test('whoever has paid for a seat is not sent to the bank again while it may still come', async ({
  page,
  lab,
}) => {
  const { bank } = lab.driver
  const registrations: string[] = []
  await open(page, lab, SARA, `events/${EVENTS.paid}`, roomOfPublicEvent(EVENTS.paid))
  await tap(page, /^Register ·/, 'Pay & register')
  lab.driver.fault({ path: /\/register$/, lose: 'request' })
  await tap(page, 'Pay')
  await expect(page.getByTestId('payment-return-sheet')).toContainText("isn't confirmed yet")
  await tap(page, 'OK')
  page.on('request', (sent) => sent.url().endsWith('/register') && registrations.push(sent.url()))
  await tap(page, /^Register ·/, 'Pay & register')
  await says(page, "We can't tell yet")
  expect(registrations).toEqual([])
  // By then it can no longer arrive.
  await page.clock.fastForward(125_000)
  await says(page, "Registration didn't go through")
  await tap(page, /^Register ·/, 'Pay & register')
  await expect(page.getByTestId('registration-card')).toContainText("You're registered")
  expect(bank.ordersOf(SARA)).toHaveLength(1)
})
