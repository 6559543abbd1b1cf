import type { Locator } from '@playwright/test'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { expect, test } from '../shared/fixtures.ts'
import { enterOnFocus } from '../shared/late-enter.ts'
import { atPhone, callOf, keepSummary, ringOf } from './steps.ts'

// Where there is a keyboard, Enter sends.
test.use({ viewport: { width: 1280, height: 800 }, hasTouch: false })

test('a key that is held, or comes too late, sends nothing and calls nobody', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const amir = lab.driver.onPhone(AMIR)
  await atPhone(page, lab, MARYAM, chat)
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('Half a sen')

  async function hold(control: Locator) {
    await expect(control).toBeEnabled()
    await control.focus()
    for (const _ of 'held') await page.keyboard.down('Enter')
    await page.keyboard.up('Enter')
  }
  const keyIn = (surface: Locator, name: string) => surface.getByRole('button', { name })

  amir.place(chat)
  await page.emulateMedia({ forcedColors: 'active' })
  const edge = keyIn(ringOf(page), 'Accept call').locator('span').first()
  await expect(edge, 'a key where colours say nothing').toHaveCSS('outline-style', 'solid')
  await page.emulateMedia({ forcedColors: 'none' })
  await hold(keyIn(ringOf(page), 'Decline call'))
  await expect(ringOf(page)).toBeHidden()
  await expect(field).toHaveValue('Half a sen')

  let letThrough = () => {}
  const delay = new Promise<void>((resolve) => {
    letThrough = resolve
  })
  lab.driver.fault({ path: /accept$/, delay })
  const { callId } = amir.place(chat)
  await hold(keyIn(ringOf(page), 'Accept call'))
  const note = page.getByRole('status').filter({ hasText: 'Connecting…' })
  await expect(note).toBeVisible()
  expect((await note.boundingBox())?.height, 'in one line').toBeLessThan(70)
  letThrough()
  await expect(callOf(page)).toBeVisible()
  const lateEnter = await enterOnFocus(page)
  amir.hangUp(callId)
  await lateEnter.isPressed()
  await expect(field).toHaveValue('Half a sen')

  await test.step('a voice note ends with the ring that is answered, and is kept', async () => {
    await field.fill('')
    await keyIn(page.locator('body'), 'Record voice').click()
    await expect(keyIn(page.locator('body'), 'Stop recording')).toBeFocused()
    amir.place(chat)
    await hold(keyIn(ringOf(page), 'Accept call'))
    await expect(callOf(page).getByText('In call')).toBeFocused()
    await expect(page.getByText('Voice message ready')).toBeAttached()
  })
  const summary = await keepSummary(page)
  await hold(keyIn(callOf(page), 'End call'))
  await expect(summary.getByRole('heading')).toBeFocused()
  // In the middle of a sentence that was meant for the page below.
  await page.keyboard.type(' b')
  await page.keyboard.press('Enter')
  await expect(summary).toBeVisible()
})
