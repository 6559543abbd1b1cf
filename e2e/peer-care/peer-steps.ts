import type { Page } from '@playwright/test'

export const AREA = '/journey?area=lumeth'

/** What the page sends to addresses like this one, from now on. */
export function sentTo(page: Page, address: RegExp) {
  const bodies: unknown[] = []
  page.on('request', (request) => {
    if (address.test(`${request.method()} ${request.url()}`)) bodies.push(request.postDataJSON())
  })
  return bodies
}
