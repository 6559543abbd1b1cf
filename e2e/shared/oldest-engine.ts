import type { Page } from '@playwright/test'

export function isOldestEngine(page: Page): boolean {
  return page.context().browser()?.version().startsWith('90.') ?? false
}

/** It ends as a whole when one of its contexts is closed, and the next test would find no browser. */
export function keepOpen(page: Page): void {
  page.context().close = () => Promise.resolve()
}

const CHECK_VISIBILITY = `Element.prototype.checkVisibility = function () {
  return this.getClientRects().length > 0
}`

/**
 * The test tool asks the engine itself what is visible, which this one cannot say. It asks from
 * worlds beside that of the page's scripts, and every world of every document needs its own answer.
 */
export async function teachVisibility(page: Page): Promise<void> {
  const engine = await page.context().newCDPSession(page)
  engine.on('Runtime.executionContextCreated', ({ context }) => {
    engine
      .send('Runtime.evaluate', { contextId: context.id, expression: CHECK_VISIBILITY })
      .catch(() => {}) // The document has gone already.
  })
  await engine.send('Runtime.enable')
}
