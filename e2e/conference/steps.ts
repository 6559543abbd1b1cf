// All in English.
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { watchMedia } from '../calls/media.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'

export const DESK = { width: 1280, height: 800 }

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
export const said = (page: Page, text: string) => page.locator('.qu-toast', { hasText: text })
export const tileOf = (page: Page, name: string | RegExp) => page.getByRole('figure', { name })

/** A cold start and a join in one wait. */
export const PATIENTLY = { timeout: 45_000 }

/** The overlay has gone. */
export async function isInside(page: Page): Promise<void> {
  await expect(button(page, 'Toggle chat panel')).toBeVisible(PATIENTLY)
  await expect(page.locator('.qu-join-sweep')).toHaveCount(0, PATIENTLY)
}

/** Signed in, with their media watched. */
export async function beforeRoom(page: Page, lab: Lab, phone: string): Promise<void> {
  await inLanguage(page, 'en')
  // Without a graphics card, the overlay's motion takes the time that the join needs.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await watchMedia(page)
  await signedIn(page, lab, phone)
}

/** Into the seeded room. */
export async function openRoom(page: Page, lab: Lab, phone: string): Promise<Page> {
  await beforeRoom(page, lab, phone)
  await page.goto(`/room/${lab.driver.conference().id}`)
  await isInside(page)
  return page
}

export async function goLive(page: Page): Promise<void> {
  await button(page, 'Go live').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Go live' }).click()
  await expect(button(page, 'Mute microphone')).toBeVisible()
}

/** In the People tab. */
export async function chooseFor(page: Page, name: string, entry: string): Promise<void> {
  await page
    .getByRole('region', { name: 'People' })
    .getByRole('button', { name: new RegExp(`^Options for .${name}`) })
    .click()
  await page.getByRole('menuitem', { name: entry }).click()
}

/** Their conversation socket breaks, and stays away for so many tries. */
export function cutOff(lab: Lab, phone: string, times: number): void {
  const { uid } = lab.driver.person(phone)
  lab.driver.fault({ event: 'connect', namespace: '/', uid, lose: 'request', times })
  lab.driver.dropRoomSocket(phone)
}
