import { afterEach, expect, test, vi } from 'vitest'
import { profile } from '#core/config/profile.ts'
import { careInviteLink, formatCareCode, readCodeFromHash } from './code.ts'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['#k7pq-3xma', 'K7PQ3XMA'],
  ['K7PQ%203XMA', 'K7PQ3XMA'],
  ['#k۷pq\u2013٣xma', 'K7PQ3XMA'],
  ['#K7PQ3XM0', null],
  ['#K7PQ3XM', null],
  ['#K7PQ3XMAA', null],
  ['##K7PQ3XMA', null],
  ['#%E0%A4%A', null],
  ['', null],
])('the fragment "%s" holds the code %s', (fragment, code) => {
  expect(readCodeFromHash(fragment)).toBe(code)
})

test('only a whole code is shown in two groups', () => {
  expect(['K7PQ3XMA', 'K7PQ3'].map(formatCareCode)).toEqual(['K7PQ-3XMA', 'K7PQ3'])
})

test.each([
  ['https://care.example:8443/journey', 'https://care.example:8443'],
  ['http://care.example/', profile.apiBases.app],
  ['https://localhost/', profile.apiBases.app],
  ['https://[::1]:5173/', profile.apiBases.app],
])('a link made on %s leads to %s', (page, base) => {
  vi.stubGlobal('location', new URL(page))
  expect(careInviteLink('family', 'K7PQ3XMA')).toBe(`${base}/care-invite/family#K7PQ3XMA`)
})
