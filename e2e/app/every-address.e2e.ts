import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, MARYAM } from '../../services/testing/people.ts'
import { barriersOn } from '../shared/accessibility.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { inShell } from '../shared/in-shell.ts'
import { jumpTo } from '../shared/jump.ts'
import { beginRegistration } from '../shared/sign-in-steps.ts'
import { ADDRESSES, seededAddress } from './addresses.ts'
import { faultsOf, watchForFaults } from './page-faults.ts'

const all = { rooms: true, skills: true, familyMembers: true, lumeth: true }
const none = { rooms: false, skills: false, familyMembers: false, lumeth: false }
const DEPLOYMENTS = {
  'the chats': { ...all, assistantShell: false },
  'the assistant': { ...all, assistantShell: true },
  'no switch on': { ...none, assistantShell: false },
}
const PEOPLE = { 'a family': MARYAM, 'a practitioner': ELHAM, 'a visitor': null }

/** A booking has no steps of its own yet, a conference is no community's room, and nobody knows what never was. */
const MISSING = /status of 404 .*(\/workflow|\/family-evening\/preview|unheard-of.*)$/

// The kit has a journey of its own.
const PATTERNS = ADDRESSES.filter((pattern) => !pattern.includes('/kit'))

test.use({ viewport: { width: 360, height: 740 } })

async function open(page: Page, lab: Lab, phone: string | null): Promise<void> {
  await page.addInitScript('globalThis.__QUOREL_CLINIC__ = true')
  await watchForFaults(page)
  if (phone) await signedIn(page, lab, phone, phone === ELHAM ? 'practitioner' : 'family')
  await page.goto('/')
  await faultsOf(page)
}

/** As another tab does it. */
const changeLanguage = (page: Page) =>
  page.evaluate(() => {
    const newValue = document.documentElement.lang === 'fa' ? 'en' : 'fa'
    dispatchEvent(new StorageEvent('storage', { key: 'quorel_lang', newValue }))
  })

/** Goes from one to the next, and changes the language at each. */
async function lookAt(page: Page, addresses: string[]): Promise<void> {
  const errors: string[] = []
  page.on('console', (message) => {
    const said = `${message.text()} ${message.location().url}`
    if (message.type() === 'error' && !MISSING.test(said)) errors.push(said)
  })
  for (const address of addresses) {
    await jumpTo(page, address)
    const faults = await faultsOf(page)
    if (faults) {
      faults.push(...(await barriersOn(page)).map(String))
      await changeLanguage(page)
      faults.push(...((await faultsOf(page)) ?? []))
    }
    expect.soft([...errors.splice(0), ...(faults ?? [])], address).toEqual([])
  }
}

for (const [offer, switches] of Object.entries(DEPLOYMENTS)) {
  for (const [who, phone] of Object.entries(PEOPLE)) {
    test(`${who} can open every address, with ${offer}`, async ({ page, lab }) => {
      test.slow()
      lab.configure({ switches })
      await open(page, lab, phone)
      await lookAt(
        page,
        PATTERNS.map((pattern) => seededAddress(pattern, lab)),
      )
    })
  }
}

for (const [who, phone] of Object.entries(PEOPLE)) {
  test(`${who} is told calmly of what is not there`, async ({ page, lab }) => {
    test.slow()
    await open(page, lab, phone)
    const withIds = PATTERNS.filter((pattern) => pattern.includes(':'))
    await lookAt(
      page,
      withIds.map((pattern) => pattern.replace(/:\w+/g, 'unheard-of')),
    )
  })
}

test('a newcomer registers without a fault', async ({ page }) => {
  await watchForFaults(page)
  await beginRegistration(page)
  await lookAt(page, ['/register', '/register/persona'])
})

test('the Android app shows the main pages as a browser does', async ({ page, lab, address }) => {
  await inShell(page, address)
  await open(page, lab, MARYAM)
  await lookAt(page, ['/', '/rooms', '/journey', '/planner', '/settings'])
})
