import type { Page } from '@playwright/test'

/** From now on no time passes in the page, but what the journey gives it. */
export async function stopClock(page: Page): Promise<void> {
  const now = await page.evaluate(() => Date.now())
  // Or a busy machine is there too late: no clock can be stopped at a moment that has passed.
  await page.clock.setFixedTime(now)
  await page.clock.pauseAt(now)
}
