import { expect, test } from 'vitest'
import { createWrites, type Viewer } from '#core/writes/create-writes.ts'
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
  const writes = createWrites({ clock, isOffline: () => false })
  let outcome = ''
  const viewer: Viewer = {
    onSaved() {
      outcome = 'stopped'
    },
    onFailed() {
      outcome = 'failed'
    },
  }
  writes.watch('nika', viewer)
  const isChildGone = async () => left() === 0 && !hasUnlistedAccess
  return {
    driver,
    left,
    async press() {
      void writes.write('nika', stopping(childRef, isChildGone, api), viewer)
      await clock.advance(1000)
      return outcome
    },
  }
}

test('a second attempt leaves the rest, also when an answer is lost, and no other child', async () => {
  const { driver, left, press } = scene()
  const all = driver.care.clientsOf(ELHAM).length
  driver.fault({ path: '/leave', answer: { status: 500 } })
  expect([await press(), left()]).toEqual(['failed', 1])
  driver.fault({ path: '/leave', lose: 'answer' })
  expect([await press(), left()]).toEqual(['stopped', 0])
  expect(driver.care.clientsOf(ELHAM)).toHaveLength(all - 2)
})

test('a repeat that finds nothing left has succeeded', async () => {
  const { driver, press } = scene()
  driver.fault({ path: '/leave', lose: 'request' })
  expect(await press()).toBe('failed')
  driver.care.revoke(ELHAM, MARYAM)
  expect(await press()).toBe('stopped')
})

test.each([
  [false, 'stopped'],
  [true, 'failed'],
])(
  'with no connection from the start, it counts whether there is access all the same: %s',
  async (hasUnlistedAccess, outcome) => {
    const { driver, press } = scene({ hasUnlistedAccess })
    driver.care.revoke(ELHAM, MARYAM)
    expect(await press()).toBe(outcome)
  },
)
