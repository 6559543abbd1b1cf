import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM } from '../../services/testing/people.ts'
import { daily } from '../journey/medicine-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).press('Enter')
const fill = (label: string, text: string) => (page: Page) =>
  page.getByLabel(label, { exact: true }).fill(text)

interface Form {
  name: string
  address: string
  prepare?(lab: Lab): unknown
  open(page: Page): Promise<unknown>
  /** A field, and what it should never have said. */
  slip: [field: string, text: string]
  /** Gives the slip up. */
  leave(page: Page): Promise<unknown>
  correct(page: Page): Promise<unknown>
  save: string
  /** All that the service hears of it. */
  sends: object
}

const withZinc = (lab: Lab) =>
  lab.driver
    .child(MARYAM)
    .addMedication({ name: 'Zinc', strength: '5 mg', note: 'With food', schedule: daily('2.5 ml') })

const back = (page: Page) => press(page, 'Back')
const cancel = (page: Page) => press(page, 'Cancel')
const goBack = (page: Page) => page.goBack()

/** From wherever the last way back has led to. */
const openZinc = (change: string) => async (page: Page) => {
  const steps = [/^Medication/, 'Open Zinc 5 mg', change].map((name) =>
    page.getByRole('button', { name }),
  )
  for (const [index, step] of steps.entries()) {
    const next = steps.slice(index).reduce((one, other) => one.or(other))
    await expect(next.first()).toBeVisible()
    if (await step.isVisible()) await step.press('Enter')
  }
}

const medicine = {
  address: '/journey?section=medication',
  prepare: withZinc,
  open: openZinc('Fix the name or the dose'),
  leave: back,
  save: 'Save',
}

const identity = {
  address: '/journey',
  open: (page: Page) => press(page, 'Edit name and date of birth'),
  save: 'Save',
}

