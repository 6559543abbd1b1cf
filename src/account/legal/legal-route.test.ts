/*
 * Checks how an address becomes a page in the client, an outside window or nothing. The addresses
 * are passed in, so the build's own profile plays no part.
 */
import { expect, test, vi } from 'vitest'
import { legalRoute, openLegalDoc } from './legal-route.ts'

const page = (terms: string) => ({ terms, privacy: '/legal/privacy' })

// `legal/terms` has no leading slash and is given one; `HTTPS` in capitals still counts as an
// outside address.
test.each([
  ['signedOut', '/legal/terms', '/login/legal/terms'],
  ['guardian', '/legal/terms', '/legal/terms'],
  ['practitioner', 'legal/terms', '/practitioner/legal/terms'],
  ['guardian', 'HTTPS://legal.example/terms', null],
  ['guardian', '', null],
] as const)('a %s finds the terms at "%s" on %s', (viewer, address, path) => {
  expect(legalRoute('terms', viewer, page(address))).toBe(path)
})

test('a document opens in the client, which can go back, or in a window of its own', () => {
  const open = vi.fn()
  vi.stubGlobal('window', { open })
  const navigate = vi.fn()
  openLegalDoc('terms', 'practitioner', navigate, page('/legal/terms'))
  openLegalDoc('terms', 'guardian', navigate, page('https://legal.example/terms'))
  // An empty address adds to neither list of calls below.
  openLegalDoc('terms', 'guardian', navigate, page(''))
  expect(navigate.mock.calls).toEqual([['/practitioner/legal/terms', { state: { back: true } }]])
  expect(open.mock.calls).toEqual([
    ['https://legal.example/terms', '_blank', 'noopener,noreferrer'],
  ])
})
