import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'
import { button } from './home-steps.ts'

/** By the keyboard: two quick taps on one place count as one. */
export async function press(page: Page, name: string): Promise<void> {
  await expect(button(page, name)).toBeEnabled()
  await button(page, name).press('Enter')
}

export async function openMedicines(page: Page, lab: Lab, phone: string, language = 'en') {
  await inLanguage(page, language)
  await signedIn(page, lab, phone)
  await page.goto('/journey?section=medication')
  return lab.driver.child(phone)
}

/** The form for another dose of a medicine that was taken before. */
export async function openZincDose(page: Page, lab: Lab, phone: string, amount: string) {
  lab.driver.child(phone).addMedication({ name: 'Zinc', schedule: daily(amount) })
  const child = await openMedicines(page, lab, phone)
  await press(page, 'Open Zinc')
  await press(page, 'Change the dose or the times')
  return child
}

/** The dose or the correction may still arrive. */
export async function saveUnanswered(page: Page, lab: Lab, method = 'PUT'): Promise<void> {
  lab.driver.fault({ method, path: /\/medications\//, answer: { status: 504 } })
  await press(page, 'Save')
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
}

export async function typeNewMedicine(page: Page, name: string): Promise<void> {
  await press(page, 'Add a medication')
  await press(page, 'Type it myself')
  await page.getByLabel('Name').fill(name)
}

/** It has arrived, which nobody can see until the returned function is called. */
export async function addUnanswered(page: Page, lab: Lab) {
  const mendReads = await breakReads(page)
  lab.driver.fault({ method: 'POST', path: /\/medications$/, lose: 'answer' })
  await press(page, 'Save to the record')
  await expect(page.getByText("We can't tell yet whether")).toBeVisible()
  return mendReads
}

/** The reader goes by the file's name. */
export async function photograph(page: Page, name: string, label = 'Take a photo') {
  const chooser = page.waitForEvent('filechooser')
  await press(page, label)
  const buffer = readFileSync('public/icons/icon-192.png')
  await (await chooser).setFiles({ name, mimeType: 'image/png', buffer })
}

/** No read of the journey is answered until the returned function is called. */
export async function breakReads(page: Page) {
  const journey = /\/v1\/(persons|medications)\//
  await page.route(journey, (route) =>
    route.request().method() === 'GET' ? route.abort() : route.fallback(),
  )
  return () => page.unroute(journey)
}

/** A slip of the thumb: another tab of the app. */
export async function leave(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Settings' }).press('Enter')
  // The address changes while the medicines are still on the page.
  await expect(page.getByRole('heading', { name: 'Settings', exact: true })).toBeVisible()
}

export async function returnToMedicines(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Journey' }).press('Enter')
  await page.getByRole('button', { name: /^Medication/ }).press('Enter')
}

export async function leaveAndReturn(page: Page): Promise<void> {
  await leave(page)
  await returnToMedicines(page)
}

export const daily = (amountPerDose: string, time = '08:00') => ({
  amountPerDose,
  frequency: 'once' as const,
  times: [time],
  timezone: 'Asia/Tehran',
})
