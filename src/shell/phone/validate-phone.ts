import type { CountryCode } from 'libphonenumber-js/min'
import type { PhoneCheck } from './phone-number.ts'

const CHECK_OF_LENGTH: Record<string, PhoneCheck> = {
  TOO_SHORT: 'tooShort',
  TOO_LONG: 'tooLong',
  INVALID_LENGTH: 'invalid',
  NOT_A_NUMBER: 'invalid',
}

/** Judges a national number; what is known of each country's numbers loads when it is needed. */
export async function validatePhone(national: string, countryCode: string): Promise<PhoneCheck> {
  if (!national) return 'unknown'
  try {
    const { parsePhoneNumberFromString, validatePhoneNumberLength } = await import(
      'libphonenumber-js/min'
    )
    const country = countryCode as CountryCode
    const length = validatePhoneNumberLength(national, country)
    if (length) return CHECK_OF_LENGTH[length] ?? 'unknown'
    // Without the country's code, or the 8 that Russians dial first.
    const number = parsePhoneNumberFromString(national, country)
    if (!number?.isValid()) return 'invalid'
    return { dial: `+${number.countryCallingCode}`, national: number.nationalNumber }
  } catch {
    return 'unknown'
  }
}
