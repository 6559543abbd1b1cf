import type { Page } from '@playwright/test'

/** Whether the browser would ask before somebody leaves the page, as for something unsent. */
export const isHeld = (page: Page): Promise<boolean> =>
  page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })))