const FORMS: Form[] = [
  {
    ...identity,
    name: "the child's first name, after it got no answer",
    prepare: (lab) =>
      lab.driver.fault({ method: 'PATCH', path: /\/v1\/persons\//, answer: { status: 504 } }),
    slip: ['First name', 'Nikita'],
    async leave(page) {
      await press(page, 'Save')
      await expect(page.getByRole('alert')).toBeVisible()
      await cancel(page)
    },
    correct: fill('Last name', 'Kaviani'),
    sends: { lastName: 'Kaviani' },
  },
  {
    ...medicine,
    name: 'the dose of a medicine',
    open: openZinc('Change the dose or the times'),
    slip: ['How much each time?', '25 ml'],
    correct: (page) => page.getByLabel('Time 1 · hour').selectOption('09'),
    sends: { ...daily('2.5 ml', '09:00') },
  },
  {
    ...medicine,
    name: 'the name of a medicine',
    slip: ['Name', 'Zink'],
    correct: fill('Note', 'With water'),
    sends: { note: 'With water' },
  },
  {
    ...medicine,
    name: 'the strength of a medicine, by the browser',
    address: '/journey',
    slip: ['Medicine dose', '50 mg'],
    leave: goBack,
    correct: fill('Name', 'Zinc drops'),
    sends: { name: 'Zinc drops' },
  },
  {
    ...identity,
    name: "the child's first name",
    slip: ['First name', 'Nikita'],
    leave: cancel,
    correct: (page) => page.getByLabel('Year').selectOption('2018'),
    sends: { dateOfBirth: expect.stringMatching(/^2018-/) },
  },
  {
    ...identity,
    name: "the child's name, by the browser",
    address: '/settings',
    async open(page) {
      await page.getByRole('link', { name: 'Journey' }).press('Enter')
      await identity.open(page)
    },
    slip: ['First name', 'Nikita'],
    leave: goBack,
    correct: fill('Last name', 'Kaviani'),
    sends: { lastName: 'Kaviani' },
  },
  {
    name: 'own words in the profile',
    address: '/journey?section=calms',
    open: (page) => press(page, 'Edit'),
    slip: ['Something we should know…', 'A loud song'],
    leave: cancel,
    correct: fill('Short title (optional)', 'Blanket'),
    save: 'Save',
    sends: { label: 'Blanket', value: expect.stringContaining('پتوی آبی') },
  },
  {
    name: 'the name of a family member',
    address: '/family',
    prepare: (lab) => lab.configure({ switches: { assistantShell: true } }),
    open: (page) => press(page, /مامان/),
    slip: ['What you call them', 'Granny'],
    leave: (page) => page.keyboard.press('Escape'),
    correct: fill('What you call them', 'Nana'),
    save: 'Save',
    sends: { label: 'Nana' },
  },
  {
    name: "the account's name",
    address: '/journey',
    async open(page) {
      await page.getByRole('link', { name: 'Settings' }).press('Enter')
      await press(page, /^مریم/)
    },
    slip: ['Display name', 'Mar'],
    async leave(page) {
      const name = page.getByLabel('Display name')
      await page.keyboard.press('Escape')
      await press(page, /^مریم/)
      await expect(name, 'while the settings are open').toHaveValue('Mar')
      await page.keyboard.press('Escape')
      await expect(name).toBeHidden()
      await page.goBack()
    },
    correct: fill('Display name', 'Maryam'),
    save: 'Save changes',
    sends: { displayName: 'Maryam' },
  },
]

for (const form of FORMS) {
  test(`what Back or Cancel has given up is never sent: ${form.name}`, async ({ page, lab }) => {
    form.prepare?.(lab)
    await inLanguage(page, 'en')
    await signedIn(page, lab, MARYAM)
    const sent: unknown[] = []
    page.on('request', (request) => {
      if (
        ['PATCH', 'PUT', 'POST'].includes(request.method()) &&
        request.postData()?.startsWith('{')
      )
        sent.push(request.postDataJSON())
    })
    await page.goto(form.address)
    await form.open(page)
    const [label, text] = form.slip
    const field = page.getByLabel(label, { exact: true })
    const before = await field.inputValue()
    await field.fill(text)
    await form.leave(page)
    await form.open(page)
    await expect(field).toHaveValue(before)
    sent.length = 0
    await form.correct(page)
    await press(page, form.save)
    await expect.poll(() => sent).toEqual([form.sends])
  })
}

for (const goesBack of [false, true]) {
  test(`what got no answer stays while the rest is corrected${goesBack ? ', also for whoever went back meanwhile' : ''}`, async ({
    page,
    lab,
  }) => {
    await inLanguage(page, 'en')
    await signedIn(page, lab, MARYAM)
    await page.goto('/settings')
    await page.getByRole('link', { name: 'Journey' }).press('Enter')
    await identity.open(page)
    const [first, last] = ['First name', 'Last name'].map((name) => page.getByLabel(name)) as [
      Locator,
      Locator,
    ]
    const gate = Promise.withResolvers<void>()
    await page.route(/\/v1\/persons\/[^/]+$/, async (route) => {
      if (route.request().method() !== 'PATCH') return route.fallback()
      await gate.promise
      await route.fulfill({ status: 504 })
    })
    await first.fill('Nikita')
    await press(page, 'Save')
    await expect(first).not.toBeEditable()
    if (goesBack) {
      await page.goBack()
      // What is on its way is shown to whoever comes back.
      await page.getByRole('link', { name: 'Journey' }).press('Enter')
    }
    gate.resolve()
    await expect(page.getByRole('alert')).toBeVisible()
    await last.fill('Kav')
    await last.fill('Kaviani')
    await expect(first).toHaveValue('Nikita')
    await page.unroute(/\/v1\/persons\/[^/]+$/)
    const sent = page.waitForRequest((request) => request.method() === 'PATCH')
    await press(page, 'Save')
    expect((await sent).postDataJSON()).toEqual({ firstName: 'Nikita', lastName: 'Kaviani' })
  })
}
