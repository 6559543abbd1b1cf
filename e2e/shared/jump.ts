import type { Page } from '@playwright/test'

/** As a tap on a notification does it: within the page, and whatever is open. */
export function jumpTo(page: Page, address: string): Promise<void> {
  return page.evaluate((to) => {
    // With the router's own count this would be a step back, which an open sheet refuses.
    history.pushState({ key: `${performance.now()}` }, '', to)
    dispatchEvent(new PopStateEvent('popstate'))
  }, address)
}
