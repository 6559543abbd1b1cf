import type { Page, Request } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM, NEIGHBOURS } from '../../services/testing/people.ts'
import { button, holdAnswer, openJourney } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { AREA, pickDay, press, said, screenOf, sentTo } from './peer-steps.ts'

const { SHIRIN } = NEIGHBOURS

/** Presses it, and returns what the service is to get only once the page has given it up. */
async function sendInVain(page: Page, lab: Lab, path: string, name: string): Promise<Request> {
  lab.driver.fault({ method: 'POST', path, answer: { status: 504 } })
  const request = page.waitForRequest((one) => one.method() === 'POST' && one.url().endsWith(path))
  await press(page, name)
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  return request
}

test('money that is on its way is not asked for again, and a double is pointed out', async ({
  page,
  lab,
}) => {
  const requests = sentTo(page, /^POST .*withdrawals$/)
  const amount = page.getByRole('textbox', { name: 'Amount (Toman)' })
  const rows = page.getByRole('region', { name: 'Withdrawals' }).getByRole('listitem')
  await openJourney(page, lab, MARYAM, '/settings')
  await page.getByRole('button', { name: /^Income/ }).click()
  await press(page, 'Request')
  await expect(page.getByRole('alert')).toHaveText('Enter an amount.')
  await amount.fill('100,000')
  await expect(page.getByRole('alert')).toHaveCount(0)
  const arrive = holdAnswer(lab, 'POST', /withdrawals$/)
  await press(page, 'Request')
  await button(page, 'Back').click()
  await page.getByRole('button', { name: /^Income/ }).click()
  await expect(amount).toHaveValue('100,000')
  await expect(amount).not.toBeEditable()
  await expect(button(page, 'Requesting…')).toBeDisabled()
  arrive()
  await expect(said(page, 'Requested. Quorel will pay it to your SHEBA.')).toBeVisible()
  await expect(amount).toHaveValue('')
  await expect(rows).toHaveCount(3)
  expect(requests).toHaveLength(1)

  // The browser asks once more by itself: first with enough on the account, then with too little.
  const support = button(page, 'Write to support')
  await expect(support).toHaveCount(0)
  await amount.fill('120000')
  lab.driver.fault({ method: 'POST', path: /withdrawals$/, lose: 'connection' })
  await press(page, 'Request')
  await expect(rows).toHaveCount(5)
  await expect(page.getByText(/^Two withdrawals of 120,000 Toman/)).toBeVisible()
  await expectUsableByEverybody(page)
  await amount.fill('200000')
  lab.driver.fault({ method: 'POST', path: /withdrawals$/, lose: 'connection' })
  await press(page, 'Request')
  await expect(rows).toHaveCount(6)
  await expect(amount).toHaveValue('')
  await expect(page.getByRole('alert')).toHaveCount(0)
  await support.click()
  await expect(page).toHaveURL(/\/support/)
})

test('no money is asked for while nobody can tell which account it would go to', async ({
  page,
  lab,
}) => {
  const account = { method: 'PUT', path: '/payout-account', answer: { status: 504 } }
  await openJourney(page, lab, MARYAM, '/settings/income')
  await press(page, 'Change')
  await page.getByRole('textbox', { name: 'SHEBA' }).fill('IR062960000000100324200001')
  lab.driver.fault(account)
  await press(page, 'Save SHEBA')
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  await expect(button(page, 'Request')).toBeDisabled()
  await expect(button(page, 'Back').last(), 'which would hide how it ends').toBeDisabled()
  await page.clock.fastForward(121_000)
  await expect(page.getByRole('alert')).toHaveText('Not saved. Nothing changed.')
  await expect(button(page, 'Request')).toBeEnabled()
})

test('a refusal of what the browser has repeated by itself hides no success', async ({
  page,
  lab,
  openDevice,
}) => {
  const { peerCare, fault } = lab.driver
  peerCare.clearWindows()
  const uid = peerCare.host(SHIRIN, { availability: { maxHours: 4 } })
  await openJourney(page, lab, MARYAM, `${AREA}&view=careRequest&uid=${uid}`)
  await press(page, 'Send request')
  await expect(page.getByRole('alert')).toHaveText('Pick a date.')
  await pickDay(page, '2')
  await expect(page.getByRole('alert')).toHaveCount(0)
  fault({ method: 'POST', path: '/care-windows', lose: 'connection' })
  await press(page, 'Send request')
  await expect(page.getByTestId('care-window-status')).toContainText('Requested')

  const host = await openDevice()
  const { id } = peerCare.windowsOf(MARYAM)[0] ?? { id: '' }
  await openJourney(host, lab, SHIRIN, screenOf(id))
  fault({ path: /:accept$/, lose: 'connection' })
  await press(host, 'Accept')
  await expect(host.getByTestId('care-window-status')).toContainText('Awaiting payment')
  await expect(host.getByText('Nothing changed')).toHaveCount(0)

  const old = peerCare.addWindow(ELHAM, SHIRIN, { status: 'completed' })
  peerCare.rate(old.id, 'seeker', 4, 'He came home calm.')
  await jumpTo(host, `${AREA}&view=host&uid=${uid}`)
  await press(host, 'Reply')
  await host.getByRole('textbox').fill('He is welcome.')
  fault({ path: /:reply$/, lose: 'connection' })
  await press(host, 'Send reply')
  await expect(host.getByRole('article')).toContainText("Host's replyHe is welcome.")
  await expect(said(host, 'Saved.')).toBeVisible()
  await expect(host.getByRole('textbox')).toHaveCount(0)
})

