import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { setPin } from '../shared/lock-steps.ts'
import { holdsNoMedia } from './media.ts'
import { answer, atPhone, callOf, hangUp, ringOf } from './steps.ts'

test('a locked app hides who calls, and a call whose screen cannot be fetched can still be left', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  await page.route('**/CallScreen-*.js', (route) => route.abort())
  await atPhone(page, lab, MARYAM, chat)
  await setPin(page, '2580')
  lab.driver.ringFor(300_000)
  lab.driver.onPhone(AMIR).place(chat)
  await expect(ringOf(page)).toBeVisible()

  const asksForScreen = page.waitForRequest('**/CallScreen-*.js')
  await page.reload()
  await asksForScreen
  await expect(page.getByRole('dialog', { name: /locked/ })).toBeVisible()
  await expect(page.locator('[aria-label^="Incoming"]')).toHaveCount(0)
  await expect(page.getByText('Incoming call — unlock to answer')).toBeVisible()
  await page.keyboard.type('2580')

  await answer(page)
  await expect(callOf(page)).toContainText('Connecting…')
  await hangUp(page)
  await expect.poll(() => lab.driver.callIn(chat)).toBeNull()
  await holdsNoMedia(page)
})
