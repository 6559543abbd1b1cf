import { expect, test, vi } from 'vitest'
import { hasDeviceConsent, recordDeviceConsent, refreshDeviceConsent } from './consent.ts'

const v1 = { termsVersion: 'v1', privacyVersion: 'v1' }
const v2 = { termsVersion: 'v2', privacyVersion: 'v1' }

const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
})

test('the device remembers what was accepted on it', () => {
  refreshDeviceConsent(v1)
  expect(hasDeviceConsent(null)).toBe(false)

  recordDeviceConsent(null)
  expect([hasDeviceConsent(null), hasDeviceConsent(v1)]).toEqual([true, false])

  refreshDeviceConsent(v1)
  expect([null, v1, v2].map(hasDeviceConsent)).toEqual([true, true, false])
})

test.each([
  ['not JSON', '{'],
  ['a consent to another notice', '{"beta":"2","versions":null}'],
  ['a number where a text belongs', '{"beta":1,"versions":null}'],
])('%s is no consent', (_case, value) => {
  stored.set('quorel.legal.deviceConsent', value)
  expect(hasDeviceConsent(null)).toBe(false)
})