test('a report that is refused once its sheet is closed is told, and still there', async ({
  page,
  lab,
}) => {
  const { peerCare, fault, ticketsOf } = lab.driver
  const { id } = peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  const sheet = page.getByRole('dialog')
  const open = button(page, 'Something gone wrong?')
  const report = { method: 'POST', path: '/support/tickets' }
  await openJourney(page, lab, ELHAM, screenOf(id))
  await open.click()
  await button(page, 'I am worried about the child').click()
  await sheet.getByRole('textbox').fill('He sounds tired')
  const refusal = heldAnswer()
  fault({ ...report, delay: refusal.delay, answer: { status: 400 } })
  await press(page, 'Send to support')
  await expect(button(page, 'Sending…')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(sheet).toHaveCount(0)
  refusal.arrive()
  await expect(page.getByRole('alert')).toContainText('Not sent.')
  await jumpTo(page, '/settings')
  await expect(open).toBeHidden()
  await jumpTo(page, screenOf(id))
  await expect(page.getByRole('alert'), 'until somebody has read it there').toContainText(
    'I am worried about the child: Not sent.',
  )
  await open.click()
  await expect(sheet.getByRole('textbox')).toHaveValue('He sounds tired')
  await expectUsableByEverybody(page)

  // Elsewhere in the app a notice tells it, and leads back.
  const second = heldAnswer()
  fault({ ...report, delay: second.delay, answer: { status: 400 } })
  await press(page, 'Send to support')
  await expect(button(page, 'Sending…')).toBeVisible()
  await page.keyboard.press('Escape')
  await jumpTo(page, '/settings')
  await expect(open).toBeHidden()
  second.arrive()
  await button(page, 'Open').click()
  await expect(page.getByRole('alert')).toBeInViewport()
  await open.click()
  await expect(sheet.getByRole('textbox')).toHaveValue('He sounds tired')
  await press(page, 'Close')
  await expect(page.getByRole('alert'), 'given up').toHaveCount(0)
  expect(ticketsOf(ELHAM)).toHaveLength(0)
})

test('what was added to a report is not taken for sent when its first part is found', async ({
  page,
  lab,
}) => {
  const { id } = lab.driver.peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  const sheet = page.getByRole('dialog')
  await openJourney(page, lab, ELHAM, screenOf(id))
  await button(page, 'Something gone wrong?').click()
  await button(page, 'I am worried about the child').click()
  const first = await sendInVain(page, lab, '/support/tickets', 'Send to support')
  await sheet.getByRole('textbox').fill('He is bleeding')
  await page.request.fetch(first)
  await page.clock.fastForward(3000)
  await expect(sheet.getByRole('alert')).toContainText('What you sent before has arrived.')
  await expect(sheet.getByRole('textbox')).toHaveValue('He is bleeding')
  await expectUsableByEverybody(page)
  await press(page, 'Send to support')
  await expect(sheet).toContainText('Support has it')
  expect(lab.driver.ticketsOf(ELHAM).map(({ texts }) => texts)).toEqual([
    ['I am worried about the child\n\nHe is bleeding'],
    ['I am worried about the child'],
  ])
})

test('a family whose request was lost can ask another host, and reads which one it was', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  peerCare.clearWindows()
  const hosts = [SHIRIN, ELHAM].map((one) => peerCare.host(one, { availability: { maxHours: 4 } }))
  const requestTo = (uid = '') => `${AREA}&view=careRequest&uid=${uid}`
  await page.setViewportSize({ width: 320, height: 700 })
  await openJourney(page, lab, MARYAM, requestTo(hosts[0]))
  await pickDay(page, '2')
  const hour = page.getByRole('combobox', { name: 'Start · hour' })
  expect((await hour.boundingBox())?.width, 'for two digits').toBeGreaterThan(80)
  await sendInVain(page, lab, '/care-windows', 'Send request')
  await jumpTo(page, requestTo(hosts[1]))
  await expect(page.getByRole('alert')).toHaveCount(0)
  await pickDay(page, '2')
  await page.clock.fastForward(121_000)
  await expect(page.getByText(/^Request care from .+: Not sent\. Nothing changed\.$/)).toBeVisible()
  await button(page, 'Open').click()
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 })
  await jumpTo(page, requestTo(hosts[1]))
  await expect(page.getByRole('alert')).toHaveCount(0)

  // This one arrives late, and its host has declined by then.
  const late = await sendInVain(page, lab, '/care-windows', 'Send request')
  await page.request.fetch(late)
  const [window] = peerCare.windowsOf(MARYAM)
  peerCare.changeWindow(window?.id ?? '', { status: 'declined' })
  await page.clock.fastForward(3000)
  await expect(page.getByTestId('care-window-status')).toContainText('Declined')
})
