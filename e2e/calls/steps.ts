// All in English.
import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { messages, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage } from '../shared/fixtures.ts'
import { hears, watchMedia } from './media.ts'

export const ringOf = (page: Page) => page.getByRole('alertdialog', { name: /^Incoming / })
export const callOf = (page: Page) => page.getByRole('dialog', { name: 'Call in progress' })
/** A control of the running call. */
export const keyOf = (page: Page, name: string) =>
  callOf(page).getByRole('button', { name, exact: true })

export const callButton = (page: Page, kind: 'voice' | 'video') =>
  page.getByRole('button', { name: new RegExp(`^(Start group )?${kind} call$`, 'i') })

/** Somebody has a conversation open, can be rung, and has their media watched. */
export async function atPhone(page: Page, lab: Lab, phone: string, conversationId: string) {
  await inLanguage(page, 'en')
  await watchMedia(page)
  await openChat(page, lab, phone, conversationId)
  await expect(callButton(page, 'voice')).toBeVisible()
  return page
}

/** From the open conversation, of two or of a group. */
export async function placeCall(page: Page, kind: 'voice' | 'video' = 'voice'): Promise<void> {
  await callButton(page, kind).click()
  await expect(callOf(page)).toBeVisible()
}

export async function answer(page: Page): Promise<void> {
  await ringOf(page).getByRole('button', { name: 'Accept call' }).click()
  await expect(callOf(page)).toBeVisible()
}

export const hearEachOther = (...pages: Page[]) =>
  Promise.all(pages.map((page) => hears(page, { streams: pages.length - 1 })))

/** Both have their conversation open: Maryam on this page, Amir on another device. */
export async function coupleAtPhones(page: Page, lab: Lab, openDevice: () => Promise<Page>) {
  const chat = lab.driver.direct(AMIR, MARYAM)
  const [maryam, amir] = await Promise.all([
    atPhone(page, lab, MARYAM, chat),
    openDevice().then((device) => atPhone(device, lab, AMIR, chat)),
  ])
  return { chat, maryam, amir }
}

export function runningCall(lab: Lab, conversationId: string) {
  const call = lab.driver.callIn(conversationId)
  if (!call) throw new Error('No call rings or runs in this conversation')
  return call
}

/** What the conversation says of its calls, the oldest first. */
export const chipsOf = (page: Page) =>
  messages(page)
    .getByText(/^(Voice|Video) call$/)
    .locator('+ p')

/** For a note that goes sooner than a busy machine can look. Ask before it comes, check after. */
export async function watchFor(page: Page, text: string) {
  const seen = await page.evaluateHandle((text) => {
    const seen = { times: 0, isThere: false }
    new MutationObserver(() => {
      const isThere = document.body.textContent?.includes(text) ?? false
      if (isThere && !seen.isThere) seen.times++
      seen.isThere = isThere
    }).observe(document.body, { childList: true, characterData: true, subtree: true })
    return seen
  }, text)
  const times = () => seen.evaluate(({ times }) => times)
  return { times, cameOnce: () => expect.poll(times, { message: text }).toBe(1) }
}

export const hangUp = (page: Page) =>
  callOf(page)
    .getByRole('button', { name: /^(End|Cancel) call$/ })
    .click()

/**
 * The summary of the next call that ends, kept on screen as a touch keeps it. Ask before the end: left
 * alone it goes sooner than a busy machine can look.
 */
export async function keepSummary(page: Page) {
  await page.evaluate(() => {
    const arrivals = new MutationObserver(() => {
      const dialogs = Array.from(document.querySelectorAll('body > [role="alertdialog"]'))
      const summary = dialogs.find((it) => it.textContent?.includes('Call again'))
      if (!summary) return
      arrivals.disconnect()
      summary.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    })
    arrivals.observe(document.body, { childList: true })
  })
  return page.getByRole('alertdialog').filter({ hasText: 'Call again' })
}
