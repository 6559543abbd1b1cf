import { expect, test, vi } from 'vitest'
import { reshapeInput } from '#ui/controls/reshape-input.ts'
import { countryForDialNumber, findCountry, flagEmoji } from './countries.ts'
import { countryName } from './country-names.ts'
import { findCountries } from './country-search.ts'
import {
  formatPhoneMasked,
  groupPhoneDigits,
  maskPhone,
  readPhoneNumber,
  shapePhoneInput,
} from './phone-number.ts'
import { validatePhone } from './validate-phone.ts'

test.each([
  // country, typed → sent, or the fault
  ['IR', '912 000 0000', '+989120000000'],
  ['IR', '0912-000-0000', '+989120000000'],
  ['IR', '+98 912 000 0000', '+989120000000'],
  ['IR', '0098 912 000 0000', '+989120000000'],
  ['IR', '+98 0912 000 0000', '+989120000000'],
  ['IR', '+98 (0)912 000 0000', '+989120000000'],
  ['IR', '989120000000', '+989120000000'],
  ['IR', '\u200e۰۹۱۲ ۰۰۰ ۰۰۰۰', '+989120000000'],
  ['IR', '٩١٢٠٠٠٠٠٠٠', '+989120000000'],
  ['IR', '021 8800 0000', 'errCountryFormat'],
  ['IR', '912 000 000', 'errCountryFormat'],
  ['IR', '0', 'errEmpty'],
  ['IR', '', 'errEmpty'],
  ['GB', '07400 123456', '+447400123456'],
  ['GB', '+44 7400 123456', 'errPrefix'],
  ['GB', '740012', 'errShort'],
  ['US', '416 55501', 'errShort'],
  ['GB', '7400 123456 789', 'errLong'],
  ['US', '111 111 1111', 'errCountryFormat'],
  // With the country's code, whose "+" an unseen mark has cost.
  ['DE', '49 1512 3456789', '+4915123456789'],
  ['DE', '\u202a+49 (0)1512 3456789', '+4915123456789'],
  ['FR', '33 612 345 678', '+33612345678'],
  ['BR', '55 99123 4567', '+5555991234567'],
  // No rules are known of it: the service decides.
  ['XX', '1234567', '+1234567'],
])('%s: "%s" is sent as %s', async (code, typed, outcome) => {
  const country = findCountry(code) ?? { code, dial: '+' }
  const read = await readPhoneNumber(typed, country, validatePhone)
  expect('fault' in read ? read.fault : read.dial + read.national).toBe(outcome)
})

test.each([
  ['۰۹۱۲۰۰۰۰۰۰۰', '091 200 00000'],
  ['912-000', '912 000'],
  ['+98 912x', '+98 912'],
  ['۰۰98 9', '0098 9'],
])('typing "%s" shows "%s"', (typed, shown) => {
  expect(shapePhoneInput(typed)).toBe(shown)
})

test.each([
  // typed, with the caret → shown
  ['912 11|0001', '912 11|0 001'],
  ['912|111 0001', '912| 111 0001'],
  ['912 111 0x|001', '912 111 0|001'],
  ['9121|', '912 1|'],
  ['۹|12', '9|12'],
  ['+98 x|912', '+98| 912'],
  ['+98 x|', '+98 |'],
])('the caret stays where it was typed: "%s" shows "%s"', (typed, shown) => {
  const selectionStart = typed.indexOf('|')
  const field = { value: typed.replace('|', ''), selectionStart, setSelectionRange: vi.fn() }
  const value = reshapeInput(field as unknown as HTMLInputElement, shapePhoneInput)
  const caret = shown.indexOf('|')
  expect([value, field.value]).toEqual([shown.replace('|', ''), shown.replace('|', '')])
  expect(field.setSelectionRange).toHaveBeenCalledWith(caret, caret)
})

test('numbers are shown masked, with the country they belong to', () => {
  expect(maskPhone('+98', '912 000')).toBe('+98 912 000')
  expect(formatPhoneMasked('+989120000000')).toBe('+98 912 ••• 0000')
  expect(formatPhoneMasked('+3530000')).toBe(`+353 ${groupPhoneDigits('0000')}`)
  expect(formatPhoneMasked('+0123')).toBe('+0123')
  const codes = ['+14165550100', '+77010000000', '+993', '12'].map(countryForDialNumber)
  expect(codes.map((country) => country?.code)).toEqual(['CA', 'KZ', 'TM', undefined])
  expect([findCountry('ir')?.dial, findCountry(''), flagEmoji('IR')]).toEqual(['+98', null, '🇮🇷'])
})

test.each([
  ['0098', true, 'IR'],
  ['+98', true, 'IR'],
  ['+98', false, ''],
  ['۹۸', true, ''],
  [' IRA ', false, 'IR IQ AE'],
  ['امارات', false, 'AE'],
  ['المان', false, 'DE'],
  ['سري لانكا', false, 'LK'],
])('a search for "%s" (with dial codes: %s) finds "%s"', (text, withDial, codes) => {
  const found = findCountries({ language: 'en', text, withDial, pinnedCodes: ['IR'] })
  expect(found.map(({ code }) => code).join(' ')).toBe(codes)
})

test('the list is sorted as its readers expect, below what is pinned', () => {
  const first = findCountries({ language: 'fa', text: '', pinnedCodes: ['TR', 'XX', 'IR'] })
  expect(first.slice(0, 4).map((country) => countryName(country, 'fa'))).toEqual([
    'ترکیه',
    'ایران',
    'آرژانتین',
    'آفریقای جنوبی',
  ])
  expect(first).toHaveLength(68)
})
