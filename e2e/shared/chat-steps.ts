import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { expect, signedIn } from './fixtures.ts'

/** The open conversation. */
export const messages = (page: Page) => page.getByRole('log')
/** The message with this text, and what belongs to it. */
export const message = (page: Page, text: string) =>
  messages(page).locator('[data-index]', { hasText: text })
/** Its name tells what is being written. */
export const composer = (page: Page) => page.getByRole('textbox')

export async function openChat(page: Page, lab: Lab, phone: string, conversationId: string) {
  await signedIn(page, lab, phone)
  await page.goto(`/chat/${encodeURIComponent(conversationId)}`)
  await expect(messages(page)).toBeVisible()
}

/** Holds a file from outside the page over the messages. */
export async function dragOver(page: Page, name: string) {
  const dataTransfer = await page.evaluateHandle((name) => {
    const dragged = new DataTransfer()
    dragged.items.add(new File(['plan'], name, { type: 'text/plain' }))
    return dragged
  }, name)
  await messages(page).dispatchEvent('dragenter', { dataTransfer })
  return dataTransfer
}

/** In English. */
export async function write(page: Page, text: string): Promise<void> {
  await composer(page).fill(text)
  await page.getByRole('button', { name: 'Send message' }).click()
}

/** Also in English. */
export async function choose(page: Page, text: string, action: string): Promise<void> {
  await message(page, text).getByRole('button', { name: 'Message actions' }).press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: action }).click()
}
