import type { Page } from '@playwright/test'

/**
 * Enter is pressed as soon as the message field has the focus, and twice, as many people do. From inside the page: a
 * busy machine would bring the key later than any finger does.
 */
export async function enterOnFocus(page: Page) {
  // What covers the page hides its fields from a search by role.
  const enter = await page.locator('textarea').evaluateHandle((box) => ({
    pressed: new Promise((done) => {
      const enter = { key: 'Enter', bubbles: true, cancelable: true }
      const press = () => {
        // Where one overlay follows another, the page has the focus for a moment between them.
        if (box.closest('[inert]')) return
        box.removeEventListener('focus', pressSoon)
        const presses = [1, 2].map(() => new KeyboardEvent('keydown', enter))
        done(presses.map((key) => box.dispatchEvent(key)))
      }
      const pressSoon = () => setTimeout(press)
      box.addEventListener('focus', pressSoon)
    }),
  }))
  return { isPressed: () => enter.evaluate(({ pressed }) => pressed) }
}
