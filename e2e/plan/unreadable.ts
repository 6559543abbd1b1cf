import type { Page } from '@playwright/test'

/** Whatever reads `path` after the next write gets no answer, until the returned function is called. */
export async function unreadableAfterWrite(
  page: Page,
  path: string | RegExp,
): Promise<() => Promise<void>> {
  let hasWritten = false
  await page.route(path, (route) => {
    const isRead = route.request().method() === 'GET'
    if (!isRead) hasWritten = true
    return isRead && hasWritten ? route.abort() : route.fallback()
  })
  return () => page.unroute(path)
}
