import type { Page } from '@playwright/test'

/** As a tap on a notification does it: within the page, and whatever is open. */
export function jumpTo(page: Page, address: string): Promise<void> {
  return page.evaluate((to) => {
    // With the router's own state this would count as a step back, which an open sheet refuses.
    history.pushState(null, '', to)
    dispatchEvent(new PopStateEvent('popstate'))
  }, address)
}
