import { expect, test } from 'vitest'
import { createPresses } from '#core/writes/testing/press.ts'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { createPractitionerCareClient } from '../api/clients.ts'
import { httpOnLab } from '../testing/http-on-lab.ts'
import { stopping } from './stop-working.ts'

/** Elham, who is connected to Nika twice. */
function scene({ hasUnlistedAccess = false } = {}) {
  const clock = createFakeClock()
  const lab = createLab({ clock })
  const { driver } = lab
  const { childRef } = driver.care.connect(ELHAM, MARYAM)
  const http = httpOnLab(lab, clock, ELHAM, 'practitioner')
  const api = createPractitionerCareClient(lab.config.authBaseUrl, http)
  const left = () => driver.care.clientsOf(ELHAM).filter((one) => one.childRef === childRef).length
  const press = createPresses(clock)
  const isChildGone = async () => left() === 0 && !hasUnlistedAccess
  return {
    driver,
    left,
    async press() {
      const told = press(stopping(childRef, isChildGone, api))
      await clock.advance(1000)
      return told
    },
  }
}

test('a second attempt leaves the rest, also when an answer is lost, and no other child', async () => {
  const { driver, left, press } = scene()
  const all = driver.care.clientsOf(ELHAM).length
  driver.fault({ path: '/leave', answer: { status: 500 } })
  expect([await press(), left()]).toEqual(['unsure', 1])
  driver.fault({ path: '/leave', lose: 'answer' })
  expect([await press(), left()]).toEqual(['saved', 0])
  expect(driver.care.clientsOf(ELHAM)).toHaveLength(all - 2)
})

test('a repeat that finds nothing left has succeeded', async () => {
  const { driver, press } = scene()
  driver.fault({ path: '/leave', lose: 'request' })
  expect(await press()).toBe('unsure')
  driver.care.revoke(ELHAM, MARYAM)
  expect(await press()).toBe('saved')
})

test.each([
  [false, 'saved'],
  [true, 'refused'],
])(
  'with no connection from the start, it counts whether there is access all the same: %s',
  async (hasUnlistedAccess, outcome) => {
    const { driver, press } = scene({ hasUnlistedAccess })
    driver.care.revoke(ELHAM, MARYAM)
    expect(await press()).toBe(outcome)
  },
)
