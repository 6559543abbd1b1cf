import { normalizeDigits } from '#lib/digits.ts'
import { type Country, countryForDialNumber } from './countries.ts'

const digitsOf = (text: string) => text.replace(/\D/g, '')

const hasPrefix = (text: string) => /^\s*(\+|00)/.test(text)

/** "912 000 0000": three, three and the rest. */
export function groupPhoneDigits(text: string): string {
  const digits = digitsOf(text)
  return [digits.slice(0, 3), digits.slice(3, 6), digits.slice(6)].filter(Boolean).join(' ')
}

/** "+98 912 ••• 0000": enough to recognise one's own number. */
export function maskPhone(dial: string, national: string): string {
  const digits = digitsOf(national)
  if (digits.length < 7) return `${dial} ${groupPhoneDigits(digits)}`
  return `${dial} ${digits.slice(0, 3)} ••• ${digits.slice(-4)}`
}

export function formatPhoneMasked(phone: string): string {
  const country = countryForDialNumber(phone)
  return country ? maskPhone(country.dial, phone.slice(country.dial.length)) : phone
}

/** What the field shows for what was typed into it. */
export function shapePhoneInput(typed: string): string {
  const text = normalizeDigits(typed)
  return hasPrefix(text) ? text.replace(/[^\d+\s]/g, '') : groupPhoneDigits(text)
}

/** Many write the leading zero also after the country's code. */
const IRAN_MOBILE_PATTERN = /^(?:(?:\+|00)?98)?0?(9\d{9})$/

/** The ten digits of a mobile number, however it was written; null for any other number. */
function normaliseIranMobile(text: string): string | null {
  const plain = normalizeDigits(text).replace(/[\s\u200c\u200e\u200f()-]/g, '')
  return IRAN_MOBILE_PATTERN.exec(plain)?.[1] ?? null
}

/** The number as it is sent: what is dialled from abroad, and the rest. */
interface PhoneNumber {
  dial: string
  national: string
}

/** A valid number as its country's rules read it, or what is known of any other. */
export type PhoneCheck = PhoneNumber | 'tooShort' | 'tooLong' | 'invalid' | 'unknown'

/** Named after their texts under `auth:login2`. */
export type PhoneFault = 'errEmpty' | 'errShort' | 'errLong' | 'errPrefix' | 'errCountryFormat'

const FAULT_OF_CHECK = {
  tooShort: 'errShort',
  tooLong: 'errLong',
  invalid: 'errCountryFormat',
  unknown: null,
} as const

/**
 * The number as it is sent, or why it cannot be one. `validate` knows the numbers of all countries but Iran;
 * a number that it cannot judge may pass.
 */
export async function readPhoneNumber(
  text: string,
  { code, dial }: Country,
  validate: (national: string, countryCode: string) => Promise<PhoneCheck>,
): Promise<PhoneNumber | { fault: PhoneFault }> {
  const national = digitsOf(normalizeDigits(text))
    .replace(/^0+/, '')
    // The country's own code. Numbers that merely begin like it are shorter, but Germany's rules let both pass.
    .replace(new RegExp(`^${dial.slice(1)}0*(?=\\d{10})`), '')
  if (!national) return { fault: 'errEmpty' }
  if (code === 'IR') {
    const mobile = normaliseIranMobile(text)
    return mobile ? { dial, national: mobile } : { fault: 'errCountryFormat' }
  }
  if (hasPrefix(text)) return { fault: 'errPrefix' }
  if (national.length < 7) return { fault: 'errShort' }
  const check = await validate(national, code)
  if (typeof check === 'object') return check
  const fault = FAULT_OF_CHECK[check]
  return fault ? { fault } : { dial, national }
}
