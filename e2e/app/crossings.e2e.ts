import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { holdsNoMedia } from '../calls/media.ts'
import {
  answer,
  atPhone,
  callOf,
  hangUp,
  hearEachOther,
  keepSummary,
  placeCall,
} from '../calls/steps.ts'
import { deviceOf, withPushService } from '../push/worker-steps.ts'
import { expect, test } from '../shared/fixtures.ts'
import { expectAt } from '../shared/sign-in-steps.ts'

test.use({ serviceWorkers: 'allow', permissions: ['notifications', 'microphone', 'camera'] })

test('a call goes on behind the page of a tapped notification, and in the other home', async ({
  page,
  lab,
  openDevice,
}) => {
  test.slow()
  const chat = lab.driver.direct(ELHAM, MARYAM)
  await withPushService(page)
  const [other] = await Promise.all([
    openDevice().then((device) => atPhone(device, lab, MARYAM, chat)),
    atPhone(page, lab, ELHAM, chat),
  ])
  const device = await deviceOf(page, lab, ELHAM)
  await placeCall(page)
  await answer(other)
  await hearEachOther(page, other)

  const backToCall = page.getByRole('button', { name: /^Voice call.*return$/ })
  for (const { url, apc, leadsTo } of [
    // An address of an earlier version leads there through a page without a layout.
    { url: '/journey/growth/3', apc: 'family', leadsTo: '/journey' },
    { url: '/practitioner/tasks', apc: 'practitioner', leadsTo: '/practitioner/tasks' },
    // And this one ends at such a page.
    { url: '/no/such/page', apc: 'family', leadsTo: '/no/such/page' },
  ] as const) {
    const data = { type: 'medication.reminder_due', url, apc }
    lab.driver.sendPush(ELHAM, { title: 'Quorel', body: 'Have a look', tag: apc, data })
    await device.deliver()
    await device.tap()
    await expectAt(page, leadsTo)
    await expect(backToCall).toBeVisible()
    await hearEachOther(page, other)
    await backToCall.click()
    await expect(callOf(page)).toBeVisible()
  }

  const summary = await keepSummary(page)
  await hangUp(other)
  await summary.getByRole('button', { name: 'Back to chat' }).click()
  await expectAt(page, `/chat/${chat}`)
  await holdsNoMedia(page)
})
