import type { Page } from '@playwright/test'

export function isOldestEngine(page: Page): boolean {
  return page.context().browser()?.version().startsWith('90.') ?? false
}

/** It ends as a whole when one of its contexts is closed, and the next test would find no browser. */
export function keepOpen(page: Page): void {
  page.context().close = () => Promise.resolve()
}

/**
 * The test tool asks the engine itself what is visible, which the oldest one cannot say. The question
 * comes from a world beside that of the page's scripts, so the page notices nothing of this answer.
 */
export async function teachVisibility(page: Page): Promise<void> {
  const engine = await page.context().newCDPSession(page)
  const worlds = new Set<string>()
  engine.on('Runtime.executionContextCreated', ({ context }) => worlds.add(context.name))
  await engine.send('Page.enable')
  await engine.send('Runtime.enable')
  worlds.delete('')
  for (const worldName of worlds) {
    await engine.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName,
      source: `Element.prototype.checkVisibility = function () {
        return this.getClientRects().length > 0
      }`,
    })
  }
}
